import type { PdfItem } from '../drawn/pdf-item'
import { mirrored, withRowsFromLeft } from './mirrored-page'
import { gridsFor, isPartOf } from './open-grids'
import { withoutText, withRowsAbove, withWholeHeader } from './open-headers'
import { LEAST_COLUMNS, rowsIn, rowTop, type TextRow } from './open-rows'
import { OpenTable } from './open-table'
import { textsApart } from './page-gaps'
import type { RuledPage } from './ruled-tables'
import { inColumns, movedBy } from './text-columns'
import { areRuled, isWrittenTable } from './written-table'

/** Whether texts stand far from each other on their lines: only then are the single words worth reading. */
export const mayHaveTable = (items: readonly PdfItem[]): boolean =>
  textsApart(items) >= LEAST_COLUMNS - 1

/**
 * The pages with the tables that have no lines, or too few to tell: their texts stand in rows, and leave columns free
 * between them. What stands alone on the next page, or in the next column, is the rest of any table whose columns it has.
 */
export function withOpenTables(drawn: readonly RuledPage[]): RuledPage[] {
  const whole = drawn.map(withRowsFromLeft)
  const pages = inColumns(whole)
  const all = pages.map((page) => ({ ...page, grids: [...page.grids] }))
  const texts = rowsIn(pages)
  const wide = tablesAmong(texts, LEAST_COLUMNS, pages)
  const taken = new Set(wide.flat().map(placeOf))
  const others = texts.filter((row) => !taken.has(placeOf(row)))
  const narrow = tablesAmong(others, 2, pages).filter(
    (rows) => hasFigures(rows) || areRuled(rows, pages),
  )
  for (const rows of [...wide, ...narrow])
    for (const [page, grid] of gridsFor(rows, pages)) {
      const others = all[page]!.grids.filter((other) => !isPartOf(other, grid))
      all[page]!.grids = [...others, grid]
    }
  return drawn.map((page, at) => {
    const columns = all.filter(({ of }) => of === at)
    const grids = columns.flatMap(({ grids, moved }) => grids.map((grid) => movedBy(grid, moved)))
    const isMirrored = whole[at] !== page
    return { ...page, grids: isMirrored ? grids.map((grid) => mirrored(grid, page.view)) : grids }
  })
}

/** The tables of at least so many columns. */
function tablesAmong(
  texts: readonly TextRow[],
  least: number,
  pages: readonly RuledPage[],
): (readonly TextRow[])[] {
  const tables: OpenTable[] = []
  for (const [at, row] of texts.entries()) {
    const begins = least < LEAST_COLUMNS && tables.at(-1)?.endsAbove(row, texts[at + 1])
    if (begins || !tables.at(-1)?.add(row)) tables.push(new OpenTable(row, least, texts[at - 1]))
  }
  return tables
    .flatMap((table) => table.parts())
    .map(withoutText)
    .map(withWholeHeader)
    .filter((rows) => isWrittenTable(rows, least, areRuled(rows, pages)))
    .map((rows) => withRowsAbove(rows, texts))
}

const placeOf = (row: TextRow): string => `${row.page} ${rowTop(row)} ${row.cells[0]!.left}`

/** Two texts beside each other may be anything: a name and a date, or an answer. Figures below a word are a column. */
const hasFigures = (rows: readonly TextRow[]): boolean =>
  rows.every(({ page, cells }, at) => {
    // Of a form.
    if (cells[0]!.text.endsWith(':')) return false
    const isWord = /\p{L}/u.test(cells.at(-1)!.text)
    // The header may come again on the next page.
    return at === 0 ? isWord : !isWord || cells.length < 2 || rows[at - 1]!.page !== page
  })
