import { furthestEnd, leftOf, leftOfText } from './left-edge'
import type { PrintedLine } from './printed-lines'
import { justifiedEdge, raggedEdge, withoutRows } from './right-edge'

/** Of a text's size: the lines of a page end no further before the edge than that. */
const NEAR = 6

/** Of a line's size: so far apart begin the cells of a table, and no lines of one text. */
export const CELL = 4

/** In lines: the next column of a page begins further up, and a cell beside another one doesn't. */
export const NEXT_COLUMN = 8

/** Of a line's size: less room may part the fonts of one line. */
const BESIDE = 0.8

/** Of a line's size: so far from its frame begins the text of a cell. */
const LEAST_PADDING = 0.1
const MOST_PADDING = 0.9

/** Of a text's size. */
const SMALLER = 0.9
const HEADER_GAP = 3

interface Part {
  lines: PrintedLine[]
  x: number
  isCell: boolean
}

/** Browsers draw it behind the text, which may be a single line: in another size, and further above. */
const isHeader = ({ y, size }: PrintedLine, text: PrintedLine): boolean =>
  size < SMALLER * text.size && y > text.y + HEADER_GAP * size

/** The lines of each column, as y falls down to its end, and those of each cell that stands beside others. */
function partsOf(lines: readonly PrintedLine[]): Part[] {
  const parts: Part[] = []
  let part: Part = { lines: [], x: 0, isCell: false }
  const begin = (lines: PrintedLine[], isCell: boolean, x = lines[0]?.x ?? 0) => {
    part = { lines, x, isCell }
    parts.push(part)
  }
  let above: PrintedLine | undefined
  for (const line of lines) {
    const first = above?.cell ?? 0
    if (!above || above.page !== line.page || line.y > above.y + NEXT_COLUMN * line.size)
      begin([line], false)
    else if (
      line.y >= above.y &&
      line.x > above.end + BESIDE * line.size &&
      !(part.lines.length === 1 && isHeader(line, above))
    ) {
      // What stands above a cell may be wider, or begin a little before it, as a table's caption does.
      const first = part.lines.at(-1)?.x ?? 0
      const isAbove = ({ end, x, size }: PrintedLine) =>
        end > line.x || (x < first - LEAST_PADDING * size && x > first - MOST_PADDING * size)
      const wider = part.lines.findLastIndex(isAbove) + 1
      if (wider > 0) begin(part.lines.splice(wider), true)
      part.isCell = true
      begin([line], true)
    } else if (line.y > above.y || (part.isCell && line.x < part.x - CELL * line.size))
      begin([line], false)
    else if (first > above.x + CELL * line.size && Math.abs(line.x - first) < line.size / 2)
      begin([...part.lines.splice(-1), line], true, first)
    else part.lines.push(line)
    above = line
  }
  return withShortColumns(parts.filter(({ lines }) => lines.length > 0))
}

/** On a text's last page, columns may be as short as cells: they begin where long ones of other pages do. */
function withShortColumns(parts: Part[]): Part[] {
  const long = parts.filter(({ lines, isCell }) => !isCell && lines.length > NEXT_COLUMN)
  const places = new Set(long.map(leftOf))
  const columns = parts.flatMap((part, at) => {
    const next = parts[at + 1]
    if (!part.isCell || !next?.isCell || next.lines[0]!.page !== part.lines[0]!.page) return []
    const [left, beside] = [leftOf(part), leftOf(next)]
    return left !== beside && places.has(left) && places.has(beside) ? [part, next] : []
  })
  for (const part of columns) part.isCell = false
  return parts
}

/** A full stop or comma may stand behind the edge. */
const HANGING = /[、。，．]$/
/** An address before it may reach further, as it has no place to part. */
const BEHIND_LETTER = /[^\w/][、。，．]$/

/** Of most lines. */
export function textSize(lines: readonly PrintedLine[]): number {
  const sizes = lines.map(({ size }) => size).sort((a, b) => a - b)
  return sizes[Math.floor(sizes.length / 2)] || 1
}

/** A title may go on beyond the edge. */
export const isOfSize = (line: PrintedLine, size: number): boolean => Math.abs(line.size - size) < 1

interface Column extends Part {
  left: number
  edge: number
  /** Whether its lines show that all full ones end there. */
  isJustified: boolean
  /** With titles and the like. */
  widest: number
  size: number
}

function columnOf({ lines, x, isCell }: Part): Column {
  const size = textSize(lines)
  const text = lines.filter((line) => isOfSize(line, size))
  // What a full stop or comma ends tells only where it may stand behind the edge.
  const inner = withoutRows(text.filter((line) => !HANGING.test(line.text.slice(-1))))
  const ends = inner.filter(({ cell }) => isCell || cell === undefined)
  const written = ends.length > 0 ? ends : inner
  const justified = justifiedEdge(written)
  const edge = justified ?? raggedEdge(written)
  const hanging = text.reduce(
    (most, line) => (BEHIND_LETTER.test(line.text.slice(-2)) ? Math.max(most, line.end) : most),
    0,
  )
  return {
    lines,
    x,
    isCell,
    left: isCell ? x : leftOfText(text),
    // No more than one sign stands behind it. A table among them that its lines show tells nothing.
    edge: text.some(({ told }) => told && !told.cell)
      ? furthestEnd(text)
      : Math.max(edge, hanging - size),
    isJustified: justified !== null,
    widest: furthestEnd(lines),
    size,
  }
}

/** In letters: what is longer is text. */
const LONGEST_ROW = 20

/** Cells begin below each other; a blank may be as wide as what parts them, where a justified line has few. */
function withCellsOnly(lines: readonly PrintedLine[]): PrintedLine[] {
  if (lines.every(({ cell }) => cell === undefined)) return [...lines]
  const counts = new Map<string, number>()
  // A page's number may stand below a blank, but is smaller.
  const keyOf = ({ page, size }: PrintedLine, x: number) =>
    `${page} ${Math.round(x)} ${Math.round(size)}`
  for (const line of lines)
    for (const x of new Set([line.x, line.cell ?? line.x, line.firstCell?.next ?? line.x]))
      counts.set(keyOf(line, x), (counts.get(keyOf(line, x)) ?? 0) + 1)
  const isAlone = (line: PrintedLine, x: number) => counts.get(keyOf(line, x)) === 1
  return lines.map((line) => {
    const { cell, firstCell } = line
    if (cell === undefined || !isAlone(line, cell)) return line
    // Whoever speaks may do so only once.
    const isText = firstCell && !firstCell.text.endsWith(':') && isAlone(line, firstCell.next)
    const isRow = line.isRow && line.end - line.x < LONGEST_ROW * line.size
    return { ...line, isRow, cell: undefined, firstCell: isText ? undefined : firstCell }
  })
}

/** Browsers call each text of a page a part, which says where it begins; where each line is one, that tells nothing. */
function withParts(lines: readonly PrintedLine[]): readonly PrintedLine[] {
  const goesOn = (line: PrintedLine, at: number) =>
    line.parts?.[0] !== undefined && line.parts[0] === lines[at - 1]?.parts?.[1]
  if (!lines.some(goesOn)) return lines
  return lines.map((line, at) => {
    const isTold = line.parts?.[0] !== undefined && lines[at - 1]?.page === line.page
    return { ...line, beginsPart: isTold && !goesOn(line, at) }
  })
}

/** In lines: a header and a page's number tell nothing of the text's edge. */
const FEWEST = 3

/** The lines with the place up to which each had room: pages of few lines have the edge of others. */
export function withEdges(lines: readonly PrintedLine[]): PrintedLine[] {
  const columns = partsOf(withCellsOnly(withParts(lines))).map(columnOf)
  const edges = new Map<number, Set<number>>()
  const placeOf = ({ left }: Column) => Math.round(left / 10)
  for (const column of columns.filter(({ isCell, lines }) => !isCell && lines.length >= FEWEST))
    edges.set(placeOf(column), (edges.get(placeOf(column)) ?? new Set()).add(column.edge))
  return columns.flatMap((column, at) => {
    const { left, widest, size, isCell, isJustified } = column
    let { edge } = column
    for (const other of (!isCell && !isJustified && edges.get(placeOf(column))) || [])
      if (other > edge && other - column.edge < NEAR * size) edge = other
    return column.lines.map((line) => {
      const own = line.size < size || isOfSize(line, size) ? edge : widest
      // Thirty times as fast as `{ ...line, left, … }`, for each line of a long text.
      return Object.assign({}, line, { left, edge: own, isJustified, column: at, isInCell: isCell })
    })
  })
}
