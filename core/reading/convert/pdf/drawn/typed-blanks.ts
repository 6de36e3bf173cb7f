import type { TextItem } from 'pdfjs-dist/types/src/display/api'
import { asianWords } from '../words/asian-words'
import { withTurnedSigns } from './letter-forms'
import { withThaiOrder } from './thai-forms'
import { isGap, type LibraryText } from './words-apart'

/** Room between two signs where no blank was drawn, as the mended library tells it. */
const GAP = /\f/g
/** Some Korean fonts have a control sign for it. TeX seems to draw one behind the number of an item, and no others. */
const BLANK = /(?<!\d[.)])[ \x01]/
/** Of the text's size: more room parts columns, as the library also tells within a text. */
const COLUMN = 0.45
const COLUMN_IN_STRETCHED = 0.6
/** So little stands behind an accent that was drawn on its letter. */
const NONE = 0.1

const FULL_WIDTH =
  /^[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}ー\u3001-\u303f\uff01-\uff60]+$/u

/** Of their size: how far letters as wide as high stand apart, as in a justified line, where all others do, too. */
function roomBetween(item: TextItem): number {
  const letters = item.str.replace(GAP, '')
  return FULL_WIDTH.test(letters) ? item.width / item.height / Array.from(letters).length - 1 : 0
}

const lineOf = ({ transform }: TextItem): number => Math.round(transform[5])

const HANGUL = String.raw`\p{Script=Hangul}`
const ASIAN = String.raw`[${HANGUL}\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}ー\u3001-\u303f\uff01-\uff60]`
const THAI = String.raw`\p{Script=Thai}`
/** Thai is only stretched between its own letters. */
const ROOM = new RegExp(`${ASIAN}\f|\f${ASIAN}|${THAI}\f${THAI}`, 'u')
/** These have blanks, too. */
const SPACED = new RegExp(`[${HANGUL}${THAI}]\f|\f[${HANGUL}${THAI}]`, 'u')
/** Stretched with its line, the room beside a figure is wider than a blank. */
const WIDE_ROOM = new RegExp(`(?<=${ASIAN})\t|\t(?=${ASIAN})`, 'gu')
/** What an item of a list begins with; some fonts draw 鼠 as the radical ⿏, which is no letter. */
const LABEL = /^\s*(?:[(（]?[\p{L}\p{N}]{1,3}[.)）]|[^\p{L}\p{N}\p{Script=Han}\s])$/u
const LONGEST_LABEL = 6

const THAI_LETTER = String.raw`(?:(?!\p{M})${THAI}\p{M}*|[“”])`
/** In a line of few words, none of its letters touch: only what was drawn there is a blank. */
const THAI_APART = new RegExp(`^${THAI_LETTER}(?:[ \f\v\t\u2003]${THAI_LETTER})+$`, 'u')

const ALPHABET = String.raw`[\p{Script=Latin}\p{Script=Greek}\p{Script=Cyrillic}]`
const BETWEEN_LETTERS = new RegExp(`${ALPHABET}[\f\v](?=${ALPHABET})`, 'gu')
const LETTERS = new RegExp(`${ALPHABET}+`, 'gu')
/** Fewer gaps may as well be blanks. */
const ENOUGH = 3
/** In letters: what stands between gaps is shorter than most words. */
const SHORT = 1.5

/** TeX draws none between words; beside its accents, some seem to be. */
const DRAWN = new RegExp(`[\\p{Ll}${HANGUL}${THAI}] [\\p{Ll}${HANGUL}${THAI}]`, 'u')
/** Of the texts that have only gaps: in a file that draws its blanks, so many more have those. */
const MOST = 4

/** Headings, and justified lines, may stretch the numbers in them, too. */
const IN_NUMBER = /(?<=\d)\v(?=[\d.,:)%])|(?<=\d[.,:])\v(?=\d)/g
/** Where a line may end, some programs begin a new text, and stretch the room before it with the blanks. */
const WITHIN_WORD = /(?<=[^\s\f\v][-/])[\f\v](?=[\p{L}\p{N}/])|(?<=\p{L}-|\/)\t(?=[\p{Ll}\p{N}])/gu
/** Ghostscript leaves a little room before the hyphen that parts a word. */
const BEFORE_HYPHEN = /(?<=\p{L})\v(?=[-‐]$)/u

/** Which of the blanks between its words a page draws. */
type Blanks = 'none' | 'some' | 'all'

function drawnBlanks(all: readonly LibraryText[]): Blanks {
  let [drawn, left] = [0, 0]
  for (const item of all) {
    if (!('str' in item)) continue
    if (DRAWN.test(item.str)) drawn++
    else if (/^[^ ]*[\f\v][^ ]*$/.test(item.str) && item.str.search(BETWEEN_LETTERS) >= 0) left++
  }
  return drawn === 0 ? 'none' : drawn > MOST * left ? 'all' : 'some'
}

/**
 * In a heading that has room between its letters, gaps are no blanks: it has others, or only single letters. Elsewhere,
 * a narrow or a wide gap tells like any other.
 */
function withoutSpacing(all: string, drawn: Blanks, isSpacedLine: boolean): string {
  if (!/[\f\v\t\u2003]/.test(all)) return all
  if (THAI_APART.test(all)) return all.replace(/[\f\v\t\u2003]/g, '')
  const told = all.replace(WIDE_ROOM, '\f')
  const whole = drawn === 'all' ? told.replace(IN_NUMBER, '').replace(WITHIN_WORD, '') : told
  const str = drawn !== 'none' ? whole.replace(BEFORE_HYPHEN, '') : whole
  const between = str.match(BETWEEN_LETTERS) ?? []
  const parts = str.match(LETTERS) ?? []
  const length = parts.join('').length / parts.length
  // XeTeX draws some of its blanks, and the gaps of a line that it presses together are narrow, too.
  const areNarrow = drawn === 'all' && between.every((gap) => gap.endsWith('\v'))
  const isSpaced =
    (isSpacedLine && str !== '\f') ||
    (between.length >= ENOUGH && length < SHORT) ||
    (between.length > 0 && areNarrow)
  return str.replace(/[\f\v]/g, isSpaced ? '' : '\f').replace(/[\t\u2003]/g, ' ')
}

/** Signs that stand apart, or the room between two such words. */
const APART = /^(?:[^\s](?:[\f\v][^\s])*|\f)?$/u

/** The items of lines in which no two signs touch: words there have wider gaps between them, and few letters each. */
function spacedLines(all: readonly LibraryText[]): ReadonlySet<LibraryText> {
  const spaced = new Set<LibraryText>()
  let line: TextItem[] = []
  for (const item of all) {
    if (!('str' in item)) continue
    line.push(item)
    if (!item.hasEOL && item !== all.at(-1)) continue
    const gaps = () => line.flatMap(({ str }) => str.match(BETWEEN_LETTERS) ?? []).length
    if (line.length > 1 && line.every(({ str }) => APART.test(str)) && gaps() >= ENOUGH)
      for (const each of line) spaced.add(each)
    line = []
  }
  return spaced
}

/** What the letters of a part stand for, where the file says so: a font may have no name for them. */
function meanings(all: readonly LibraryText[]): ReadonlyMap<LibraryText, string> {
  const meant = new Map<LibraryText, string>()
  let text: string | null = null
  for (const item of all)
    if (!('str' in item)) text = (item as { actual?: string | null }).actual ?? null
    else if (text && !isGap(item)) meant.set(item, text)
  return meant
}

const KOREAN = new RegExp(`${HANGUL}+`, 'gu')
const BETWEEN_KOREAN = new RegExp(`${HANGUL}(\\s)(?=${HANGUL})`, 'gu')
/** No quote begins within a word, however narrow the blank before it is, and Thai's sign for "again" stands alone. */
const BESIDE_SIGN = new RegExp(`${HANGUL}\f[“‘]|ๆ\f|\fๆ`, 'u')
const BEHIND_WORD = new RegExp(`(?:${HANGUL}|[.,:;!?”’)])\f${HANGUL}|${HANGUL}\f\\d`, 'u')
/** In letters: what stands between mere room is shorter than most words. */
const SHORT_KOREAN = 1.7

/**
 * The fonts of Korean in which a gap is a blank, though the page has drawn ones: XeTeX draws those behind the marks of a
 * list, and no others.
 */
function fontsWithoutBlanks(items: readonly TextItem[]): ReadonlySet<string> {
  const fonts = new Map<string, string>()
  for (const [at, { str, fontName }] of items.entries()) {
    const isRoom = /^\s$/.test(str)
    if (str.search(KOREAN) < 0 && !isRoom) continue
    // Tagged files may have each word, and the gap beside it, in a text of its own.
    const isNext = isRoom || /^\s$/.test(items[at - 1]?.str ?? '')
    fonts.set(fontName, (fonts.get(fontName) ?? '') + (isNext ? '' : '.') + str)
  }
  const isWithout = (text: string) => {
    const between = Array.from(text.matchAll(BETWEEN_KOREAN), ([, blank]) => blank)
    const words = text.match(KOREAN) ?? []
    return (
      between.length > 0 &&
      between.every((blank) => blank === '\f') &&
      words.join('').length > SHORT_KOREAN * words.length
    )
  }
  return new Set([...fonts].flatMap(([font, text]) => (isWithout(text) ? font : [])))
}

const BETWEEN_THAI = new RegExp(`${THAI}\f(?=${THAI})`, 'gu')
/** In letters: what stands between mere room is shorter than most clauses. */
const SHORT_CLAUSE = 10
/** Of the text's size: less may be free behind an accent. */
const BETWEEN_CLAUSES = 0.15

/**
 * XeTeX draws only some blanks of Thai: a line that is stretched between its words has more gaps than clauses, and one
 * within a word parts nothing.
 */
function partsClauses(text: string): boolean {
  const gaps = Array.from(text.matchAll(BETWEEN_THAI), ({ index }) => index + 1)
  if (gaps.length === 0) return false
  if (text.replace(/[\p{M}\s]/gu, '').length <= SHORT_CLAUSE * (gaps.length + 1)) return false
  const written = (part: string) => withThaiOrder(part.replace(GAP, ''))
  const words = asianWords(written(text))
  return gaps.every((gap) => {
    const place = written(text.slice(0, gap)).length
    return text[gap + 1] === 'ๆ' || words.containing(place)?.index === place
  })
}

/**
 * Programs leave room between Asian letters and others, and in justified lines between all of them, where nobody
 * typed a blank. Any other gap is one: some programs draw none.
 */
export function withTypedBlanks(all: readonly LibraryText[]): LibraryText[] {
  const blanks = drawnBlanks(all)
  const spaced = spacedLines(all)
  const drawn = all.map((item) =>
    'str' in item
      ? { ...item, str: withoutSpacing(withTurnedSigns(item.str), blanks, spaced.has(item)) }
      : item,
  )
  const items = drawn.filter((item) => 'str' in item)
  if (!items.some(({ str }) => str.includes('\f'))) return drawn
  const hasBlanks = all.some((item) => 'str' in item && BLANK.test(item.str))
  const withoutBlanks = fontsWithoutBlanks(items)
  const meant = meanings(drawn)
  const readAs = (item: TextItem) => meant.get(item) ?? item.str
  const stretched = new Map(
    items.flatMap((item) => (roomBetween(item) > 0.002 ? [[lineOf(item), roomBetween(item)]] : [])),
  )
  let next = 0
  /** What stands before an item on its line, as far as it tells. */
  let start = ''
  let last = ''
  /** What stands behind the last gap. */
  let clause = ''
  let y = 0
  const typed = (item: TextItem): string => {
    if (Math.abs(item.transform[5] - y) > item.height) start = last = clause = ''
    y = item.transform[5]
    const { str } = item
    const following = items[++next]
    const behind = following ? readAs(following).slice(0, 2) : ''
    const between = stretched.get(lineOf(item))
    const room = between ? COLUMN_IN_STRETCHED + between : COLUMN
    // Also where each clause has a text of its own.
    const around = isGap(item) ? clause + str + (following?.str ?? '') : str
    const free = isGap(item) ? item.width / (following?.height || 1) : BETWEEN_CLAUSES
    const hasClauses = free >= BETWEEN_CLAUSES && partsClauses(around)
    const isColumn = isGap(item) && item.width > room * (following?.height ?? 0)
    const text = str.replace(GAP, (_, at: number) => {
      const beside = `${str.slice(Math.max(0, at - 2), at) || last}\f${str.slice(at + 1, at + 3) || behind}`
      const isLabel = start.length + at < LONGEST_LABEL && LABEL.test(start + str.slice(0, at))
      const isNone = isGap(item) && item.width < NONE * (following?.height ?? 0)
      const isWithoutBlanks = [item, following].some(
        (each) => each && withoutBlanks.has(each.fontName),
      )
      const isBlank =
        hasClauses || (isWithoutBlanks && BEHIND_WORD.test(beside)) || BESIDE_SIGN.test(beside)
      const isRoom =
        isNone || (ROOM.test(beside) && !isBlank && (hasBlanks || !SPACED.test(beside)))
      return isRoom && !isColumn && !isLabel ? '' : ' '
    })
    start = item.hasEOL ? '' : (start + text).slice(0, LONGEST_LABEL)
    last = item.hasEOL ? '' : readAs(item).slice(-2)
    clause = isGap(item) || item.hasEOL ? '' : clause + str
    return text
  }
  return drawn
    .map((item) => ('str' in item ? { ...item, str: typed(item) } : item))
    .filter((item, at) => !('str' in item) || item.str || item.hasEOL || !isGap(drawn[at]!))
}
