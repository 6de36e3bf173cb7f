import type { PdfItem } from '../drawn/pdf-item'
import type { ToldPart } from './told-parts'

/** What a browser draws as one block of a page. */
interface Block {
  /** With those below it in the same cell; none where the text is a heading or stands in another table. */
  parts: string[]
  /** Paragraphs have room above them, also in a cell; items of lists stand in one below other texts only. */
  kind: 'plain' | 'paragraph' | 'item'
  left: number
  right: number
  /** The base of its first line, and of its last one. */
  first: number
  last: number
  size: number
}

type ToldCell = NonNullable<ToldPart['cell']>

const LEAST_ROWS = 2
/** Two texts beside each other may be anything: a name and a date, or a menu. */
const ENOUGH_COLUMNS = 3
/** Of the text's size: a list's marks and numbers take no more. */
const MARK = 2

/** In points: cells of a column begin, end or stand in the middle below each other. */
const ALIGNED = 2
const OVERLAP = 12
/** Of the text's size. */
const NEAR = 2.6
/** Of a cell's next paragraph. */
const NEAR_PARAGRAPH = 3.2
/** What a paragraph's own room moves it down beside a plain text. */
const LOWER = 1.7
const SAME_LINE = 1 / 3

/**
 * The tables that many pages of the web make of plain blocks: rows of texts that stand beside each other, in columns.
 * They may go on on the next page, where some stand alone.
 */
export function withBlockTables(pages: readonly PdfItem[][]): readonly PdfItem[][] {
  const cells = cellsOfBlocks(pages)
  if (cells.size === 0) return pages
  return pages.map((items) =>
    items.map((item) => {
      const cell = cells.get(item.part ?? '')
      return cell ? { ...item, told: { id: item.part!, level: 0, items: [], cell } } : item
    }),
  )
}

/** The cell of each block that stands in one. */
function cellsOfBlocks(pages: readonly (readonly PdfItem[])[]): ReadonlyMap<string, ToldCell> {
  const cells = new Map<string, ToldCell>()
  const seen = new Set<string>()
  let table: BlockRows | null = null
  let above: Block | undefined
  for (const items of pages) {
    let isNewPage = true
    for (const row of rowsOf(blocksOf(items, seen))) {
      const [first] = row
      if (!table?.add(row, isNewPage)) {
        table?.addTo(cells, first)
        table = new BlockRows(row, above)
      }
      above = first
      isNewPage = false
    }
  }
  table?.addTo(cells)
  return cells
}

/** Some pages call the texts of their rows paragraphs. */
const mayBeCell = (told: PdfItem['told']): boolean => !told || (!told.cell && told.level === 0)

const kindOf = (told: PdfItem['told']): Block['kind'] =>
  !told ? 'plain' : told.items.length > 0 ? 'item' : 'paragraph'

/** Those that begin on a page. */
function blocksOf(items: readonly PdfItem[], seen: Set<string>): Block[] {
  const blocks: Block[] = []
  let part: string | undefined
  let block: Block | null = null
  for (const { text, x, y, width, size, ...item } of items) {
    if (!text.trim() || item.part === undefined) continue
    if (item.part !== part) {
      part = item.part
      const parts = mayBeCell(item.told) ? [part] : []
      block = seen.has(part)
        ? null
        : { parts, kind: kindOf(item.told), left: x, right: x + width, first: y, last: y, size }
      if (block) blocks.push(block)
      seen.add(part)
    } else if (block) {
      block.left = Math.min(block.left, x)
      block.right = Math.max(block.right, x + width)
      block.last = Math.min(block.last, y)
    }
  }
  return blocks
}

/** Whether one stands in the next cell of a row. */
function isBeside(block: Block, before: Block): boolean {
  if ([before, block].some(({ parts, kind }) => parts.length === 0 || kind === 'item')) return false
  const lower = (before.first - block.first) / block.size
  if (block.kind === 'paragraph' && lower > 0 && lower < LOWER && block.left > before.right)
    return true
  // A long word may reach into the next cell.
  const isElsewhere = block.left > before.left + OVERLAP || block.right < before.right - OVERLAP
  return isElsewhere && Math.abs(lower) < SAME_LINE
}

function rowsOf(blocks: readonly Block[]): Block[][] {
  const rows: Block[][] = []
  for (const block of blocks) {
    const row = rows.at(-1)
    if (row && isBeside(block, row.at(-1)!)) row.push(block)
    else rows.push([block])
  }
  return rows
}

/** How far a cell stands from the place below another one. */
const offsetOf = (one: Block, other: Block): number =>
  Math.min(
    Math.abs(one.left - other.left),
    Math.abs(one.right - other.right),
    Math.abs(one.left + one.right - other.left - other.right) / 2,
  )

const areFlush = (one: Block, other: Block): boolean =>
  Math.min(Math.abs(one.left - other.left), Math.abs(one.right - other.right)) < ALIGNED

const isBelow = (one: Block, other: Block): boolean => offsetOf(one, other) < ALIGNED

const areBelow = (row: readonly Block[], columns: readonly Block[]): boolean =>
  row.every((cell) => columns.some((column) => isBelow(cell, column)))

/** Rows whose cells stand below each other, in the order in which they are read. */
class BlockRows {
  private readonly rows: Block[][]
  /** The longest row. */
  private columns: readonly Block[]
  /** What stands alone below the last row: more of its cells, or rows that have nothing else. */
  private alone: Block[] = []

  constructor(
    first: Block[],
    private readonly above?: Block,
  ) {
    this.rows = [first]
    this.columns = first
  }

  /** Whether the row belongs to these. */
  add(row: Block[], isNewPage: boolean): boolean {
    const last = this.alone.at(-1) ?? this.rows.at(-1)![0]!
    const block = row[0]!
    if (this.columns.length < 2 || block.parts.length === 0) return false
    if (!isNewPage && block.first >= last.first) return false
    if (row.length === 1) {
      const mustBeBelow = isNewPage || block.kind === 'item'
      const isCell =
        this.columnOf(block) !== null &&
        (isNewPage || this.isNear(block)) &&
        !(mustBeBelow && this.isLabel(block))
      if (isCell) this.alone.push(block)
      return isCell
    }
    const isLonger = row.length > this.columns.length
    const isNext = isLonger
      ? this.rows.every((each) => areBelow(each, row))
      : areBelow(row, this.columns)
    if (!isNext) return false
    for (const block of this.alone) this.addAlone(block)
    this.alone = []
    this.rows.push(row)
    if (isLonger) this.columns = row
    return true
  }

  /** Headings are larger, and stand further below. */
  private isNear(block: Block): boolean {
    const { first, size, kind } = block
    const most = kind === 'paragraph' && !this.isLabel(block) ? NEAR_PARAGRAPH : NEAR
    const above = this.alone.slice(-1)
    const last = above.length > 0 ? above : this.rows.at(-1)!
    const lowest = Math.min(...last.map((cell) => cell.last))
    return lowest - first < most * size && Math.abs(size - last[0]!.size) < size / 10
  }

  /** The column that a block stands in, unless it reaches into others. */
  private columnOf(block: Block): Block | null {
    const [first, second] = this.columns
    const isFromRight = second!.left < first!.left
    const [start, end] = isFromRight ? [-block.right, -block.left] : [block.left, block.right]
    const startOf = ({ left, right }: Block) => (isFromRight ? -right : left)
    const next = this.columns.findIndex((column) => startOf(column) > start + ALIGNED)
    if (next === 0) return null
    const isWithin = next < 0 || end < startOf(this.columns[next]!) + OVERLAP
    return isWithin ? this.columns.at(next < 0 ? -1 : next - 1)! : null
  }

  /** Labels stand in the first column: what is alone there begins a row, or the text below the table. */
  private isLabel(block: Block): boolean {
    return this.columnOf(block) === this.columns[0]
  }

  private addAlone(block: Block): void {
    const column = this.columns.indexOf(this.columnOf(block)!)
    const cell = this.rows.at(-1)!.find((each) => this.placeOf(each) === column)
    if (this.isLabel(block) || !cell) this.rows.push([block])
    else {
      cell.parts.push(...block.parts)
      cell.last = block.last
    }
  }

  /** The column that a cell stands below. */
  private placeOf(cell: Block): number {
    const offsets = this.columns.map((column) => offsetOf(cell, column))
    return offsets.indexOf(Math.min(...offsets))
  }

  private isTable(): boolean {
    const { rows, columns } = this
    if (rows.length < LEAST_ROWS) return false
    if (columns.length >= ENOUGH_COLUMNS) return true
    // What is said may stand below each name and its time.
    const alone = rows.filter(({ length }) => length === 1)
    const isMark = ({ left, right, size }: Block) => right - left < MARK * size
    return 2 * alone.length < rows.length - 1 && !rows.every(([first]) => isMark(first!))
  }

  addTo(cells: Map<string, ToldCell>, below?: Block): void {
    if (!this.isTable()) return
    const around = [this.above, below].filter((text) => text !== undefined)
    // The texts around a table may begin a little further out than its own.
    const isLast = (label: Block) =>
      around.length > 0 &&
      areFlush(label, this.columns[0]!) &&
      !around.some((text) => areFlush(label, text))
    const end = this.alone.findIndex((block) => this.isLabel(block) && !isLast(block))
    for (const block of end < 0 ? this.alone : this.alone.slice(0, end)) this.addAlone(block)
    const [table] = this.columns[0]!.parts
    for (const [at, blocks] of this.rows.entries()) {
      const told = this.columns.map((_, column) => ({
        ...{ id: `${table} ${at} ${column}`, columns: 1, rows: 1 },
      }))
      const row = { table: `blocks ${table}`, cells: told }
      for (const block of blocks) {
        const { id } = told[this.placeOf(block)]!
        for (const part of block.parts) cells.set(part, { id, row })
      }
    }
  }
}
