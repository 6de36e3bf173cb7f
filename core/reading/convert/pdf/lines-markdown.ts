import { BULLET_SIGNS } from '../../../base/bullet-signs'
import { hasLabel } from '../../questionnaire-lines'
import { asParagraph, escapeMarkdown } from '../markdown-text'
import { NOTE_SIZE, runningLines, withWordsAcrossPages } from './across-pages'
import { textSize } from './column-edges'
import { joinedLines } from './line-ends'
import { gapBelow, paragraphGaps } from './line-spacing'
import type { PrintedLine } from './printed-lines'
import { beginsTightly, goesOnElsewhere, isIndented, paragraphIndent } from './tight-paragraphs'
import { withEdgesBesideTables, withRowsAsLines } from './told/row-lines'
import type { ToldPart } from './told/told-parts'
import { withoutRepeated, withToldTables } from './told/told-tables'
import { tornWords } from './told/torn-words'
import { withTrueParts } from './told/true-parts'
import {
  beginsAnew,
  goesOnAnyway,
  isUnspaced,
  roomOfNext,
  withUnspacedLines,
} from './unspaced-lines'
import { withWholeRows } from './whole-rows'
import { endsInHyphen, goesOnWithWord, withPartedWords, wordsOfText } from './whole-words'

/** But not the first of a scale, "○ ○ ○ ○", or of answers that stand side by side. */
const BULLET = new RegExp(`^([·${BULLET_SIGNS}])\\s+(?!.* (?![-–])\\1(?: |$))`)
const HEADING_SIZE = 1.25
const TOP_HEADING_SIZE = 1.7
const LONGEST_HEADING = 120
/** Of the body text's size. */
const OTHER_SIZE = 0.15

/** A heading, a paragraph, or the item that begins with the line `bullet`. */
interface Block {
  marks: string
  lines: PrintedLine[]
  bullet: PrintedLine | null
}

const isHeading = ({ marks }: Block): boolean => marks.startsWith('#')

/** A text's headings, paragraphs and lists. `program` is what its file says of the one that set it. */
export function linesMarkdown(printed: readonly PrintedLine[], program: string): string {
  const words = wordsOfText(
    printed.map(({ text }) => text),
    program,
  )
  const bodySize = textSize(withRowsAsLines(printed))
  const withRoom = withWholeRows(withEdgesBesideTables(withTrueParts(printed, bodySize)))
  const areJoined = joinedLines(withRoom)
  const lines = withWordsAcrossPages(withRoom, words, bodySize, areJoined)
  const withRows = withRowsAsLines(lines)
  const [widest, behindSentence] = paragraphGaps(withRows)
  const width = textWidth(withRows, bodySize)
  const indent = paragraphIndent(lines)
  const blocks: Block[] = []
  const begin = (line: PrintedLine, marks = '', bullet: PrintedLine | null = null): Block => {
    const block = { marks, lines: [line], bullet }
    blocks.push(block)
    return block
  }
  let running: ReadonlySet<PrintedLine> | undefined
  /** The block that further lines may go on. */
  let open: Block | null = null
  /** Those that the file tells of: they may go on behind the footer of a page. */
  const toldBlocks = new Map<string, Block>()
  const items = new Set<string>()
  const beginTold = (line: PrintedLine, { id, level, items: [item], cell }: ToldPart): void => {
    const { text, size } = line
    const bullet = cell ? undefined : BULLET.exec(text)?.[0]
    const isFirst = item !== undefined && !items.has(item)
    if (isFirst) items.add(item)
    const isLarge = size >= HEADING_SIZE * bodySize && text.length < LONGEST_HEADING
    let block: Block
    if (level > 0) block = begin(line, `${'#'.repeat(level)} `)
    else if (bullet || (isFirst && !cell && !hasLabel(text)))
      block = begin({ ...line, text: text.slice(bullet?.length ?? 0) }, '- ', line)
    else if (isLarge && !item && !cell)
      block = begin(line, size >= TOP_HEADING_SIZE * bodySize ? '# ' : '## ')
    else block = begin(line)
    toldBlocks.set(id, block)
  }
  for (const [index, line] of lines.entries()) {
    const { text, size } = line
    const previous = lines[index - 1]
    if (line.told) {
      const block = toldBlocks.get(line.told.id)
      const above = block?.lines.at(-1)
      const isApart = above?.page === line.page && gapBelow(above, line) > widest
      if (block && (line.told.cell || !isApart)) block.lines.push(line)
      else beginTold(line, line.told)
      open = null
      continue
    }
    const isWithin = /^[–-] /.test(text) && goesOnWithDash(index)
    const bullet = isWithin ? undefined : BULLET.exec(text)?.[0]
    if (size >= HEADING_SIZE * bodySize && text.length < LONGEST_HEADING) {
      const last = blocks.at(-1)
      const above = last && isHeading(last) ? last.lines.at(-1)! : null
      if (
        above &&
        (endsInHyphen(above.text) || isNextOfHeading(above, line, widest, width, previous!.edge!))
      )
        last!.lines.push(line)
      else begin(line, size >= TOP_HEADING_SIZE * bodySize ? '# ' : '## ')
      open = null
    } else if (bullet) open = begin({ ...line, text: text.slice(bullet.length) }, '- ', line)
    else if (line.follows && blockOf(line.follows)) {
      open = blockOf(line.follows)!
      open.lines.push(line)
    } else if (
      !open ||
      (beginsParagraph(
        line,
        previous,
        (endsSentence(previous) || PAGE_NUMBER.test(text)) && !line.isInCell
          ? behindSentence
          : widest,
        bodySize,
      ) &&
        !goesOnAnyway(previous, line, areJoined)) ||
      (leaves(open, line) && !goesOnWithWord(previous!.text, line.text)) ||
      (open.bullet
        ? beginsAnew(previous, line)
        : beginsTightly(open.lines, line, lines[index + 1], indent))
    )
      open = begin(line)
    else open.lines.push(line)
  }
  function blockOf(line: PrintedLine): Block | undefined {
    return blocks.findLast(({ lines, bullet }) => bullet === line || lines.includes(line))
  }
  /** Between a sentence and its dash may stand a page's end, with notes, footer and header. */
  function goesOnWithDash(index: number): boolean {
    const line = lines[index]!
    if (line.follows && !beginsWithDash(blockOf(line.follows))) return true
    const previous = lines[index - 1]
    if (open && previous?.page === line.page && hasDash(open, previous, line, width)) return true
    running ??= runningLines(lines)
    let at = index - 1
    while (at >= 0 && (running.has(lines[at]!) || lines[at]!.size < NOTE_SIZE * line.size)) at--
    const above = lines[at]
    if (!above) return false
    const isNext = above.page === line.page && above.y > line.y
    if (isNext) return open !== null && at === index - 1 && hasDash(open, above, line, width)
    const block = blockOf(above)
    const moved = line.left! - above.left!
    const below = { ...line, x: line.x - moved, end: line.end - moved }
    return block !== undefined && !isHeading(block) && hasDash(block, above, below, width)
  }
  const withWholeWords = tornWords(lines)
  const written = blocks.map((block) => {
    const { marks, bullet } = block
    const { told } = block.lines[0]!
    const isWhole = isHeading(block) || Boolean(told?.cell)
    const texts = withPartedWords(
      withUnspacedLines(withWholeWords(withoutRepeated(block.lines)), areJoined, isWhole),
      words,
    )
    const written = (isWhole ? [texts.join(' ')] : texts).map((text, at) =>
      marks && at === 0 ? marks + escapeMarkdown(text) : asParagraph(escapeMarkdown(text)),
    )
    // A dash that goes on with a sentence would begin a list there.
    const joined = written.join('\n').replace(/(?<!:)\n- /g, ' -\n')
    const text = marks ? joined : joined.replace(/^- /, '\\- ')
    const indent = '  '.repeat(Math.max(0, (told?.items.length ?? 0) - 1))
    return { text: bullet ? indent + text.replaceAll('\n', `\n${indent}  `) : text, bullet, told }
  })
  return withToldTables(written)
    .map(({ text, bullet }, at, all) => {
      const gap = bullet && all[at - 1]?.bullet ? '\n' : '\n\n'
      return (at > 0 ? gap : '') + text
    })
    .join('')
}

/** Of all lines: so many are wider than the text, as addresses don't part. */
const TOO_WIDE = 0.05

/** How wide the full lines of ordinary text are. */
function textWidth(lines: readonly PrintedLine[], bodySize: number): number {
  const body = lines.filter(({ size }) => size < HEADING_SIZE * bodySize)
  const widths = body.map(({ x, end }) => end - x).sort((a, b) => b - a)
  return widths[Math.floor(TOO_WIDE * widths.length)] ?? 0
}

/** Of the text's width: not each line is quite full. */
const NEARLY = 0.95

/** The second line of a heading: its first word had no room in the one above, or has no blank before it. */
function isNextOfHeading(
  above: PrintedLine,
  line: PrintedLine,
  widest: number,
  width: number,
  edge: number,
): boolean {
  const gap = gapBelow(above, line)
  if (
    line.beginsPart ||
    above.page !== line.page ||
    Math.abs(above.size - line.size) >= 1 ||
    gap <= 0 ||
    gap > widest
  )
    return false
  const room = roomOfNext(above, line, 2)
  const middle = (above.x + above.end) / 2
  const isCentred =
    Math.abs(above.x - line.x) > 0.5 && Math.abs((line.x + line.end) / 2 - middle) < line.size / 4
  const most = isCentred ? 2 * Math.max(middle - above.left!, edge - middle) : width
  if (above.end - above.x + room > NEARLY * most) return true
  return !isCentred && (above.end + room > edge - line.size || isUnspaced(above.text, line.text))
}

const FROM_RIGHT = /[\p{Script=Hebrew}\p{Script=Arabic}]/u
/** Of the text's size: a dash has no room in what is left. */
const DASH = 1.5
const LABEL = 3

/**
 * A line that goes on with the dash of a sentence, and begins no item: the one above it was full, or ends what
 * somebody said.
 */
const hasDash = (
  { bullet }: Block,
  above: PrintedLine,
  { text, x, end, size }: PrintedLine,
  width: number,
): boolean => {
  const isWithin = /^[–-] \p{Ll}/u.test(text)
  if (isWithin && /[”“"»]$/.test(above.text)) return true
  if ((isWithin || bullet) && /[.:;]$/.test(above.text)) return false
  // The first line of an item begins with its number.
  const label = hasLabel(above.text) ? LABEL * size : 0
  if (FROM_RIGHT.test(text)) {
    const free = width - above.end + above.x
    // LibreOffice sets the last line of a justified paragraph at the other edge.
    const isBelow =
      Math.abs(x - label / 2 - above.x) < size / 2 + label || Math.abs(end - above.end) < size / 2
    return isBelow && free < DASH * size + label
  }
  // The first one of a paragraph may stand further in.
  const isFurtherOut =
    x < above.x && above.x - x < LABEL * size && /[\p{L},”“»"]$/u.test(above.text)
  // A quote has an edge of its own.
  const isQuote = isWithin && !bullet && isIndented(above) && /[\p{L}\p{N},]$/u.test(above.text)
  return (
    (isQuote ? end : above.edge!) - above.end < DASH * size &&
    (bullet
      ? x > bullet.x + size / 2
      : isFurtherOut || Math.abs(x - label / 2 - above.x) < size / 2 + label / 2)
  )
}

const beginsWithDash = (block: Block | undefined): boolean =>
  /^[–-] /.test(block?.bullet?.text ?? '')

/** Text set as tightly as the item above it: it stands further out, or has a number. */
const leaves = ({ bullet, lines }: Block, line: PrintedLine): boolean => {
  if (!bullet || hasLabel(line.text)) return bullet !== null
  // The item may go on in the next column.
  const isBelow = lines.length > 1 && Math.abs(line.x - lines.at(-1)!.x) < 1
  return !isBelow && line.x - line.left! < bullet.x - bullet.left! - line.size / 2
}

/** It stands below the last line, but no further than lines do that are set widely. */
const PAGE_NUMBER = /^\d{1,3}$/

const endsSentence = (line: PrintedLine | undefined): boolean =>
  line !== undefined && !line.isInCell && /[.!?:][”“"»)]?$/.test(line.text.slice(-2))

/** Of the widest gap within a paragraph: a raised or lowered sign moves a line of it so far. */
const RAISED_GAP = 1.25

function beginsParagraph(
  line: PrintedLine,
  previous: PrintedLine | undefined,
  widest: number,
  bodySize: number,
): boolean {
  if (!previous) return true
  const gap = previous.page === line.page ? gapBelow(previous, line) : Number.POSITIVE_INFINITY
  if (gap > widest)
    return (
      !goesOnWithWord(previous.text, line.text) &&
      !(gap < RAISED_GAP * widest && goesOnElsewhere(previous, line))
    )
  return Math.abs(previous.size - line.size) > OTHER_SIZE * bodySize
}
