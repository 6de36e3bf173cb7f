import { FROM_RIGHT } from '../drawn/drawn-signs'
import type { PdfItem } from '../drawn/pdf-extractor'
import type { GridCell, RuledGrid } from './ruled-grids'

/** What a browser draws as one block of a page. */
interface Block {
  left: number
  right: number
  /** The base of its first line, and of its last one. */
  first: number
  last: number
  size: number
  isFromRight: boolean
}

/** Two texts beside each other may be anything: a name and a date, or a menu. */
const LEAST_COLUMNS = 3
const LEAST_ROWS = 2

/** In points: cells of a column begin, end or stand in the middle below each other. */
const ALIGNED = 2
const OVERLAP = 12
/** Of the text's size. */
const NEAR = 2.6

/**
 * The tables that many pages of the web make of plain blocks: rows of texts that stand beside each other, in columns.
 */
export function gridsOfBlocks(items: readonly PdfItem[]): RuledGrid[] {
  const tables: BlockRows[] = []
  for (const row of rowsOf(blocksOf(items)))
    if (!tables.at(-1)?.add(row)) tables.push(new BlockRows(row))
  return tables.flatMap((table) => table.grid() ?? [])
}

function blocksOf(items: readonly PdfItem[]): Block[] {
  const blocks: Block[] = []
  let part: string | undefined
  for (const { text, x, y, width, size, ...item } of items) {
    if (!text.trim() || item.told || item.part === undefined) continue
    const block = blocks.at(-1)
    if (item.part === part && block) {
      block.left = Math.min(block.left, x)
      block.right = Math.max(block.right, x + width)
      block.last = Math.min(block.last, y)
    } else {
      const isFromRight = FROM_RIGHT.test(text)
      blocks.push({ left: x, right: x + width, first: y, last: y, size, isFromRight })
    }
    part = item.part
  }
  return blocks
}

function rowsOf(blocks: readonly Block[]): Block[][] {
  const rows: Block[][] = []
  for (const block of blocks) {
    const before = rows.at(-1)?.at(-1)
    const isBeside =
      before &&
      Math.abs(before.first - block.first) < block.size / 3 &&
      (block.left > before.right - OVERLAP || block.right < before.left + OVERLAP)
    if (isBeside) rows.at(-1)!.push(block)
    else rows.push([block])
  }
  return rows.map((row) => row.sort((a, b) => a.left - b.left))
}

const isBelow = (one: Block, other: Block): boolean =>
  Math.abs(one.left - other.left) < ALIGNED ||
  Math.abs(one.right - other.right) < ALIGNED ||
  Math.abs(one.left + one.right - other.left - other.right) < 2 * ALIGNED

const areBelow = (row: readonly Block[], columns: readonly Block[]): boolean =>
  row.every((cell) => columns.some((column) => isBelow(cell, column)))

/** Rows whose cells stand below each other. */
class BlockRows {
  private readonly rows: Block[][]
  /** The longest row. */
  private columns: readonly Block[]
  /** What stands alone below the last row: more of its cells, or rows that have nothing else. */
  private alone: Block[] = []

  constructor(first: Block[]) {
    this.rows = [first]
    this.columns = first
  }

  /** Whether the row belongs to these. */
  add(row: Block[]): boolean {
    const last = this.rows.at(-1)!
    if (this.columns.length < 2 || row[0]!.first >= last[0]!.first) return false
    if (row.length === 1) {
      const isCell = this.columnOf(row[0]!) !== null && this.isNear(row[0]!)
      if (isCell) this.alone.push(row[0]!)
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
  private isNear({ first, size }: Block): boolean {
    const above = this.alone.slice(-1)
    const last = above.length > 0 ? above : this.rows.at(-1)!
    const lowest = Math.min(...last.map((cell) => cell.last))
    return lowest - first < NEAR * size && Math.abs(size - last[0]!.size) < size / 10
  }

  /** The column that a block stands in, if it does so with one only. */
  private columnOf({ left, right }: Block): Block | null {
    const [column, ...others] = this.columns.filter(
      (each) => each.left < right && each.right > left,
    )
    return column && others.length === 0 ? column : null
  }

  /** Labels stand in the first column: what is alone there begins a row, or the text below the table. */
  private isLabel(block: Block): boolean {
    return this.columnOf(block) === this.columns.at(block.isFromRight ? -1 : 0)
  }

  private addAlone(block: Block): void {
    const column = this.columnOf(block)!
    const cell = this.rows.at(-1)!.find((each) => isBelow(each, column))
    if (this.isLabel(block) || !cell) this.rows.push([block])
    else {
      cell.left = Math.min(cell.left, block.left)
      cell.right = Math.max(cell.right, block.right)
      cell.last = block.last
    }
  }

  grid(): RuledGrid | null {
    const { rows } = this
    if (rows.length < LEAST_ROWS || this.columns.length < LEAST_COLUMNS) return null
    const end = this.alone.findIndex((block) => this.isLabel(block))
    for (const block of end < 0 ? this.alone : this.alone.slice(0, end)) this.addAlone(block)
    const extents = this.columns.map((column) => {
      const cells = rows.flatMap((row) => row.find((cell) => isBelow(cell, column)) ?? [])
      const left = cells.reduce((least, cell) => Math.min(least, cell.left), column.left)
      return { left, right: cells.reduce((most, cell) => Math.max(most, cell.right), column.right) }
    })
    // A long word may reach into the next cell.
    const isAcross = ({ left }: { left: number }, at: number) =>
      at > 0 && left < extents[at - 1]!.right - OVERLAP
    if (extents.some(isAcross)) return null
    const columns = [
      extents[0]!.left - 1,
      ...extents
        .slice(1)
        .map(({ left }, at) => Math.min((extents[at]!.right + left) / 2, left - 1)),
      extents.at(-1)!.right + 1,
    ]
    const tops = rows.map((row) => Math.max(...row.map(({ first, size }) => first + size)))
    const bottom = Math.min(...rows.at(-1)!.map(({ last, size }) => last - size / 2))
    const cells = rows.flatMap((_, row) =>
      this.columns.map((_, column): GridCell => {
        const [left, right] = [columns[column]!, columns[column + 1]!]
        const place = { row, column, rows: 1, columns: 1 }
        return { ...place, left, right, top: tops[row]!, bottom: tops[row + 1] ?? bottom }
      }),
    )
    const [left, right] = [columns[0]!, columns.at(-1)!]
    return { left, right, top: tops[0]!, bottom, columns, hasColumnsDrawn: true, cells }
  }
}
