import type { PrintedLine } from '../printed-lines'
import { endsInAddress } from './address-lines'
import { beginsFootnote } from './footnotes'
import {
  BEGINNING,
  endsEarly,
  endsSentence,
  followsSentence,
  isOutsideCells,
} from './paragraph-indent'

/** Whether a line stands on another page than the one above it, or in the next column, where both may be the last ones. */
export const isElsewhere = (above: PrintedLine, line: PrintedLine): boolean =>
  above.page !== line.page ||
  above.y < line.y ||
  (line.x > above.edge! && above.y - line.y < line.size / 2)

/**
 * Whether a line at the top of a page or column follows an address, or a whole sentence in a text whose paragraphs
 * begin at its edge: it may go on with the one above, but two that are read as one say something
 * else.
 */
function mayBeginElsewhere(above: PrintedLine, line: PrintedLine, indent: number): boolean {
  if (!/^[^\p{L}]*\p{Lu}/u.test(line.text) || !isOutsideCells(line)) return false
  return endsInAddress(above.text) || (indent === 0 && followsSentence(above, line))
}

/** What a page's end parts had no room in the line above. */
const beginsBelowShort = (above: PrintedLine, line: PrintedLine): boolean =>
  BEGINNING.test(line.text) &&
  isOutsideCells(above) &&
  !line.isInCell &&
  // Names stand far from each other.
  endsEarly(above, { ...line, ...line.firstCell })

/** Whether a line at the top of a page or column begins a paragraph, or isn't known to go on with the one above. */
export const beginsElsewhere = (
  open: readonly PrintedLine[],
  line: PrintedLine,
  indent: number,
): boolean => {
  const above = open.at(-1)!
  // It is no part of a footnote that has ended.
  const isBelowNote = beginsFootnote(open[0]!) && endsSentence(above)
  return (
    isElsewhere(above, line) &&
    (isBelowNote || mayBeginElsewhere(above, line, indent) || beginsBelowShort(above, line))
  )
}
