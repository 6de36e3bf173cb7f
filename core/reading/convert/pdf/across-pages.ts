import { ADDRESS, isInAddress } from './blocks/address-lines'
import { ANY_END, areAllIndented, goesOnElsewhere, goesOnUnindented } from './blocks/cut-paragraphs'
import { PLAIN_NOTE } from './blocks/footnotes'
import { gapBelow, paragraphGaps } from './blocks/line-spacing'
import { isElsewhere } from './blocks/page-tops'
import type { PrintedLine } from './printed-lines'
import { isInOther } from './told/told-parts'
import { restOfWord } from './words/asian-words'
import { type AreJoined, goesOnAnyway } from './words/unspaced-lines'
import { endsInHyphen, withPartedWords } from './words/whole-words'
import type { TextWords } from './words/words-of-text'

/** A header or footer stands in the same place on other pages, too; maybe with another number. */
const placeOf = ({ text, y }: PrintedLine): string =>
  `${Math.round(y)} ${text.replace(/\p{Nd}+/gu, '0')}`

/** Two pages of a long text may begin alike. */
const isWithinText = (text: string): boolean =>
  /^\p{Ll}(?!\S*:\/)/u.test(text) || endsInHyphen(text)

/** In letters: names and rows are shorter. */
const TEXT = 40

/** Two footnotes may end in the same words, at the same place of their pages. */
const isWithinSentence = (above: PrintedLine, line: PrintedLine, widest: number): boolean =>
  above.page === line.page &&
  above.size === line.size &&
  above.text.length > TEXT &&
  gapBelow(above, line) > 0 &&
  gapBelow(above, line) < widest &&
  /[\p{L}\p{N},-]$/u.test(above.text)

/** Headers, footers and the pages' numbers. */
export function runningLines(lines: readonly PrintedLine[]): ReadonlySet<PrintedLine> {
  const pages = new Map<string, Set<number>>()
  const places = lines.map(placeOf)
  const [widest] = paragraphGaps(lines)
  for (const [at, { page }] of lines.entries())
    pages.set(places[at]!, (pages.get(places[at]!) ?? new Set()).add(page))
  const within = new Set<PrintedLine>()
  for (const [at, line] of lines.entries()) {
    const above = lines[at - 1]
    const isOwn = above && (within.has(above) || pages.get(places[at - 1]!)!.size === 1)
    if (isOwn && isWithinSentence(above, line, widest)) within.add(line)
  }
  return new Set(
    lines.filter(
      ({ text, page }, at) =>
        // Some programs number only one page.
        (/^\p{Nd}{1,3}$/u.test(text) && lines[at + 1]?.page !== page) ||
        (/^[-–—] ?\p{Nd}{1,3} ?[-–—]$/u.test(text) &&
          (lines[at + 1]?.page !== page || lines[at - 1]?.page !== page)) ||
        (pages.get(places[at]!)!.size > (isWithinText(text) ? 2 : 1) && !within.has(lines[at]!)) ||
        isTitleAgain(lines, at, widest),
    ),
  )
}

/** Of the gap below it: a header stands apart from the text. */
const APART = 1.5

/** Of the text's size. */
const WIDEST_GAP = 2

/** The line below the first one of a page, if that stands apart, also in a text that is set widely. */
function textBelowFirst(
  lines: readonly PrintedLine[],
  at: number,
  widest: number,
): PrintedLine | null {
  const { page, y } = lines[at]!
  if (at === 0 || lines[at - 1]!.page === page) return null
  const [next, other] = [lines[at + 1], lines[at + 2]]
  if (next?.page !== page || other?.page !== page) return null
  // Below the last line of a paragraph, more is free.
  const gap = Math.min(next.y - other.y, WIDEST_GAP * next.size)
  const isApart = y - next.y >= APART * gap && gapBelow(lines[at]!, next) > widest
  return gap > 0 && isApart ? next : null
}

/** A text of two pages may have its header only on the second one. */
function isTitleAgain(lines: readonly PrintedLine[], at: number, widest: number): boolean {
  const [{ text }, next] = [lines[at]!, textBelowFirst(lines, at, widest)]
  if (!next) return false
  const isWithin = /^\p{Ll}/u.test(next.text) && !/^\p{Ll}/u.test(text)
  return isWithin || text.includes(lines[0]!.text)
}

/** Footnotes may be narrower than the text: that one was cut shows in its words. */
const isRestOfNote = (above: PrintedLine, line: PrintedLine): boolean =>
  /^[¹²³⁴-⁹]/.test(above.text) &&
  /^\p{Ll}/u.test(line.text) &&
  /[\p{L},]$/u.test(above.text) &&
  line.cell === undefined

/** No line of code: such an address has these signs only. */
const ADDRESS_SIGNS = /^[\w%./~=&?#:+-]+(?: |$)/

/** An address may have a font of its own: whether the paragraph, or footnote, that a page's end cuts has room for no more. */
const isRestOfAddress = (above: PrintedLine, line: PrintedLine): boolean =>
  ADDRESS_SIGNS.test(line.text) &&
  isElsewhere(above, line) &&
  (isInAddress(above, line) || (ADDRESS.test(line.text) && goesOnElsewhere(above, line)))

/** Of the text's size: footnotes are smaller. */
export const NOTE_SIZE = 0.95

/**
 * The lines of all pages, with the words whole that a page's or column's end parts, with footnotes, header and
 * footer between their halves. Each line that goes on with a paragraph from there knows the one that it follows.
 */
export function withWordsAcrossPages(
  lines: readonly PrintedLine[],
  words: TextWords,
  bodySize: number,
  areJoined: AreJoined,
): PrintedLine[] {
  const running = runningLines(lines)
  const [widest] = paragraphGaps(lines)
  const areIndented = areAllIndented(lines)
  // Only in German do most words within others begin with a capital; elsewhere, that is a table's title.
  const goesOn = words.words.has('und') ? /^\p{L}/u : /^\p{Ll}/u
  const whole = [...lines]
  // A footnote may go on at the next page's end, too, with a table's caption of another size between.
  const lasts = new Map<number, number>()
  let [before, kind] = [-1, 0]
  for (const [at, line] of lines.entries()) {
    if (running.has(line)) continue
    // An address may have a font of its own: below a footnote's line, it belongs to that.
    const previous = whole[before]
    const isAddress = previous !== undefined && isInAddress(previous, line)
    const isBelow = previous?.page === line.page && previous.y > line.y
    const isSmall = line.size < NOTE_SIZE * bodySize
    const cut = isAddress
      ? undefined
      : [...lasts].find(([, at]) => isRestOfAddress(whole[at]!, line))
    if (cut) [kind] = cut
    else if (isAddress || ADDRESS.test(line.text)) kind = isBelow ? kind : 0
    else kind = isSmall ? Math.round(2 * line.size) : 0
    const last = isAddress ? before : (lasts.get(kind) ?? -1)
    const above = whole[last]
    const below = above && above.page !== line.page ? textBelowFirst(lines, at, widest) : null
    // The sentence goes on below a header, which begins with no small letter.
    // Where letters have no capitals, it may as well be a heading, or go on itself: a header is smaller.
    const mayBeHeader =
      !ANY_END.test(line.text.slice(-8)) &&
      !/^\p{Ll}/u.test(line.text) &&
      (isSmall || !/^\P{L}*\p{Lo}/u.test(line.text))
    if (below && mayBeHeader && goesOnElsewhere(above!, below)) continue
    const isNextPart = above && isElsewhere(above, line) && !isInOther(above, line)
    const isParted = isNextPart && endsInHyphen(above.text) && goesOn.test(line.text)
    const isNote = kind > 0 && PLAIN_NOTE.test(line.text)
    const goesOnHere =
      isNextPart &&
      !isNote &&
      (isParted ||
        goesOnElsewhere(above, line) ||
        isInAddress(above, line) ||
        (kind > 0 && isRestOfNote(above, line)) ||
        (areIndented && goesOnUnindented(above, line)))
    if (isParted && last < at - 1) {
      const [start = '', rest = ''] = withPartedWords([above.text, line.text], words)
      whole[last] = { ...above, text: start, endsInBlank: true }
      whole[at] = { ...line, text: rest }
    } else if (
      above &&
      last < at - 1 &&
      !isInOther(above, line) &&
      goesOnAnyway(above, line, areJoined)
    ) {
      const rest = restOfWord(above.text, line.text)
      const behind = line.text.slice(rest.length)
      const endsInBlank = behind.startsWith(' ') || above.endsInBlank
      whole[last] = { ...above, text: above.text + rest, endsInBlank }
      whole[at] = { ...line, text: behind.trimStart() }
    }
    if (goesOnHere) whole[at] = { ...whole[at]!, follows: whole[last]! }
    lasts.set(kind, at)
    before = at
  }
  return whole.filter(({ text }) => text)
}
