import { hasLabel } from '../../questionnaire-lines'
import { gapBelow } from './line-spacing'
import type { PrintedLine } from './printed-lines'
import { roomOfNext } from './unspaced-lines'

/** Behind no capital, as in "J. Doe"; a footnote's mark may follow, and be a plain figure where the font has no other. */
const SENTENCE_END =
  /[\p{Ll}\p{Lo}\p{M}\p{N}%％][)\]”“"»«’」』）]*[.!?:…。！？：؟۔।]+[)”“"»«’」』）]*[¹²³⁴-⁹⁰]*$|\p{Lo}[.。]\d$/u
const BEGINNING = /^[^\p{L}]*[\p{Lu}\p{Lo}]|^\p{N}/u

/** Of the text's size: the first line of a paragraph stands so much further in. */
const LEAST_INDENTED = 0.8
const MOST_INDENTED = 4

export const isIndented = ({ x, left = x, size }: PrintedLine): boolean =>
  x - left > LEAST_INDENTED * size && x - left < MOST_INDENTED * size

const isText = ({ isInCell, cell }: PrintedLine): boolean => !isInCell && cell === undefined

/** A word of wide letters takes more room than others. */
const WIDE_WORD = 1.2

/** Whether the next word had room before the edge: nobody ends a line there within a paragraph. */
export const endsEarly = (above: PrintedLine, line: PrintedLine, edge = above.edge!): boolean =>
  edge - above.end > WIDE_WORD * roomOfNext(above, line, 1) + line.size / 2

const followsSentence = (above: PrintedLine, line: PrintedLine): boolean =>
  SENTENCE_END.test(above.text.slice(-8)) &&
  BEGINNING.test(line.text) &&
  isText(above) &&
  // A short line above a table counts among its cells.
  line.cell === undefined

/** The first line of an item, with its bullet or number, stands further out; "%). Then" goes on with a sentence. */
const isItem = ({ text }: PrintedLine): boolean =>
  hasLabel(text) || /^(?![%)\]”»])[^\p{L}]{1,4} /u.test(text)

const beginsFurtherIn = (above: PrintedLine, line: PrintedLine): boolean =>
  isIndented(line) && !isIndented(above) && !isItem(above)

/** Of the text's size: a quote stands still further in. */
const SAME = 0.2

const indentOf = ({ x, left = x, size }: PrintedLine): number => (x - left) / size

/** Thai and its like have no sign at a sentence's end; a quote's end or a footnote's mark may follow. */
const UNENDED = /[\p{Script=Thai}\p{Script=Lao}][”"’»)]*[¹²³⁴-⁹⁰]*$/u

/**
 * How far the first line of each paragraph stands further in, of its size, and 0 in a text that doesn't do so. In a
 * list of books, the other lines do: those follow full lines, and few of them the end of a sentence.
 */
export function paragraphIndent(lines: readonly PrintedLine[]): number {
  const counts = new Map<number, { first: number; others: number }>()
  for (const [at, line] of lines.entries()) {
    const above = lines[at - 1]
    if (above?.page !== line.page || gapBelow(above, line) <= 0) continue
    if (!isIndented(line) || !isText(line) || isItem(above)) continue
    const isEarly = endsEarly(above, line)
    const isFirst = followsSentence(above, line) || (UNENDED.test(above.text) && isEarly)
    const next = lines[at + 1]
    const isAlone = next?.page === line.page && !isIndented(next)
    const fifths = Math.round(5 * indentOf(line))
    const count = counts.get(fifths) ?? { first: 0, others: 0 }
    counts.set(fifths, count)
    if (isFirst && isAlone) count.first++
    // The paragraph above may have had one line; a heading, or what stands in a table, ends early.
    else if (!isFirst && !isEarly && !isIndented(above)) count.others++
  }
  const [usual] = [...counts].sort(([, one], [, other]) => other.first - one.first)
  return usual && usual[1].first >= usual[1].others ? usual[0] / 5 : 0
}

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
const LARGER = 0.05
/** Of the text's width: a title leaves more free than the first line below it. */
const TITLE_FREE = 0.3
const TEXT_FREE = 0.15

const freeShare = ({ edge, left, end }: PrintedLine): number => (edge! - end) / (edge! - left!)

/** "2.1 Method". */
const CHAPTER = /^\d{1,2}(?:\.\d{1,2})+\.? \p{Lu}/u

/** Whether a line follows a short one that may be its title. */
export const isBelowShort = (above: PrintedLine, line: PrintedLine): boolean =>
  freeShare(above) > TITLE_FREE && BEGINNING.test(line.text) && isText(above) && isText(line)

/** A title or a greeting stands above its text, or the short item of a list above a long one. */
function isTitle(above: PrintedLine, line: PrintedLine): boolean {
  if (!BEGINNING.test(line.text) || !isText(above) || !isText(line) || !endsEarly(above, line))
    return false
  return (
    above.size > (1 + LARGER) * line.size ||
    (isBelowShort(above, line) &&
      (freeShare(line) < TEXT_FREE || CHAPTER.test(above.text)) &&
      line.page === above.page)
  )
}

/** "Table 2: Costs", in any language. */
const CAPTION = /^\p{Lu}\p{L}+\.? \d{1,2}(?:\.\d{1,2})?[:.] \p{Lu}/u

/** Whether a caption begins, or a text of another size, such as lines of code. */
const isOtherText = (above: PrintedLine, line: PrintedLine): boolean =>
  isText(above) &&
  (SENTENCE_END.test(above.text.slice(-8)) || endsEarly(above, line)) &&
  (CAPTION.test(line.text) ||
    (isText(line) && Math.abs(above.size - line.size) > LARGER * line.size))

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
    above.isRow === true && isText(line) && freeShare(line) < TEXT_FREE && endsEarly(above, line)
  )
}

/** Whether a table's first row, or what somebody says beside a name, stands below a line of text. */
const beginsRows = (above: PrintedLine, line: PrintedLine): boolean =>
  line.firstCell !== undefined &&
  above.firstCell === undefined &&
  isText(above) &&
  above.x - line.x < line.size &&
  (SENTENCE_END.test(above.text.slice(-8)) || endsEarly(above, line))

/**
 * Text below a list: it begins where the items do, not where their words do, but for a first line that stands further
 * in, and had room in the line above.
 */
export function beginsBelowItem(
  item: PrintedLine,
  above: PrintedLine,
  line: PrintedLine,
  next: PrintedLine | undefined,
): boolean {
  const isOut = ({ x, left = x, size }: PrintedLine) => x - left < item.x - item.left! + size / 2
  return (
    BEGINNING.test(line.text) &&
    (isOut(line) || (next?.page === line.page && isOut(next) && !isItem(next))) &&
    isText(line) &&
    endsEarly(above, line)
  )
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

/** In letters: shorter lines below a question may be its answers, if they stand no further out. */
const TEXT = 40

/** What stands below a first item may belong to it, as to a question. */
const FIRST = /^\W?[1aA]\b/

/** Of the text's width: a date, or what else stands at the right edge. */
const AT_RIGHT = 0.5

const isAtRight = ({ x, end, left, edge, size }: PrintedLine): boolean =>
  x - left! > AT_RIGHT * (edge! - left!) && edge! - end < size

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
  if (NOTE.test(line.text) || isNextNote(open, line) || isTitle(above, line)) return true
  if (leavesRow(above, line) || beginsRows(above, line) || isOtherText(above, line)) return true
  if (isAtRight(above) && !isAtRight(line) && BEGINNING.test(line.text) && isText(above))
    return true
  const items = open.filter(({ text }) => hasLabel(text))
  const item = items.length > 1 || !FIRST.test(items[0]?.text ?? '') ? items.at(-1) : null
  const isLong = item && (line.text.length > TEXT || item.x - line.x > line.size / 3)
  if (isLong && beginsBelowItem(item, above, line, next)) return true
  const isAlone = beginsFurtherIn(above, line) && next?.page === line.page && !isIndented(next)
  const isAlike = !isItem(above) && Math.abs(indentOf(line) - indent) < SAME
  if (!followsSentence(above, line)) {
    if (!isText(above) || !isText(line)) return false
    const isNext = indent > 0 && isAlike
    // The paragraph above may end in an address or a name; a quote stands further in on both sides.
    const quoteEdge = above.edge! - (isIndented(above) ? above.x - above.left! : 0)
    const isFirst = isNext && (isAlone || endsEarly(above, line, quoteEdge))
    if (isFirst && BEGINNING.test(line.text)) return true
    return (isAlone || isNext) && UNENDED.test(above.text)
  }
  // A quote may follow a paragraph of one line, and stand still further in.
  const isFurther =
    open.length === 1 && isIndented(above) && indentOf(line) > indentOf(above) + SAME
  if (indent > 0 && (isAlone || isAlike || isFurther)) return true
  // A quote has an edge of its own.
  const isQuote = isIndented(above) && isIndented(line)
  const edge = isQuote ? Math.max(line.end, ...open.map(({ end }) => end)) : above.edge
  // Lists and quotes may be set otherwise.
  const isPlain = items.length === 0 && !isIndented(above)
  return (isPlain && isUnfilled(above)) || endsEarly(above, line, edge)
}

/** Of a sentence, in any language. */
export const ANY_END = /[.!?:;…؟؛۔।॥。！？：；][)”“"»«’」』）]*[¹²³⁴-⁹⁰]*$/u
/** A name or a noun may begin the next page, and a title, too: that follows no full line. */
const GOES_ON = /^(?:[–—-] )?[(“"«„‘–—]?\p{Ll}|^[\p{Lu}\p{N}].*\p{L}/u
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
  isText(line) &&
  above.page !== line.page &&
  Math.abs(above.size - line.size) < OTHER_SIZE &&
  above.text.length > SHORTEST &&
  !isIndented(line) &&
  !hasLabel(above.text) &&
  !hasLabel(line.text) &&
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
    (/[\p{Ll}\p{Lo}\p{Lm}\p{M}\p{N}%,،，、「『《〈–—‐\u00ad-][”’»」』）》〉]?$/u.test(above.text) &&
      !ANY_END.test(above.text.slice(-8)))) &&
  Math.abs(above.size - line.size) < OTHER_SIZE &&
  isText(above) &&
  !hasLabel(line.text) &&
  // The first lines of a column may stand beside others like a cell.
  (/^\p{Ll}/u.test(line.text)
    ? line.cell === undefined
    : isText(line) && (!isIndented(line) || isIndented(above) || isItem(above))) &&
  // A quote has an edge of its own.
  ((isIndented(above) && isIndented(line) && /^\p{Ll}/u.test(line.text)) || !endsEarly(above, line))
