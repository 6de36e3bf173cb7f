import type { PdfItem } from './pdf-extractor'

/** Of the text's size: where this much is left free, a blank was meant. */
const BLANK = 0.15

/** Marks of footnotes and exponents, which stand above the line that they belong to. */
const RAISED = /^[⁰¹²³⁴-⁹⁺⁻]/

/** Some fonts draw a letter higher for its accent. */
const ACCENTED = /^\p{L}\p{M}+$/u

/**
 * A sign, or a piece of right-to-left text. Its kind is one letter, so that a line's kinds can be searched:
 * `R`ight-to-left, `L`etter, `N`umber, `%` beside a number, `-` or `.` within one, `;` behind words, brackets for
 * themselves, `^` for what is raised, `_` for a blank, and a blank for all others.
 */
interface Piece {
  text: string
  kind: string
}

/** What most of a page is written in, where that reads from the right. */
export type ScriptFromRight = 'Arabic' | 'Hebrew'

/**
 * The text of one printed line. Files hold its pieces as they were drawn: signs
 * of a second font often last, and right-to-left words from the left.
 */
export function lineText(items: readonly PdfItem[], page: ScriptFromRight | null = null): string {
  const all = items.filter(({ text }) => text.trim())
  const drawn = all.length < MOST_ITEMS ? withAccents(all) : all
  const written = all.length < MOST_ITEMS ? withSecondFont(drawn) : all
  const largest = written.reduce((most, { size }) => Math.max(most, size), 0)
  const onLine = written.filter(
    ({ text, size }) => !RAISED.test(text) && !ACCENTED.test(text) && size > 0.9 * largest,
  )
  const isOneLine = onLine.every(({ y, size }) => Math.abs(y - onLine[0]!.y) < size / 4)
  const isAsRead =
    written.length === drawn.length &&
    written.every((item, at) => !item.isRightToLeft && !stepsBack(item, written[at - 1]))
  const isFromRight = () =>
    page && /^[.,:;!?]\S|^\P{L}*$/u.test(written.map(({ text }) => text).join(''))
  return isOneLine && (!isAsRead || isFromRight())
    ? inReadingOrder(piecesOf(written), page)
    : // The end of a line isn't always seen.
      items.map((item, at) => (stepsBack(item, items[at - 1]) ? ' ' : '') + item.text).join('')
}

/** Comparing each with all others is for lines that somebody wrote. */
const MOST_ITEMS = 1000

/** By more than an accent does, or to a place that lies wholly before. */
const stepsBack = ({ text, x, width, size }: PdfItem, before: PdfItem | undefined): boolean =>
  before !== undefined &&
  (x < before.x - size / 2 ||
    (x < before.x - size / 20 &&
      width > 0 &&
      x + width < before.x + size / 20 &&
      !/^\p{M}/u.test(text)))

export const isAccent = ({ text }: PdfItem): boolean => /^\p{M}+$/u.test(text)

/** Accents of right-to-left letters are often drawn on their own: each belongs to the letter that it stands on. */
function withAccents(items: readonly PdfItem[]): PdfItem[] {
  if (!items.some(isAccent) || !items.some(({ isRightToLeft }) => isRightToLeft)) return [...items]
  const letters = items.filter((item) => !isAccent(item)).map((item) => ({ ...item }))
  for (const { text, x, width } of items.filter(isAccent)) {
    const middle = x + width / 2
    const distance = (item: PdfItem) =>
      item.isRightToLeft
        ? Math.max(item.x - middle, middle - item.x - item.width, 0)
        : Number.POSITIVE_INFINITY
    const letter = letters.reduce((best, each) => (distance(each) < distance(best) ? each : best))
    letter.text += text
  }
  return letters
}

/** In letters: some take half as much as others. */
const roomOf = (text: string): number =>
  text.length - (text.match(/[ijltfr .,:;'|!()I]/g)?.length ?? 0) / 2

/**
 * Signs of a second font are drawn into the places left free for them, which look like blanks: a full stop
 * belongs before one, but `54 162` and a stroke are 54/162, and letters that the first font lacks are in a word.
 */
function withSecondFont(items: readonly PdfItem[]): PdfItem[] {
  const hosts = items.map((item) => ({ ...item }))
  return hosts.filter((item) => {
    if (isAccent(item)) return true
    const host = hosts.find(
      (each) => each !== item && each.x < item.x && each.x + each.width > item.x + item.width,
    )
    // Whole words have blanks around them.
    if (!host || !/ /.test(host.text) || /[\p{L}\p{N}]{3}/u.test(item.text)) return true
    const isFromRight = host.isRightToLeft
    const before = isFromRight ? host.x + host.width - item.x - item.width : item.x - host.x
    const place = (before / host.width) * roomOf(host.text)
    const distance = (blank: number) => Math.abs(roomOf(host.text.slice(0, blank)) - place)
    const blank = Array.from(host.text.matchAll(/ /g), ({ index }) => index).reduce((best, each) =>
      distance(each) < distance(best) ? each : best,
    )
    const [start, end] = [host.text.slice(0, blank), host.text.slice(blank + 1)]
    const isWithin =
      /\p{L}|_/u.test(item.text) ||
      (/\d$/.test(start) && /^\d/.test(end)) ||
      (item.text === '.' && (/@\S*$/.test(start) || /^\S*@/.test(end)))
    const opens = /^\p{Ps}|^\p{Pi}/u.test(item.text)
    host.text = start + (opens ? ' ' : '') + item.text + (opens || isWithin ? '' : ' ') + end
    return false
  })
}

const KINDS: [kind: string, signs: RegExp][] = [
  ['^', /[⁰¹²³⁴-⁹]/],
  ['R', /[\p{Script=Hebrew}\p{Script=Arabic}]/u],
  ['L', /\p{L}/u],
  ['N', /\p{N}/u],
  ['%', /[%‰°\p{Sc}]/u],
  ['-', /[+⁺⁻-]/],
  ['.', /[.,:/]/],
  [';', /[;!?،؛؟]/],
  ['(', /[([]/],
  [')', /[)\]]/],
  ['_', /\s/],
]
const kindOf = (sign: string): string => KINDS.find(([, signs]) => signs.test(sign))?.[0] ?? ' '

/** From left to right, with the blanks between them. */
function piecesOf(items: readonly PdfItem[]): Piece[] {
  let end = Number.POSITIVE_INFINITY
  let last = 0
  return items
    .toSorted((a, b) => a.x - b.x)
    .flatMap(({ text, x, width, size, isRightToLeft }) => {
      const pieces =
        isRightToLeft && /[\p{L}\p{N}]/u.test(text)
          ? [{ text, kind: 'R' }]
          : Array.from(text, (sign) => ({ text: sign, kind: kindOf(sign) }))
      // A small mark leaves no more free than its text.
      const isApart = x - end > BLANK * (RAISED.test(text) ? Math.max(size, last) : size)
      end = x + width
      last = size
      return isApart ? [{ text: ' ', kind: '_' }, ...pieces] : pieces
    })
}

/** Other words within right-to-left text, with what they have in brackets; a stop behind a blank belongs to that. */
const WITHIN = '(?:[^R_]|_(?![.;]))*'
const WORDS = String.raw`(?:N+_?)?L(?:${WITHIN}\([^R()]*[LN]%*\)(?!${WITHIN}[LN])|${WITHIN}[LN](?:-?\^+)?%*)?`
/** They are read from the left, as are numbers with their signs. */
const FROM_LEFT = new RegExp(
  String.raw`${WORDS}|(?:(?<=^|[_.;])-)?%*N+(?:[-.]N+)*(?:-?\^+)?%*|\^+`,
  'g',
)
/** Arabic has the sign of a number on its left. */
const FROM_LEFT_IN_ARABIC = new RegExp(String.raw`${WORDS}|N+(?:\.N+)*(?:-?\^+)?|\^+`, 'g')

/** Words of the other direction keep their order within the line's own. */
function inReadingOrder(pieces: readonly Piece[], page: ScriptFromRight | null): string {
  const lettersOf = (kind: string) =>
    pieces.reduce((sum, each) => sum + (each.kind === kind ? each.text.length : 0), 0)
  if (page || lettersOf('R') > lettersOf('L')) return fromRight(pieces, page)
  const kinds = pieces.map(({ kind }) => kind).join('')
  let text = ''
  let at = 0
  for (const { 0: run, index } of kinds.matchAll(/R(?:[^L]*R)?/g)) {
    text +=
      textOf(pieces.slice(at, index)) + fromRight(pieces.slice(index, index + run.length), page)
    at = index + run.length
  }
  return text + textOf(pieces.slice(at))
}

const textOf = (pieces: readonly Piece[]): string => pieces.map(({ text }) => text).join('')

function fromRight(pieces: readonly Piece[], page: ScriptFromRight | null): string {
  // A line of figures doesn't tell itself.
  const isArabic = page === 'Arabic' || /\p{Script=Arabic}/u.test(textOf(pieces))
  const kinds = pieces.map(({ kind }) => kind).join('')
  const parts: { text: string; isFromLeft: boolean }[] = []
  const add = (some: readonly Piece[]) =>
    parts.push(...some.map(({ text }) => ({ text, isFromLeft: false })))
  let at = 0
  for (const { 0: run, index } of kinds.matchAll(isArabic ? FROM_LEFT_IN_ARABIC : FROM_LEFT)) {
    add(pieces.slice(at, index))
    at = index + run.length
    parts.push({ text: textOf(pieces.slice(index, at)), isFromLeft: true })
  }
  add(pieces.slice(at))
  parts.reverse()
  const isMirrored = WRONG_WAY.test(
    parts.map(({ text, isFromLeft }) => (isFromLeft ? '0' : text)).join(''),
  )
  return parts
    .map(({ text, isFromLeft }) => (isMirrored && !isFromLeft ? mirrored(text) : text))
    .join('')
}

/** Each beside its other half. */
const BRACKETS = '()[]{}«»‹›'
const BRACKET = /[()[\]{}«»‹›]/g

/** Some programs write the brackets that are drawn and not those that were typed: `)yes(` is `(yes)`. */
const WRONG_WAY = /(?:^|\s)[)\]}»›](?=[^\s.,:;])|[^\s([{«‹][([{«‹](?=[\s.,:;]|$)/

const mirrored = (text: string): string =>
  text.replace(BRACKET, (sign) => BRACKETS[BRACKETS.indexOf(sign) ^ 1]!)
