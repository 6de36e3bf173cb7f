import { cellOnOneLine, markdownTable } from '../../../tables/markdown-table'
import { TableGrid } from '../../../tables/table-grid'
import type { PrintedLine } from '../printed-lines'
import type { ToldPart, ToldRow } from './told-parts'

interface WrittenBlock {
  text: string
  told: ToldPart | null | undefined
}

/**
 * The blocks of a text, with one for each table in the place of its cells' first. A frame around a text is a table of
 * one cell: its blocks stay.
 */
export function withToldTables<Block extends WrittenBlock>(blocks: readonly Block[]): Block[] {
  const tables = new Map<string, Map<ToldRow, Map<string, string>>>()
  for (const { text, told } of blocks) {
    if (!told?.cell) continue
    const { id, row } = told.cell
    const rows = tables.get(row.table) ?? new Map<ToldRow, Map<string, string>>()
    const cells = rows.get(row) ?? new Map<string, string>()
    const above = cells.get(id)
    cells.set(id, (above ? `${above} ` : '') + cellOnOneLine(text))
    tables.set(row.table, rows.set(row, cells))
  }
  const first = new Map<string, number>()
  const last = new Map<string, number>()
  for (const [at, { told }] of blocks.entries())
    if (told?.cell) {
      const { table } = told.cell.row
      last.set(table, at)
      if (!first.has(table)) first.set(table, at)
    }
  /** The header of the table that goes on behind a page's end. */
  let header = ''
  let end = 0
  return blocks.flatMap((block, at) => {
    const table = block.told?.cell?.row.table
    if (table === undefined) return at < end && wordsOf(block.text) === header ? [] : block
    const rows = tables.get(table)!
    if (isFrame([...rows.keys()])) return block
    if (first.get(table) !== at) return []
    const [cells] = rows.values()
    header = wordsOf([...cells!.values()].join(' '))
    end = last.get(table)!
    return { ...block, text: tableOf(rows) }
  })
}

/** Whatever the order in which they were drawn. */
const wordsOf = (text: string): string => text.split(/\s+/).sort().join(' ')

const isFrame = (rows: readonly ToldRow[]): boolean =>
  rows.length === 1 && rows[0]!.cells.length === 1

function tableOf(rows: ReadonlyMap<ToldRow, ReadonlyMap<string, string>>): string {
  const grid = new TableGrid()
  for (const [row, texts] of rows) {
    for (const { id, columns, rows } of row.cells) grid.add(texts.get(id) ?? '', columns, rows)
    grid.endRow()
  }
  return markdownTable(grid.rows)
}

/** The cells of a table's header are drawn again on each page, and in each of its columns. */
export function withoutRepeated(lines: readonly PrintedLine[]): readonly PrintedLine[] {
  if (!lines[0]?.told?.cell) return lines
  const parts: PrintedLine[][] = []
  for (const [at, line] of lines.entries()) {
    const above = lines[at - 1]
    if (above?.page === line.page && above.y >= line.y) parts.at(-1)!.push(line)
    else parts.push([line])
  }
  const textOf = (part: readonly PrintedLine[]) => part.map(({ text }) => text).join('\n')
  const text = textOf(parts[0]!)
  return parts.flatMap((part, at) => (at === 0 || textOf(part) !== text ? part : []))
}
