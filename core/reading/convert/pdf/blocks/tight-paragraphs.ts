import { hasLabel, isLettered } from '../../../questionnaire-lines'
import type { PrintedLine } from '../printed-lines'
import { ADDRESS, endsInAddress, isEndOfAddress } from './address-lines'
import { beginsBelowItem } from './below-items'
import { beginsRows, leavesRow } from './beside-rows'
import { CAPTION, CAPTION_UNCASED } from './captions'
import { isNextNote, NOTE } from './footnotes'
import { beginsElsewhere, isElsewhere } from './page-tops'
import {
  BEGINNING,
  endsEarly,
  endsSentence,
  followsSentence,
  indentOf,
  isAtIndent,
  isIndented,
  isItem,
  isOutsideCells,
  SAME,
  UNENDED,
} from './paragraph-indent'
import { edgeOfOpen, isTitleAbove, LARGER, LONGEST_ANSWER } from './title-lines'

/** Whether a caption begins, or a text of another size: lines of code, or what stands below a full line's title. */
function isOtherText(open: readonly PrintedLine[], line: PrintedLine): boolean {
  const above = open.at(-1)!
  // An address may have a font of its own.
  if (!isOutsideCells(above) || ADDRESS.test(line.text)) return false
  const isEnd = endsSentence(above) || endsEarly(above, line)
  if (CAPTION.test(line.text)) return isEnd || endsInAddress(above.text)
  const isOther = ({ size }: PrintedLine) => Math.abs(size - line.size) > LARGER * line.size
  return isOutsideCells(line) && (isEnd || BEGINNING.test(line.text)) && open.every(isOther)
}

/** Of the text's size: ragged lines may seem justified, but two paragraphs that a column's end joins say something else. */
const FREE = 1

/** Whether a line ends before the edge that all full ones reach. An address alone can't be drawn out. */
const isUnfilled = (above: PrintedLine): boolean =>
  above.isJustified === true &&
  above.edge! - above.end > FREE * above.size &&
  above.text.includes(' ')

/** Of the text's size: ragged lines leave no more free within a paragraph. */
const MOST_FREE = 3

/** Whether a line that ends in an address ends its paragraph, too: one alone can't be drawn out to the edge. */
const isLastLine = (above: PrintedLine, line: PrintedLine): boolean =>
  !(above.isJustified && !above.text.includes(' ')) &&
  above.edge! - above.end > MOST_FREE * above.size &&
  endsEarly(above, line)

/** What stands below a first item may belong to it, as to a question. */
const FIRST = /^\W?[1aA]\b/

/** Of the text's width: a date, or what else stands at the right edge. */
const AT_RIGHT = 0.5

const isAtRight = ({ x, end, left, edge, size }: PrintedLine): boolean =>
  x - left! > AT_RIGHT * (edge! - left!) && edge! - end < size

/** Whether a quote has begun that hasn't ended. */
const isInQuote = (open: readonly PrintedLine[]): boolean =>
  /^[“"«„]/.test(open[0]!.text) && !open.some(({ text }) => /[”"»“]/.test(text.slice(1)))

/** Whether a line begins a paragraph though no more space is left above it than within one. */
export function beginsTightly(
  open: readonly PrintedLine[],
  line: PrintedLine,
  next: PrintedLine | undefined,
  indent: number,
): boolean {
  const above = open.at(-1)!
  // The next column may begin with the number of a heading.
  if (hasLabel(line.text))
    return (
      isElsewhere(above, line) && endsSentence(above) && !open.some(({ text }) => hasLabel(text))
    )
  if (NOTE.test(line.text) || isNextNote(open, line) || isTitleAbove(open, line)) return true
  if (leavesRow(above, line) || beginsRows(above, line) || isOtherText(open, line)) return true
  if (beginsElsewhere(open, line, indent)) return true
  if (isAtRight(above) && !isAtRight(line) && BEGINNING.test(line.text) && isOutsideCells(above))
    return true
  const items = open.filter(({ text }) => hasLabel(text) || isLettered(text))
  const item = items.length > 1 || !FIRST.test(items[0]?.text ?? '') ? items.at(-1) : null
  const isLong = line.text.length > LONGEST_ANSWER || (item && item.x - line.x > line.size / 3)
  if (
    item &&
    (isLong || isAtIndent(line, indent)) &&
    beginsBelowItem(item, above, line, next, indent)
  )
    return true
  // A sentence may go on with a figure where its line begins.
  const isFigure = open.length > 1 && /^\p{N}+%? /u.test(above.text)
  const isBelowItem = isItem(above) && !isFigure
  const isFurtherIn = isIndented(line) && !isIndented(above) && !isBelowItem
  const isAlone = isFurtherIn && next?.page === line.page && !isIndented(next)
  const isAlike = !isBelowItem && isAtIndent(line, indent)
  if (!followsSentence(above, line)) {
    if (!isOutsideCells(above) || !isOutsideCells(line)) return false
    const isAddress = endsInAddress(above.text) || isEndOfAddress(open)
    if (isAddress && isLastLine(above, line) && BEGINNING.test(line.text)) return true
    // The paragraph above may end in an address or a name; a quote stands further in on both sides.
    const quoteEdge = above.edge! - above.x + above.left!
    const isFirst = isAlike && (!isIndented(above) || endsEarly(above, line, quoteEdge))
    const isWide = Math.max(above.end, line.end) > quoteEdge + above.size / 2
    const isBelowAddress = endsInAddress(above.text) && isFurtherIn
    if ((isFirst || isBelowAddress) && BEGINNING.test(line.text)) return true
    const isCaption = CAPTION_UNCASED.test(line.text) && isIndented(line)
    return (isAlone || isCaption || (isAlike && isWide)) && UNENDED.test(above.text)
  }
  // What follows a paragraph of one line is another one that stands as far in, or a quote, which may stand still further.
  const further = indentOf(line) - indentOf(above)
  const isOver = next?.page === line.page && (!isIndented(next) || isItem(next))
  const isSecond = Math.abs(further) < SAME && isOver
  const isBelowOne =
    open.length === 1 && isIndented(above) && !isItem(above) && (further > SAME || isSecond)
  if (indent > 0 && (isAlone || isAlike || isBelowOne) && !isInQuote(open)) return true
  // Lists and quotes may be set otherwise.
  const isPlain = items.length === 0 && !isIndented(above)
  return (isPlain && isUnfilled(above)) || endsEarly(above, line, edgeOfOpen(open, line))
}
