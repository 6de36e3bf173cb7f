import type { PageRules, Rule } from '../drawn/drawn-rules'
import type { PdfItem } from '../drawn/pdf-item'
import { withoutRepeatedHeaders } from '../told/repeated-headers'
import type { ToldRow } from '../told/told-parts'
import { withUnbrokenWords } from './broken-words'
import { withTablesAcrossPages } from './cut-tables'
import { mayHaveTable, withOpenTables } from './open-tables'
import {
  cellAt,
  type GridCell,
  gridAt,
  gridsOf,
  haveSameColumns,
  middleOf,
  NEAR,
  type RuledGrid,
} from './ruled-grids'
import {
  isRuledTable,
  type PagePart,
  type RuledCell,
  type RuledRow,
  type RuledTable,
} from './ruled-table'
import { withTextRows } from './text-rows'
import { LEAST_RULES } from './written-table'

export interface RuledPage {
  items: PdfItem[]
  /** Each with its own place, where some of its texts reach over several cells. */
  words: PdfItem[] | null
  grids: readonly RuledGrid[]
  /** The level lines that stand around no cells. */
  rules: readonly Rule[]
  view: readonly number[]
}

/** Of a table's cells: a chart's lines have fewer texts between them. */
const LEAST_WRITTEN = 0.3

/** Whether a text reaches from one cell into another one. */
const hasTextsAcross = (items: readonly PdfItem[], grids: readonly RuledGrid[]): boolean =>
  grids.length > 0 &&
  items.some((item) => {
    const cell = item.text.trim() && cellAt(grids, middleOf(item))
    return cell && (item.x < cell.left - 0.5 || item.x + item.width > cell.right + 0.5)
  })

/** Whether the file tells which texts belong together: those show its tables without lines. */
const hasParts = (items: readonly PdfItem[]): boolean =>
  items.some(({ part }) => part !== undefined)

/** The tables that a page's lines show, and its words where they are needed. */
export async function gridsIn(
  rules: PageRules | null,
  items: readonly PdfItem[],
  [left = 0, , right = 0]: readonly number[],
  readWords: () => Promise<PdfItem[]>,
): Promise<Pick<RuledPage, 'grids' | 'words' | 'rules'>> {
  if (!rules) return { grids: [], words: null, rules: [] }
  // What reaches from edge to edge is how the page looks.
  const level = rules.level.filter(({ from, to }) => from > left + NEAR || to < right - NEAR)
  const { grids: drawn, others } = gridsOf({ ...rules, level })
  const mayBeOpen =
    (drawn.length === 0 || others.length >= LEAST_RULES) && !hasParts(items) && mayHaveTable(items)
  const words = mayBeOpen || hasTextsAcross(items, drawn) ? await readWords() : null
  const grids = drawn.map((grid) => withTextRows(grid, words ?? items, drawn))
  return { grids, words, rules: others }
}

/**
 * The texts of each table in the order of its cells, with the cell that each belongs to. What a file tells of its
 * tables itself holds.
 */
export function withRuledTables(pages: readonly RuledPage[], program = ''): PdfItem[][] {
  const isTold = pages.some(({ items }) => items.some(({ told }) => told))
  if (isTold) return withoutRepeatedHeaders(pages.map(({ items }) => items))
  const all = pages.some(({ items }) => hasParts(items)) ? pages : withOpenTables(pages)
  if (all.every(({ grids }) => grids.length === 0)) return pages.map(({ items }) => items)
  const read = all.map(tablesOf)
  withTablesAcrossPages(read, pages[0]!.view, program)
  withUnbrokenWords(read.flat())
  return read.map((parts) =>
    parts.flatMap((part) =>
      isRuledTable(part)
        ? part.rows.flatMap(({ told, cells }) => cells.flatMap((cell) => itemsOf(cell, told)))
        : part,
    ),
  )
}

function itemsOf({ id, items }: RuledCell, row: ToldRow): PdfItem[] {
  const told = { id, level: 0, items: [], cell: { id, row } }
  return items.map((item, at) => {
    const next = items[at + 1]
    const isEnd = !next || item.y - next.y > item.size / 2
    const whole: PdfItem = { ...item, part: id, told, endsLine: item.endsLine || isEnd }
    // At a paragraph's end, or beside an edge, none may be drawn: that tells of no torn word.
    if (!item.endsInBlank) delete whole.endsInBlank
    return whole
  })
}

/** A page's texts with its tables in the place of their first ones. */
function tablesOf(
  { items, words, grids }: RuledPage,
  page: number,
  pages: readonly RuledPage[],
): PagePart[] {
  const texts = new Map<GridCell, PdfItem[]>()
  let cell: GridCell | null = null
  for (const item of words ?? items) {
    // Blanks go with the text before them.
    if (item.text.trim()) cell = cellAt(grids, middleOf(item))
    if (!cell) continue
    const text = texts.get(cell)
    if (text) text.push(item)
    else texts.set(cell, [item])
  }
  const tables = new Map<RuledGrid, RuledTable>()
  const near = [...(pages[page - 1]?.grids ?? []), ...grids]
  // Of a row that a page's end has cut, one cell may go on.
  const isRest = (grid: RuledGrid) =>
    grid.hasColumnsDrawn &&
    near.some((other) => other !== grid && haveSameColumns(other, grid)) &&
    grid.cells.some((each) => texts.has(each))
  for (const [at, grid] of grids.entries())
    if (isWritten(grid, texts) || isRest(grid))
      tables.set(grid, tableOf(grid, texts, `ruled ${page} ${at}`))
  const seen = new Set<RuledTable>()
  let table: RuledTable | undefined
  return items.flatMap((item) => {
    if (item.text.trim()) table = tables.get(gridAt(grids, middleOf(item))!)
    if (!table) return item
    if (seen.has(table)) return []
    seen.add(table)
    return table
  })
}

/** In lines: so much text beside another one stands in the columns of a page. */
const LONG = 8

function isWritten(grid: RuledGrid, texts: ReadonlyMap<GridCell, PdfItem[]>): boolean {
  const written = grid.cells.filter((cell) => texts.has(cell))
  if (!grid.hasColumnsDrawn) return written.length > 0
  if (written.length < Math.max(2, LEAST_WRITTEN * grid.cells.length)) return false
  const isOneRow = grid.cells.every(({ row }) => row === grid.cells[0]!.row)
  const linesIn = (cell: GridCell) => new Set(texts.get(cell)!.map(({ y }) => Math.round(y))).size
  return !isOneRow || written.filter((cell) => linesIn(cell) > LONG).length < 2
}

function tableOf(
  grid: RuledGrid,
  texts: ReadonlyMap<GridCell, PdfItem[]>,
  table: string,
): RuledTable {
  const all = grid.cells.flatMap((cell) => texts.get(cell) ?? [])
  const isFromRight = all.filter((item) => item.isFromRight).length > all.length / 2
  const written = new Set(grid.cells.filter((cell) => texts.has(cell)).map(({ row }) => row))
  /** Rows without any text aren't told of. */
  const rowsOf = ({ row, rows }: GridCell) =>
    Array.from({ length: rows }, (_, at) => row + at).filter((each) => written.has(each)).length
  const rows: RuledRow[] = []
  for (const number of new Set(grid.cells.map(({ row }) => row))) {
    const cells = grid.cells
      .filter(({ row }) => row === number)
      .map((place) => ({
        id: `${table} ${number} ${place.column}`,
        place,
        items: texts.get(place) ?? [],
      }))
    if (isFromRight) cells.reverse()
    const told = {
      table,
      cells: cells.map(({ id, place }) => ({ id, columns: place.columns, rows: rowsOf(place) })),
    }
    rows.push({ told, cells })
  }
  return { grid, rows }
}
