import { hasLabel, isLettered } from '../../../questionnaire-lines'
import type { PrintedLine } from '../printed-lines'
import { goesOnWithAddress } from '../words/parted-addresses'
import { beginsFootnote, isNextNote, NOTE } from './footnotes'
import { gapBelow } from './line-spacing'
import { isInQuote } from './open-quotes'
import {
  BEGINNING,
  endsEarly,
  followsSentence,
  indentOf,
  isAtIndent,
  isIndented,
  isItem,
  isOutsideCells,
  SAME,
  SENTENCE_END,
  UNENDED,
} from './paragraph-indent'

/** Of the text's size: titles may be only a little larger. */
export const LARGER = 0.03
/** Of the text's width: a title leaves more free than the first line below it. */
const TITLE_FREE = 0.3
const TEXT_FREE = 0.15

const freeShare = ({ edge, left, end }: PrintedLine): number => (edge! - end) / (edge! - left!)

/** In letters: shorter lines may be answers below their question, or those of an address. */
const TEXT = 40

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
function edgeOf(open: readonly PrintedLine[], line: PrintedLine): number {
  const above = open.at(-1)!
  const isQuote = isIndented(above) && isIndented(line)
  return isQuote ? Math.max(line.end, ...open.map(({ end }) => end)) : above.edge!
}

/** A title or a greeting stands above its text, or the short item of a list above a long one. */
function isTitle(open: readonly PrintedLine[], line: PrintedLine): boolean {
  const above = open.at(-1)!
  if (
    !BEGINNING.test(line.text) ||
    (WITHIN_TEXT.test(above.text) && !SENTENCE_END.test(above.text.slice(-8))) ||
    !isOutsideCells(above) ||
    !isOutsideCells(line) ||
    !endsEarly(above, line, edgeOf(open, line))
  )
    return false
  return (
    above.size > (1 + LARGER) * line.size ||
    (isBelowShort(above, line) &&
      (freeShare(line) < TEXT_FREE ||
        (open.length === 1 && line.text.length > TEXT) ||
        CHAPTER.test(above.text)) &&
      line.page === above.page)
  )
}

export const ADDRESS = /^(?:https?:|www\.)/

/** "Table 2: Costs", in any language. */
export const CAPTION = /^\p{Lu}\p{L}+\.? \d{1,2}(?:\.\d{1,2})? ?[:.] \p{Lu}/u
export const CAPTION_UNCASED = /^\p{Lo}[\p{Lo}\p{M}]{0,7} ?\d{1,2}(?:\.\d{1,2})?[:：] ?\p{Lo}/u

/** Whether a caption begins, or a text of another size: lines of code, or what stands below a full line's title. */
function isOtherText(open: readonly PrintedLine[], line: PrintedLine): boolean {
  const above = open.at(-1)!
  // An address may have a font of its own.
  if (!isOutsideCells(above) || ADDRESS.test(line.text)) return false
  const isEnd = SENTENCE_END.test(above.text.slice(-8)) || endsEarly(above, line)
  if (CAPTION.test(line.text)) return isEnd || endsInAddress(above.text)
  const isOther = ({ size }: PrintedLine) => Math.abs(size - line.size) > LARGER * line.size
  return isOutsideCells(line) && (isEnd || BEGINNING.test(line.text)) && open.every(isOther)
}

/** Of the text's size: hyphens and full stops may reach a little further than others. */
const FREE = 0.4

/** Whether a line ends before the edge that all full ones reach. An address alone can't be drawn out. */
const isUnfilled = ({ isJustified, text, size, end, edge }: PrintedLine): boolean =>
  isJustified === true && edge! - end > FREE * size && text.includes(' ')

/** Whether a line stands below the last row of a table, or below what somebody says beside a name, and in neither. */
function leavesRow(above: PrintedLine, line: PrintedLine): boolean {
  if (!BEGINNING.test(line.text) || line.cell !== undefined || line.isRow) return false
  const cell = above.cell ?? (above.isInCell ? above.x : undefined)
  if (cell !== undefined && line.x < cell - 2 * line.size)
    return line.end > cell + line.size || SENTENCE_END.test(above.text.slice(-8))
  return (
    above.isRow === true &&
    isOutsideCells(line) &&
    freeShare(line) < TEXT_FREE &&
    endsEarly(above, line)
  )
}

/** Whether a table's first row, or what somebody says beside a name, stands below a line of text. */
const beginsRows = (above: PrintedLine, line: PrintedLine): boolean =>
  line.firstCell !== undefined &&
  above.firstCell === undefined &&
  isOutsideCells(above) &&
  above.x - line.x < line.size &&
  (SENTENCE_END.test(above.text.slice(-8)) ||
    endsEarly(above, line) ||
    above.size > (1 + LARGER) * line.size)

/**
 * Text below a list: it begins where the items do, not where their words do, but for a first line that stands further
 * in, as all do in this text, or had room in the line above.
 */
export function beginsBelowItem(
  item: PrintedLine,
  above: PrintedLine,
  line: PrintedLine,
  next: PrintedLine | undefined,
  indent: number,
): boolean {
  const isOut = ({ x, left = x, size }: PrintedLine) => x - left < item.x - item.left! + size / 2
  if (!BEGINNING.test(line.text) || !isOutsideCells(line)) return false
  const isFirst = next?.page === line.page && isOut(next) && !isItem(next)
  const isUsual = isFirst && isOut(line) && next.x < line.x && isAtIndent(line, indent)
  return isUsual || ((isOut(line) || isFirst) && endsEarly(above, line))
}

/** Of the gap between two items: fonts may make one a little higher. */
const WIDER = 1.15

/** In lines: so far above may the last two items of a page stand, with its number between. */
const ITEMS_ABOVE = 6

/** How far apart the last two items above a place stand. */
function gapOfItems(lines: readonly PrintedLine[], index: number): number {
  for (let at = index; at > 0 && at > index - ITEMS_ABOVE; at--) {
    const [before, item] = [lines[at - 1]!, lines[at]!]
    if (isItem(before) && isItem(item) && before.page === item.page && gapBelow(before, item) > 0)
      return gapBelow(before, item)
  }
  return Number.POSITIVE_INFINITY
}

/** Whether a line stands further below an item than that one below the item before: no item goes on so. */
export function isBelowItems(lines: readonly PrintedLine[], index: number): boolean {
  const [item, line] = [lines[index - 1]!, lines[index]!]
  return (
    item.page === line.page &&
    isItem(item) &&
    !isItem(line) &&
    BEGINNING.test(line.text) &&
    endsEarly(item, line) &&
    gapBelow(item, line) > WIDER * gapOfItems(lines, index - 1)
  )
}

/** What stands below a first item may belong to it, as to a question. */
const FIRST = /^\W?[1aA]\b/

/** Of the text's width: a date, or what else stands at the right edge. */
const AT_RIGHT = 0.5

const isAtRight = ({ x, end, left, edge, size }: PrintedLine): boolean =>
  x - left! > AT_RIGHT * (edge! - left!) && edge! - end < size

/** Somebody signs there. */
const TO_FILL_IN = /^_{5}/
/** Of the text's size: what is said beside a name goes on further in. */
const BESIDE_NAME = 4

/**
 * Whether a line at the top of a page or column follows an address, what was said beside a name, or a whole sentence in
 * a text whose paragraphs begin at its edge: it may go on with the one above, but two that are read as one say something
 * else.
 */
function mayBeginElsewhere(above: PrintedLine, line: PrintedLine, indent: number): boolean {
  if (!isElsewhere(above, line)) return false
  if (TO_FILL_IN.test(line.text)) return true
  if (!/^[^\p{L}]*\p{Lu}/u.test(line.text) || !isOutsideCells(line)) return false
  const isBehindSpeech =
    above.isInCell && SENTENCE_END.test(above.text.slice(-8)) && indentOf(line) < BESIDE_NAME
  return (
    endsInAddress(above.text) || isBehindSpeech || (indent === 0 && followsSentence(above, line))
  )
}

/** What a page's end parts had no room in the line above. */
const beginsBelowShort = (above: PrintedLine, line: PrintedLine): boolean =>
  isElsewhere(above, line) &&
  BEGINNING.test(line.text) &&
  isOutsideCells(above) &&
  !line.isInCell &&
  // Names stand far from each other.
  endsEarly(above, { ...line, ...line.firstCell })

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
      isElsewhere(above, line) &&
      SENTENCE_END.test(above.text.slice(-8)) &&
      !open.some(({ text }) => hasLabel(text))
    )
  if (NOTE.test(line.text) || isNextNote(open, line) || isTitle(open, line)) return true
  if (leavesRow(above, line) || beginsRows(above, line) || isOtherText(open, line)) return true
  if (mayBeginElsewhere(above, line, indent) || beginsBelowShort(above, line)) return true
  // What stands at the top of a page or column is no part of a footnote that has ended.
  if (
    beginsFootnote(open[0]!) &&
    isElsewhere(above, line) &&
    SENTENCE_END.test(above.text.slice(-8))
  )
    return true
  if (isAtRight(above) && !isAtRight(line) && BEGINNING.test(line.text) && isOutsideCells(above))
    return true
  const items = open.filter(({ text }) => hasLabel(text) || isLettered(text))
  const item = items.length > 1 || !FIRST.test(items[0]?.text ?? '') ? items.at(-1) : null
  const isLong = line.text.length > TEXT || (item && item.x - line.x > line.size / 3)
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
    if (isAddress && endsEarly(above, line) && BEGINNING.test(line.text)) return true
    // The paragraph above may end in an address or a name; a quote stands further in on both sides.
    const quoteEdge = above.edge! - above.x + above.left!
    const isFirst = isAlike && (!isIndented(above) || endsEarly(above, line, quoteEdge))
    const isWide = Math.max(above.end, line.end) > quoteEdge + above.size / 2
    const isBelowAddress =
      endsInAddress(above.text) &&
      isFurtherIn &&
      (endsEarly(above, line) || (open.length > 1 && !open.slice(1).some(isIndented)))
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
  // In what hangs below its first line, the second one stands further in.
  if (isFurtherIn && open.length > 1 && !open.some(isIndented)) return true
  // Lists and quotes may be set otherwise.
  const isPlain = items.length === 0 && !isIndented(above)
  return (isPlain && isUnfilled(above)) || endsEarly(above, line, edgeOf(open, line))
}

/** Nobody puts a full stop behind an address. */
export const endsInAddress = (text: string): boolean =>
  /^(?:https?:|www\.|\/\/\w)/.test(text.slice(text.lastIndexOf(' ') + 1))

/** Whether a paragraph's last line is the rest of an address. */
export const isEndOfAddress = (open: readonly PrintedLine[]): boolean => {
  const [before, last] = open.slice(-2)
  return last !== undefined && !last.text.includes(' ') && isInAddress(before!, last)
}

/** Whether a line goes on with an address that had no room in the one above it. */
export const isInAddress = (above: PrintedLine, line: PrintedLine): boolean =>
  goesOnWithAddress(above.text, line.text) && !endsEarly(above, line)

/** Whether a line stands on another page than the one above it, or in the next column, where both may be the last ones. */
export const isElsewhere = (above: PrintedLine, line: PrintedLine): boolean =>
  above.page !== line.page ||
  above.y < line.y ||
  (line.x > above.edge! && above.y - line.y < line.size / 2)
