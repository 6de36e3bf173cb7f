import { hasLabel } from '../../questionnaire-lines'
import { NOTE_SIZE, runningLines } from './across-pages'
import { CELL, NEXT_COLUMN, withEdges } from './column-edges'
import type { PrintedLine } from './printed-lines'
import { roomOfNext } from './words/asian-words'

/** A table, as far as it was read. */
interface Table {
  /** The lines of its first row, and whether they go on. */
  header: PrintedLine[]
  isInHeader: boolean
  /** Where its lowest line stands. */
  bottom: number
  x: number
  /** From there to the second column: no first cell is that wide. */
  width: number
  /** How wide the first cells are, and the least that had no room in one. */
  widest: number
  tooWide: number
  /** Lines of one cell stand no further apart. */
  pitch: number
  /** The last line of the last row's first cell. */
  last: PrintedLine
}

/** In points: lines of one cell begin below each other. */
const SAME = 1

const isSame = (a: number, b: number): boolean => Math.abs(a - b) < SAME

/** Whether a line goes on with the cell of the one above it; browsers tell. */
const isSameCell = (above: PrintedLine, line: PrintedLine, pitch: number): boolean =>
  line.beginsPart === undefined ? above.y - line.y < pitch : !line.beginsPart

/** How wide a cell would be in which the first word of `line` stood behind those above it. */
const widthWith = (above: PrintedLine, line: PrintedLine): number =>
  above.end - above.x + roomOfNext(above, line, 1)

/** What stands in the first cell of a row. */
const firstCellOf = (line: PrintedLine): PrintedLine =>
  line.firstCell
    ? {
        ...line,
        text: line.firstCell.text,
        end: line.firstCell.end,
        cell: undefined,
        firstCell: undefined,
        isRow: false,
      }
    : line

const otherCellsOf = (line: PrintedLine): PrintedLine => ({
  ...line,
  text: line.text.slice(line.firstCell!.text.length).trim(),
  x: line.firstCell!.next,
  firstCell: undefined,
})

/**
 * Tables that go on on the next page, or in the next column: the row that was cut there is whole, with the words of
 * its first cell before the others, and the header comes once.
 */
export function withWholeRows(lines: readonly PrintedLine[]): readonly PrintedLine[] {
  if (!lines.some(({ firstCell }) => firstCell)) return lines
  const running = runningLines(lines)
  const whole: PrintedLine[] = []
  let table: Table | null = null
  let above: PrintedLine | null = null
  let repeated: PrintedLine | null = null
  for (let at = 0; at < lines.length; at++) {
    const line = lines[at]!
    if (line.told) {
      whole.push(line)
      table = null
      continue
    }
    const isNewPart =
      above !== null && (line.page !== above.page || line.y > above.y + NEXT_COLUMN * line.size)
    if (table && isNewPart && !repeated && isRepeated(table, lines, at)) {
      repeated = line
      table.x = line.x
      at += table.header.length - 1
      continue
    }
    if (table && above && isHeadingAbove(table, above, line)) table = null
    // A footnote stands below the table at the page's end.
    if (running.has(line) || (table && line.size < NOTE_SIZE * table.last.size)) {
      whole.push(line)
      continue
    }
    const rest = table && isNewPart ? restOfCell(table, lines, at, repeated) : []
    for (const each of rest) table!.last = putBelow(whole, table!.last, each)
    if (rest.length > 0) at += rest.length - 1
    else {
      table = tableWith(table, line, isNewPart ? null : above)
      whole.push(line)
    }
    above = lines[at]!
    repeated = null
  }
  return whole.length === lines.length && whole.every((line, at) => line === lines[at])
    ? lines
    : withEdges(whole)
}

/** Whether what looks like a table's first cell is the heading above it. */
const isHeadingAbove = (table: Table, above: PrintedLine, line: PrintedLine): boolean =>
  table.header[0] === above && !above.firstCell && line.size < NOTE_SIZE * above.size

const isRepeated = ({ header }: Table, lines: readonly PrintedLine[], at: number): boolean =>
  header.every(({ text, size, x, end }, index) => {
    const line = lines[at + index]
    const moved = lines[at]!.x - header[0]!.x
    return (
      line?.text === text &&
      isSame(line.size, size) &&
      isSame(line.x, x + moved) &&
      isSame(line.end, end + moved)
    )
  })

/** The lines at the top that go on with the last row's first cell, which had no room for their first word. */
function restOfCell(
  { width, widest, tooWide, last, pitch }: Table,
  lines: readonly PrintedLine[],
  at: number,
  repeated: PrintedLine | null,
): PrintedLine[] {
  const line = lines[at]!
  let end = at + 1
  while (
    lines[end]?.page === line.page &&
    isSame(lines[end]!.x, line.x) &&
    isSameCell(lines[end - 1]!, lines[end]!, pitch)
  )
    end++
  const rest = lines.slice(at, end)
  const next = lines[end]
  const beside = lines
    .slice(end, end + NEXT_COLUMN)
    .find(({ page, x }) => page === line.page && x > line.x + CELL * line.size)
  const needed = widthWith(firstCellOf(last), line)
  const isRest =
    rest.every((each) => !each.firstCell && each.end - each.x < width) &&
    !hasLabel(line.text) &&
    // Whoever speaks has no more of a name behind the colon.
    !firstCellOf(last).text.endsWith(':') &&
    isSame(line.size, last.size) &&
    [last, repeated, next].some((other) => other && isSame(other.x, line.x)) &&
    // Else it is a row of its own.
    !(beside && beside.y > rest.at(-1)!.y - line.size / 2) &&
    needed > widest + SAME &&
    (needed > Math.min(tooWide, width) - SAME ||
      (/^\p{Ll}/u.test(line.text) && /[\p{L},-]$/u.test(firstCellOf(last).text)))
  return isRest ? rest : []
}

/** The rest of a cell below its last line, which is cut off the other cells for it. */
function putBelow(whole: PrintedLine[], last: PrintedLine, line: PrintedLine): PrintedLine {
  const cell = firstCellOf(last)
  const { page, x, y, size } = cell
  const rest = { ...line, page, x, y: y - 1.2 * size, end: x + line.end - line.x }
  const others = last.firstCell ? [otherCellsOf(last)] : []
  whole.splice(whole.lastIndexOf(last), 1, cell, rest, ...others)
  return rest
}

/** Of the text's size: lines of a cell that are further apart stand in two, and rows in two tables. */
const PITCH = 1.6
const TABLE_GAP = 2.5

/** The table that a line belongs to. */
function tableWith(open: Table | null, line: PrintedLine, above: PrintedLine | null): Table | null {
  const { firstCell, isInCell, x, y, end, size } = line
  const table = open && above && open.bottom - y > TABLE_GAP * size ? null : open
  if (!firstCell && !isInCell && !(table && above && x > table.x + CELL * size)) return null
  const width = firstCell ? firstCell.next - x : Number.POSITIVE_INFINITY
  const widest = (firstCell?.end ?? end) - x
  if (!table)
    return {
      header: [line],
      isInHeader: true,
      bottom: y,
      x,
      width,
      widest,
      tooWide: Number.POSITIVE_INFINITY,
      pitch: PITCH * size,
      last: line,
    }
  // In the next column of the page, all of it stands elsewhere.
  if (!above) table.x = x
  table.bottom = above ? Math.min(table.bottom, y) : y
  const isLaterCell = x > table.x + CELL * size
  // The first cell of the header may take several lines.
  if (!isLaterCell && (above !== table.last || above.firstCell)) table.isInHeader = false
  if (table.isInHeader) table.header.push(line)
  if (isLaterCell) {
    table.width = Math.min(table.width, x - table.x)
    return table
  }
  if (above && above === table.last && !above.firstCell && isSameCell(above, line, table.pitch)) {
    table.tooWide = Math.min(table.tooWide, widthWith(above, line))
    table.pitch = above.y - y + SAME
  }
  table.width = Math.min(table.width, width)
  table.widest = Math.max(table.widest, widest)
  table.last = line
  return table
}
