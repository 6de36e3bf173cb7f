import type { PdfItem } from '../drawn/pdf-extractor'
import { ALIGNED, NARROW, type Span, textsApart, WIDER, type WrittenCell } from './cell-texts'
import { mirrored, withRowsFromLeft } from './mirrored-page'
import { gridsFor, isPartOf } from './open-grids'
import {
  columnsAmong,
  columnsFilled,
  columnsWith,
  gapAbove,
  isIn,
  LEAST_COLUMNS,
  rowSize,
  rowsIn,
  type TextRow,
} from './open-rows'
import type { RuledPage } from './ruled-tables'

const LEAST_ROWS = 3

/** Of the text's size: so far apart stand a table's rows at most. */
const BETWEEN_ROWS = 4
/** Of the usual gap between them. */
const FAR = 1.8
/** Of a column's texts: so many stand below each other. */
const MOST = 0.75
/** Of the text's size: footnotes are smaller. */
const NOTE_SIZE = 0.95

/** Dots lead to the page's number: that is a table of contents. */
const LEADER = /\.{4}|(?:\. ){4}/

/** Whether texts stand far from each other on their lines: only then are the single words worth reading. */
export const mayHaveTable = (items: readonly PdfItem[]): boolean =>
  textsApart(items) >= LEAST_COLUMNS - 1

/**
 * The pages with the tables that have no lines, or too few to tell: their texts stand in rows, and leave columns free
 * between them. What stands alone on the next page is the rest of any table whose columns it has.
 */
export function withOpenTables(drawn: readonly RuledPage[]): RuledPage[] {
  const pages = drawn.map(withRowsFromLeft)
  const all = pages.map((page) => ({ ...page, grids: [...page.grids] }))
  const tables: OpenTable[] = []
  const texts = rowsIn(pages)
  for (const row of texts) if (!tables.at(-1)?.add(row)) tables.push(new OpenTable(row))
  for (const rows of tables.flatMap((table) => table.parts()).map(withWholeHeader))
    if (isTable(rows))
      for (const [page, grid] of gridsFor(withRowsAbove(rows, texts), pages)) {
        const others = all[page]!.grids.filter((other) => !isPartOf(other, grid))
        all[page]!.grids = [...others, grid]
      }
  return drawn.map((page, at) => {
    const { grids } = all[at]!
    const isMirrored = pages[at] !== page
    return { ...page, grids: isMirrored ? grids.map((grid) => mirrored(grid, page.view)) : grids }
  })
}

/** Rows that leave the same columns free, as far as they were read. */
class OpenTable {
  private readonly rows: TextRow[]
  private columns: readonly Span[]
  /** How many cells the rows have that have the most. */
  private counts: number[]
  /** Below its end on a page, footnotes may stand. */
  private isEnded = false

  constructor(first: TextRow) {
    this.rows = [first]
    this.columns = columnsWith([], first)
    this.counts = [first.cells.length]
  }

  /** Whether the row belongs to these, or is a footnote below them. */
  add(row: TextRow): boolean {
    // A caption may stand above the header.
    for (const header of row.isFirst ? this.rows.slice(0, 2) : []) {
      const parts = partedHeader(header, row)
      if (parts) return parts.every((part) => this.add(part))
    }
    const above = this.rows.at(-1)!
    const columns = columnsWith(this.columns, row)
    const isSamePage = above.page === row.page
    if (
      !(isSamePage && this.isEnded) &&
      isBelow(above, row) &&
      !isJustified(row) &&
      isWithin(this.columns, row) &&
      // A caption may reach over the columns.
      (this.rows.length > 1 || above.cells.length > 1) &&
      columns.length >= Math.max(LEAST_COLUMNS, Math.min(this.columns.length, this.usualCells()))
    ) {
      this.rows.push(row)
      this.columns = columns
      this.counts = [...this.counts, row.cells.length].sort((a, b) => b - a).slice(0, 2)
      this.isEnded = false
      return true
    }
    this.isEnded =
      isSamePage &&
      this.columns.length >= LEAST_COLUMNS &&
      // Its number may stand apart.
      row.cells.length <= 2 &&
      rowSize(row) < NOTE_SIZE * rowSize(above)
    return this.isEnded
  }

  /** As many as several rows have: the last word of a justified cell may stand far from the others. */
  private usualCells(): number {
    return this.counts[1] ?? 0
  }

  /** What stands far from its rows, and fills not all columns, is no row: a heading, or a text. */
  parts(): TextRow[][] {
    const { rows } = this
    const columns = columnsAmong(rows)
    const gaps = rows.map((row, at) => (at > 0 ? gapAbove(rows[at - 1]!, row) : null))
    const known = gaps.filter((gap) => gap !== null).sort((a, b) => a - b)
    const usual = known[Math.floor(known.length / 2)] ?? 0
    const filled = new Map(rows.map((row) => [row, columnsFilled(row, columns)]))
    const parts: TextRow[][] = [[]]
    for (const [at, row] of rows.entries()) {
      const areFull = [rows[at - 1], row].every((each) => filled.get(each!) === columns.length)
      if ((gaps[at] ?? 0) > FAR * usual && !areFull) parts.push([])
      parts.at(-1)!.push(row)
    }
    // A word of the last cell may stand alone on the next page.
    const isRow = (row: TextRow) =>
      filled.get(row)! > 1 || (row.isFirst && /^\p{Ll}/u.test(row.cells[0]!.text))
    return parts.map((part) => part.slice(part.findIndex(isRow), part.findLastIndex(isRow) + 1))
  }
}

/** Below a table, the blanks of a justified line may stand where its columns part: all are as wide as each other. */
function isJustified({ cells }: TextRow): boolean {
  const between = cells.slice(1).map(({ left }, at) => left - cells[at]!.right)
  const blanks = cells.flatMap(({ gaps }) => gaps.map(([left, right]) => right - left))
  const areWords =
    between.length > 2 &&
    between.every((width) => width < cells[0]!.size) &&
    cells.every(({ text }) => /^\p{L}+[.,]?$/u.test(text))
  const widest = WIDER * Math.min(...blanks, ...(areWords ? between : []))
  return (
    cells.length > 1 && (blanks.length > 0 || areWords) && between.every((width) => width < widest)
  )
}

/** On the next page, a table may go on in another column of the text. */
const isWithin = (columns: readonly Span[], { cells }: TextRow): boolean =>
  cells[0]!.left < columns.at(-1)![1] && cells.at(-1)!.right > columns[0]![0]

/** Below a header that comes again, the rest of a row that the page's end has cut looks like more of the header. */
function partedHeader(header: TextRow, row: TextRow): TextRow[] | null {
  if (row.cells.length !== header.cells.length) return null
  const rest: WrittenCell[] = []
  for (const [at, cell] of row.cells.entries()) {
    const { text } = header.cells[at]!
    if (cell.text === text) continue
    if (cell.second === undefined || !cell.text.startsWith(`${text} `)) return null
    rest.push({ ...cell, text: cell.text.slice(text.length + 1), first: cell.second })
  }
  if (rest.length === 0) return null
  const cells = row.cells.map(({ first }, at) => ({ ...header.cells[at]!, first, last: first }))
  return [
    { ...row, cells },
    { ...row, cells: rest, isFirst: false },
  ]
}

function isBelow(above: TextRow, row: TextRow): boolean {
  const size = rowSize(row)
  const gap = gapAbove(above, row)
  const isNext = gap === null ? row.isFirst : gap > size / 2 && gap < BETWEEN_ROWS * size
  return isNext && Math.abs(rowSize(above) - size) < size / 20
}

function isTable(rows: readonly TextRow[]): boolean {
  const columns = columnsAmong(rows)
  const texts = rows.flatMap(({ cells }) => cells.map(({ text }) => text))
  return (
    columns.length >= LEAST_COLUMNS &&
    rows.filter((row) => columnsFilled(row, columns) > 1).length >= LEAST_ROWS &&
    columns.every((column) => isAligned(column, rows)) &&
    !texts.some((text) => LEADER.test(text)) &&
    !isContents(rows) &&
    texts.filter((text) => /\p{L}/u.test(text)).length >= rows.length
  )
}

/** "2 | Method | 5": the numbers of a text's parts, and of their pages, where no dots lead to these. */
function isContents(rows: readonly TextRow[]): boolean {
  const pages = rows.map(({ cells }) =>
    /^\d{1,3}$/.test(cells.at(-1)!.text) ? +cells.at(-1)!.text : 0,
  )
  return (
    rows.every(({ cells }) => /^\d+(?:\.\d+)*\.?$/.test(cells[0]!.text)) &&
    pages.every((page, at) => page > 0 && page >= (pages[at - 1] ?? 0))
  )
}

/** Whether a column's texts begin, end or have their middle below each other. */
function isAligned(column: Span, rows: readonly TextRow[]): boolean {
  const cells = rows.flatMap((row) => row.cells.filter(isIn(column)))
  const places = [
    cells.map(({ left }) => left),
    cells.map(({ right }) => right),
    cells.map(({ left, right }) => (left + right) / 2),
  ]
  const most = Math.ceil(MOST * cells.length)
  return (
    cells.length > rows.length / 3 &&
    places.some((each) => {
      const sorted = each.toSorted((a, b) => a - b)
      return sorted.some((place, at) => sorted[at + most - 1]! - place < 2 * ALIGNED)
    })
  )
}

/** Its cells may stand so close that they look like fewer than the columns below them. */
function withWholeHeader(rows: readonly TextRow[]): readonly TextRow[] {
  const textOf = ({ cells }: TextRow) => cells.map(({ text }) => text).join('|')
  // It comes again on the next page.
  const isHeader = (row: TextRow) => textOf(row) === textOf(rows[0]!)
  const others = rows.filter((row) => !isHeader(row))
  if (others.length < 2) return rows
  const columns = columnsAmong(others)
  // Two of its texts may look like one, and reach over the figures on the right of their columns.
  if (rows[0]!.cells.length >= columns.length || columns.length < columnsAmong(rows).length)
    return rows
  return rows.map((row) => {
    const cells = isHeader(row) ? cellsBetween(row, columns) : null
    return cells ? { ...row, cells } : row
  })
}

/** With those whose cells stand so close that only the columns tell them apart: most often the header. */
function withRowsAbove(rows: readonly TextRow[], texts: readonly TextRow[]): readonly TextRow[] {
  const all = [...rows]
  for (let at = texts.indexOf(rows[0]!) - 1; at >= 0; at--) {
    const row = texts[at]!
    const columns = columnsAmong(all)
    const isNext = row.page === all[0]!.page && isBelow(row, all[0]!)
    const cells = isNext ? cellsBetween(row, columns) : null
    if (!cells || columnsWith(columns, { ...row, cells }).length < columns.length) break
    all.unshift({ ...row, cells })
  }
  return all
}

/** A row's cells, if it leaves more free between all columns than between the words within them. */
function cellsBetween({ cells }: TextRow, columns: readonly Span[]): WrittenCell[] | null {
  const widthOf = ([left, right]: Span) => right - left
  const between = cells.slice(1).map(({ left }, at): Span => [cells[at]!.right, left])
  const blanks = [...between, ...cells.flatMap(({ gaps }) => gaps)].sort(
    (one, other) => widthOf(other) - widthOf(one),
  )
  const ends = blanks.splice(0, columns.length - 1).sort(([one], [other]) => one - other)
  const widest = Math.max(NARROW * cells[0]!.size, ...blanks.map((blank) => WIDER * widthOf(blank)))
  const isEnd = (gap: Span | undefined, at: number) =>
    gap !== undefined &&
    widthOf(gap) > widest &&
    Math.min(gap[1], columns[at + 1]![0]) > Math.max(gap[0], columns[at]![1])
  if (!columns.slice(1).every((_, at) => isEnd(ends[at], at))) return null
  return columns.map((_, at) => ({
    ...cells[0]!,
    left: ends[at - 1]?.[1] ?? cells[0]!.left,
    right: ends[at]?.[0] ?? cells.at(-1)!.right,
  }))
}
