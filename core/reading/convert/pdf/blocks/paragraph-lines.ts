import { hasLabel } from '../../../questionnaire-lines'
import type { PrintedLine } from '../printed-lines'
import { goesOnWithWord } from '../words/whole-words'
import { endsInAddress, isEndOfAddress } from './address-lines'
import { ANY_END, goesOnElsewhere, NOTE_MARK } from './cut-paragraphs'
import { gapBelow } from './line-spacing'
import { endsEarly, isAtIndent, isIndented, isItem, isOutsideCells } from './paragraph-indent'
import type { PdfBlock } from './pdf-block'
import type { Setting } from './text-setting'
import { isBelowShort } from './title-lines'

/** Of the body text's size. */
const OTHER_SIZE = 0.15

/** Text set as tightly as the item above it: it stands further out, or has a number. */
export const leaves = ({ bullet, lines }: PdfBlock, line: PrintedLine): boolean => {
  if (!bullet || hasLabel(line.text)) return bullet !== null
  // The item may go on in the next column.
  const isBelow = lines.length > 1 && Math.abs(line.x - lines.at(-1)!.x) < 1
  return !isBelow && line.x - line.left! < bullet.x - bullet.left! - line.size / 2
}

const PAGE_NUMBER = /^(?:\p{Nd}{1,3}(?: ?\/ ?\p{Nd}{1,3})?|[–-] ?\p{Nd}{1,3} ?[–-])$/u

/** Of a chapter, in a table of contents. */
const PAGE = /\.{4} ?\d{1,4}$/

/** Also without a full stop: behind a note's mark, a chapter's page or an address. */
const mayEndText = ({ text, isInCell }: PrintedLine): boolean =>
  !isInCell &&
  (ANY_END.test(text.slice(-4)) ||
    NOTE_MARK.test(text) ||
    PAGE.test(text.slice(-10)) ||
    endsInAddress(text))

/** What stands alone at the end of a page, below a whole sentence, is the page's number, however close to a footnote. */
export const isPageNumber = (
  line: PrintedLine,
  above: PrintedLine,
  next: PrintedLine | undefined,
): boolean => next?.page !== line.page && PAGE_NUMBER.test(line.text) && mayEndText(above)

/** Of the widest gap within a paragraph: a raised or lowered sign moves a line of it so far. */
const RAISED_GAP = 1.25
/** The same in a text that is set more widely than its lists and quotes, for a line that begins with a small letter. */
const WITHIN_GAP = 1.6

const SMALL = /^\p{Ll}/u

/** Of the gap above it: lists and forms are set closer than the text below them. */
const WIDER = 1.25

/** Whether more is free above a line than above the one before it, in the same place and of the same size. */
export const standsApart = (
  before: PrintedLine | undefined,
  above: PrintedLine,
  line: PrintedLine,
): boolean =>
  before !== undefined &&
  [before, line].every(({ page }) => page === above.page) &&
  before.size === above.size &&
  before.y > above.y &&
  above.y - line.y > WIDER * (before.y - above.y) &&
  /^[“"«„]?[\p{Lu}\p{N}]/u.test(line.text) &&
  line.cell === undefined &&
  !line.isInCell &&
  (/^[“"«„]/.test(line.text) || mayEndText(above) || endsEarly(above, line))

/** In points. */
const SAME = 0.1

/** Whether a line stands as far below the last one of a paragraph as that does below the one before. */
function isEven(lines: readonly PrintedLine[], line: PrintedLine): boolean {
  const [before, above] = lines.slice(-2)
  return (
    above?.page === line.page &&
    before!.page === line.page &&
    Math.abs(before!.y - above.y - above.y + line.y) < SAME
  )
}

/** Whether a line follows a full one at the edge, in a text whose paragraphs begin further in, as this one does. */
const goesOnAtEdge = (lines: readonly PrintedLine[], line: PrintedLine, indent: number): boolean =>
  isAtIndent(lines[0]!, indent) &&
  !isIndented(line) &&
  isOutsideCells(line) &&
  !isItem(line) &&
  !isItem(lines.at(-1)!) &&
  !endsEarly(lines.at(-1)!, line)

/** Whether a line stands further from the one above it than those of a paragraph do, or is of another size. */
export function beginsParagraph(
  { lines, bullet }: PdfBlock,
  line: PrintedLine,
  previous: PrintedLine,
  { bodySize, indent, ...gaps }: Setting,
): boolean {
  const isBelowTitle = lines.length === 1 && !bullet && isBelowShort(previous, line)
  const isEnd = mayEndText(previous) || isEndOfAddress(lines)
  const isBelowItem =
    (bullet !== null || hasLabel(previous.text)) && /^[“"«„]?\p{Lu}/u.test(line.text)
  const isBehindEnd =
    (isEnd || isBelowTitle || isBelowItem || PAGE_NUMBER.test(line.text)) && !line.isInCell
  const widest = isBehindEnd ? gaps.behindSentence : gaps.widest
  const gap = previous.page === line.page ? gapBelow(previous, line) : Number.POSITIVE_INFINITY
  if (gap > widest) {
    // An item ends without a full stop.
    const mayEnd = isItem(previous) || isEnd
    const isSmall = SMALL.test(line.text)
    const mayGoOn = gap < (isSmall ? WITHIN_GAP : RAISED_GAP) * widest && (!mayEnd || isSmall)
    return (
      !goesOnWithWord(previous.text, line.text) &&
      !(mayGoOn && goesOnElsewhere(previous, line)) &&
      !((!mayEnd || isSmall) && isEven(lines, line)) &&
      !(gap < RAISED_GAP * widest && goesOnAtEdge(lines, line, indent))
    )
  }
  return Math.abs(previous.size - line.size) > OTHER_SIZE * bodySize
}
