import type { PrintedLine } from '../printed-lines'
import { BEGINNING, endsEarly, endsSentence, isIndented, isOutsideCells } from './paragraph-indent'

/** Of the text's size: titles may be only a little larger. */
export const LARGER = 0.03
/** Of the text's width: a title leaves more free than the first line below it. */
const TITLE_FREE = 0.3
const TEXT_FREE = 0.15

const freeShare = ({ edge, left, end }: PrintedLine): number => (edge! - end) / (edge! - left!)

export const isNearlyFull = (line: PrintedLine): boolean => freeShare(line) < TEXT_FREE

/** In letters: shorter lines may be answers below their question, or those of an address. */
export const LONGEST_ANSWER = 40

/** "2.1 Method". */
export const CHAPTER = /^\d{1,2}(?:\.\d{1,2})+\.? \p{Lu}/u

/** Whether a line follows a short one that may be its title. */
export const isBelowShort = (above: PrintedLine, line: PrintedLine): boolean =>
  freeShare(above) > TITLE_FREE &&
  BEGINNING.test(line.text) &&
  isOutsideCells(above) &&
  isOutsideCells(line)

/** One sentence ends in such a line, and another begins: a quote's lines may leave much free. */
const WITHIN_TEXT = /^\p{Ll}.*\p{Ll}{2}[.!?] \p{Lu}/u

/** A quote has an edge of its own. */
export function edgeOfOpen(open: readonly PrintedLine[], line: PrintedLine): number {
  const above = open.at(-1)!
  const isQuote = isIndented(above) && isIndented(line)
  return isQuote ? Math.max(line.end, ...open.map(({ end }) => end)) : above.edge!
}

/** A title or a greeting stands above its text, or the short item of a list above a long one. */
export function isTitleAbove(open: readonly PrintedLine[], line: PrintedLine): boolean {
  const above = open.at(-1)!
  if (
    !BEGINNING.test(line.text) ||
    (WITHIN_TEXT.test(above.text) && !endsSentence(above)) ||
    !isOutsideCells(above) ||
    !isOutsideCells(line) ||
    !endsEarly(above, line, edgeOfOpen(open, line))
  )
    return false
  return (
    above.size > (1 + LARGER) * line.size ||
    (isBelowShort(above, line) &&
      (isNearlyFull(line) ||
        (open.length === 1 && line.text.length > LONGEST_ANSWER) ||
        CHAPTER.test(above.text)) &&
      line.page === above.page)
  )
}
