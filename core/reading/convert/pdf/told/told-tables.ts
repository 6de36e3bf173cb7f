import { cellOnOneLine, MOST_IN_CELL, markdownTable } from '../../../tables/markdown-table'
import { TableGrid } from '../../../tables/table-grid'
import type { PrintedLine } from '../printed-lines'
import { type PlacedCell, withEmptyCells } from './empty-cells'
import type { ToldPart, ToldRow } from './told-parts'

interface WrittenBlock {
  text: string
  told: ToldPart | null | undefined
  lines: readonly PrintedLine[]
}

/** The blocks of each cell, row by row. */
type Table = Map<ToldRow, Map<string, WrittenBlock[]>>

/** The blocks of a text, with one for each table in the place of its cells' first. */
export function withToldTables<Block extends WrittenBlock>(blocks: readonly Block[]): Block[] {
  const tables = new Map<string, Table>()
  /** By their first cell: each page tells of the row that it cuts. */
  const toldRows = new Map<string, ToldRow>()
  const first = new Map<string, number>()
  for (const [at, block] of blocks.entries()) {
    if (!block.told?.cell) continue
    const { id, row: toldHere } = block.told.cell
    const firstCell = toldHere.cells[0]?.id ?? id
    const row = toldRows.get(firstCell) ?? toldHere
    toldRows.set(firstCell, row)
    const rows: Table = tables.get(row.table) ?? new Map()
    const cells = rows.get(row) ?? new Map<string, WrittenBlock[]>()
    cells.set(id, [...(cells.get(id) ?? []), block])
    tables.set(row.table, rows.set(row, cells))
    if (!first.has(row.table)) first.set(row.table, at)
  }
  const layouts = new Set([...tables.values()].filter(givesPlaces))
  return blocks.flatMap((block, at) => {
    const table = block.told?.cell?.row.table
    if (table === undefined) return block
    const rows = tables.get(table)!
    if (layouts.has(rows)) return block
    if (first.get(table) !== at) return []
    return { ...block, text: tableOf(rows) }
  })
}

const isHeading = ({ told }: WrittenBlock): boolean => told!.level > 0

/** A table that only frames a text, or lays it out, has headings in its cells, or many paragraphs in one column. */
function givesPlaces(table: Table): boolean {
  const cells = [...table.values()].flatMap((row) => [...row.values()])
  const columns = Math.max(...[...table.keys()].map((row) => row.cells.length))
  if (table.size > 1 && columns > 1)
    return cells.some((blocks) => blocks.filter(isHeading).length > 1)
  const mostBlocks = Math.max(...cells.map((blocks) => blocks.length))
  return (
    cells.some((blocks) => blocks.some(isHeading)) || (columns === 1 && mostBlocks > MOST_IN_CELL)
  )
}

const cellText = (blocks: readonly WrittenBlock[]): string =>
  blocks
    .map((block) => cellOnOneLine(isHeading(block) ? block.text.replace(/^#+ /, '') : block.text))
    .join(' ')

function tableOf(table: Table): string {
  const grid = new TableGrid()
  const rows = [...table].map(([row, texts]) =>
    row.cells.map((cell) => withPlace(cell, texts.get(cell.id) ?? [])),
  )
  const width = widthOf(rows[0]!)
  for (const cells of withEmptyCells(rows.map((row) => withoutSurplus(row, width)))) {
    for (const { text, columns, rows } of cells) grid.add(text, columns, rows)
    grid.endRow()
  }
  return markdownTable(grid.rows)
}

const widthOf = (row: readonly PlacedCell[]): number =>
  row.reduce((width, { columns }) => width + columns, 0)

/** LibreOffice tells of merged cells that a page's end cuts several times, behind the others. */
function withoutSurplus(row: readonly PlacedCell[], width: number): readonly PlacedCell[] {
  const isSurplus = widthOf(row) > width && row.at(-1)!.text === ''
  return isSurplus ? withoutSurplus(row.slice(0, -1), width) : row
}

function withPlace(
  { columns, rows }: ToldRow['cells'][number],
  blocks: readonly WrittenBlock[],
): PlacedCell {
  const lines = blocks.flatMap((block) => block.lines)
  if (lines.length === 0) return { text: '', columns, rows }
  const x = lines.reduce((least, line) => Math.min(least, line.x), Number.POSITIVE_INFINITY)
  const end = lines.reduce((most, line) => Math.max(most, line.end), 0)
  return { text: cellText(blocks), columns, rows, x, end }
}

/** Browsers cut a word that is wider than a column of the page: "Opmerk" is "Opmerking" where there is more room. */
const isAgain = (text: string, other: string): boolean =>
  text === other || (/^\S{4,}$/.test(text) && /^\S+$/.test(other) && other.startsWith(text))

/** The cells of a table's header are drawn again on each page, and in each of its columns. */
export function withoutRepeated(lines: readonly PrintedLine[]): readonly PrintedLine[] {
  if (!lines[0]?.told?.cell) return lines
  const parts: PrintedLine[][] = []
  for (const [at, line] of lines.entries()) {
    const above = lines[at - 1]
    if (above?.page === line.page && above.y > line.y) parts.at(-1)!.push(line)
    else parts.push([line])
  }
  const textOf = (part: readonly PrintedLine[]) => part.map(({ text }) => text).join('\n')
  const [first, ...rest] = parts.map(textOf) as [string, ...string[]]
  const isCut = rest.some((text) => text !== first && isAgain(first, text))
  return parts.flatMap((part, at) =>
    (at === 0 ? isCut : isAgain(rest[at - 1]!, first)) ? [] : part,
  )
}
