import { hasLabel, isLettered } from '../../../questionnaire-lines'
import type { PrintedLine } from '../printed-lines'
import { goesOnWithAddress } from '../words/whole-words'
import { gapBelow } from './line-spacing'
import {
  BEGINNING,
  beginsFurtherIn,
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

/** Footnotes stand below each other. */
const NOTE = /^[¹²³⁴-⁹][⁰¹²³⁴-⁹]* ?\p{L}/u
/** LibreOffice draws their marks as plain figures, without a blank. */
export const PLAIN_NOTE = /^\d{1,3}(?=\p{Lo})/u

/** Whether a line is the footnote that follows the one above it. */
function isNextNote(open: readonly PrintedLine[], line: PrintedLine): boolean {
  const number = Number(PLAIN_NOTE.exec(line.text)?.[0])
  return number > 1 && open.some(({ text }) => Number(PLAIN_NOTE.exec(text)?.[0]) === number - 1)
}

/** Of the text's size: titles may be only a little larger. */
const LARGER = 0.03
/** Of the text's width: a title leaves more free than the first line below it. */
const TITLE_FREE = 0.3
const TEXT_FREE = 0.15

const freeShare = ({ edge, left, end }: PrintedLine): number => (edge! - end) / (edge! - left!)

/** In letters: shorter lines may be answers below their question, or those of an address. */
const TEXT = 40

/** "2.1 Method". */
const CHAPTER = /^\d{1,2}(?:\.\d{1,2})+\.? \p{Lu}/u

/** Whether a line follows a short one that may be its title. */
export const isBelowShort = (above: PrintedLine, line: PrintedLine): boolean =>
  freeShare(above) > TITLE_FREE &&
  BEGINNING.test(line.text) &&
  isOutsideCells(above) &&
  isOutsideCells(line)

/** One sentence ends in such a line, and another begins: a quote's lines may leave much free. */
const WITHIN_TEXT = /^\p{Ll}.*\p{Ll}{2}[.!?] \p{Lu}/u

/** A title or a greeting stands above its text, or the short item of a list above a long one. */
function isTitle(open: readonly PrintedLine[], line: PrintedLine): boolean {
  const above = open.at(-1)!
  if (
    !BEGINNING.test(line.text) ||
    (WITHIN_TEXT.test(above.text) && !SENTENCE_END.test(above.text.slice(-8))) ||
    !isOutsideCells(above) ||
    !isOutsideCells(line) ||
    !endsEarly(above, line)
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
const CAPTION = /^\p{Lu}\p{L}+\.? \d{1,2}(?:\.\d{1,2})?[:.] \p{Lu}/u
const CAPTION_UNCASED = /^\p{Lo}[\p{Lo}\p{M}]{0,7} ?\d{1,2}(?:\.\d{1,2})?[:：] ?\p{Lo}/u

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

/** Whether a line ends before the edge that all full ones reach. An address alone can't be drawn out. */
const isUnfilled = ({ isJustified, text, size, end, edge }: PrintedLine): boolean =>
  isJustified === true && edge! - end > size && text.includes(' ')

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
  (SENTENCE_END.test(above.text.slice(-8)) || endsEarly(above, line))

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

/** Whether a line stands further below an item than that one below the item before: no item goes on so. */
export const isBelowItems = (
  before: PrintedLine | undefined,
  item: PrintedLine,
  line: PrintedLine,
): boolean =>
  before?.page === line.page &&
  isItem(before) &&
  isItem(item) &&
  !isItem(line) &&
  gapBelow(before, item) > 0 &&
  gapBelow(item, line) > WIDER * gapBelow(before, item) &&
  BEGINNING.test(line.text) &&
  endsEarly(item, line)

/** What stands below a first item may belong to it, as to a question. */
const FIRST = /^\W?[1aA]\b/

/** Of the text's width: a date, or what else stands at the right edge. */
const AT_RIGHT = 0.5

const isAtRight = ({ x, end, left, edge, size }: PrintedLine): boolean =>
  x - left! > AT_RIGHT * (edge! - left!) && edge! - end < size

/**
 * Whether a line at the top of a page or column follows an address, or a whole sentence in a text whose paragraphs begin
 * at its edge: it may go on with the one above, but two that are read as one say something else.
 */
const mayBeginElsewhere = (above: PrintedLine, line: PrintedLine, indent: number): boolean =>
  isElsewhere(above, line) &&
  /^[^\p{L}]*\p{Lu}/u.test(line.text) &&
  isOutsideCells(line) &&
  (endsInAddress(above.text) || (indent === 0 && followsSentence(above, line)))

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
  if (mayBeginElsewhere(above, line, indent)) return true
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
  const isAlone = beginsFurtherIn(above, line) && next?.page === line.page && !isIndented(next)
  const isAlike = !isItem(above) && isAtIndent(line, indent)
  if (!followsSentence(above, line)) {
    if (!isOutsideCells(above) || !isOutsideCells(line)) return false
    // The paragraph above may end in an address or a name; a quote stands further in on both sides.
    const quoteEdge = above.edge! - above.x + above.left!
    const isFirst = isAlike && (!isIndented(above) || endsEarly(above, line, quoteEdge))
    const isBelowAddress = endsInAddress(above.text) && endsEarly(above, line)
    if ((isFirst || (isBelowAddress && beginsFurtherIn(above, line))) && BEGINNING.test(line.text))
      return true
    return (isAlone || isAlike) && UNENDED.test(above.text)
  }
  // What follows a paragraph of one line is another one that stands as far in, or a quote, which may stand still further.
  const further = indentOf(line) - indentOf(above)
  const isSecond = Math.abs(further) < SAME && next?.page === line.page && !isIndented(next)
  const isBelowOne =
    open.length === 1 && isIndented(above) && !isItem(above) && (further > SAME || isSecond)
  if (indent > 0 && (isAlone || isAlike || isBelowOne)) return true
  // A quote has an edge of its own.
  const isQuote = isIndented(above) && isIndented(line)
  const edge = isQuote ? Math.max(line.end, ...open.map(({ end }) => end)) : above.edge
  // Lists and quotes may be set otherwise.
  const isPlain = items.length === 0 && !isIndented(above)
  return (isPlain && isUnfilled(above)) || endsEarly(above, line, edge)
}

/** Nobody puts a full stop behind an address. */
export const endsInAddress = (text: string): boolean =>
  ADDRESS.test(text.slice(text.lastIndexOf(' ') + 1))

/** Whether a line goes on with an address that had no room in the one above it. */
export const isInAddress = (above: PrintedLine, line: PrintedLine): boolean =>
  goesOnWithAddress(above.text, line.text) && !endsEarly(above, line)

/** Programs that leave out a full stop without room still draw the mark of the footnote behind it. */
export const NOTE_MARK = /[¹²³⁴-⁹⁰]$/
/** Of a sentence, in any language. */
export const ANY_END = /[.!?:;…؟؛۔।॥。！？：；][)”“"»«’」』）]*[¹²³⁴-⁹⁰]*$/u
/** A name or a noun may begin the next page, and a title, too: that follows no full line. */
const GOES_ON = /^(?:[–—-] )?[(“"«„‘–—]?\p{Ll}|^[\p{Lu}\p{N}].*\p{L}|^(?:%|\[\d)/u
/** Most scripts have neither small letters nor capitals. */
const GOES_ON_UNCASED = /^[(“"«„‘「『（《〈]?\p{Lo}|^[、，。：；）」』》〉]/u
/** In letters: no row of a form. */
const SHORTEST = 12
/** In points. */
const OTHER_SIZE = 1
/** So many paragraphs begin further in for each that doesn't. */
const FEW_OTHERS = 4

const isElsewhere = (above: PrintedLine, line: PrintedLine): boolean =>
  above.page !== line.page || above.y < line.y

/** Whether all paragraphs of a text begin further in, but for a few, as those below headings. */
export function areAllIndented(lines: readonly PrintedLine[]): boolean {
  let [further, others] = [0, 0]
  for (const [at, line] of lines.entries()) {
    const above = lines[at - 1]
    if (above?.page !== line.page || above.size !== line.size || isItem(line)) continue
    if (!followsSentence(above, line) || !endsEarly(above, line)) continue
    if (isIndented(line)) further++
    else others++
  }
  return further > FEW_OTHERS * others
}

/** In such a text, a line that doesn't goes on with one, also behind a sentence. */
export const goesOnUnindented = (above: PrintedLine, line: PrintedLine): boolean =>
  followsSentence(above, line) &&
  isOutsideCells(line) &&
  above.page !== line.page &&
  Math.abs(above.size - line.size) < LARGER * line.size &&
  above.text.length > SHORTEST &&
  !isIndented(line) &&
  !hasLabel(above.text) &&
  !hasLabel(line.text) &&
  !CHAPTER.test(line.text) &&
  !CAPTION.test(line.text) &&
  !CAPTION_UNCASED.test(line.text) &&
  !endsEarly(above, line)

/** What somebody says stands behind a colon. */
const beginsSpeech = (above: PrintedLine, line: PrintedLine): boolean =>
  /[:：]$/.test(above.text) && /^[“"«„‘「『]/.test(line.text)

/** Whether a paragraph that a page's or a column's end cuts goes on in a line. */
export const goesOnElsewhere = (above: PrintedLine, line: PrintedLine): boolean =>
  (GOES_ON.test(line.text) ||
    (GOES_ON_UNCASED.test(line.text) && (isElsewhere(above, line) || !UNENDED.test(above.text)))) &&
  above.text.length > SHORTEST &&
  (beginsSpeech(above, line) ||
    (/ \p{Lu}$/u.test(above.text) && /^\p{Ll}/u.test(line.text)) ||
    (/[\p{Ll}\p{Lo}\p{Lm}\p{M}\p{N}%=,،，、「『《〈–—‐\u00ad-][”’»」』）》〉]?$/u.test(
      above.text,
    ) &&
      !ANY_END.test(above.text.slice(-8)) &&
      (!NOTE_MARK.test(above.text) || /^\p{Ll}/u.test(line.text)))) &&
  Math.abs(above.size - line.size) < OTHER_SIZE &&
  isOutsideCells(above) &&
  !hasLabel(line.text) &&
  !CAPTION_UNCASED.test(line.text) &&
  // Many a paragraph ends in an address.
  !(endsInAddress(above.text) && !/^\p{Ll}/u.test(line.text)) &&
  // The first lines of a column may stand beside others like a cell.
  (/^\p{Ll}/u.test(line.text)
    ? line.cell === undefined
    : isOutsideCells(line) && (!isIndented(line) || isIndented(above) || isItem(above))) &&
  // A quote has an edge of its own.
  ((isIndented(above) && isIndented(line) && /^\p{Ll}/u.test(line.text)) || !endsEarly(above, line))
