/*
 * Makes up grids for the pages of a table that have none drawn around its rows. The middle of each
 * row's first cell tells whether a drawn grid holds it; the first grid found lends its column
 * edges to the other pages, and without one they come from where the texts stand. Each such page
 * then gets one cell per row and column.
 */
import type { Span } from './cell-texts'
import { columnsAmong, rowBottom, rowSize, rowTop, type TextRow } from './open-rows'
import { gridAt, NEAR, type RuledGrid } from './ruled-grids'
import type { RuledPage } from './ruled-tables'

/** A grid for each page on which no lines show the table. */
export function gridsFor(
  rows: readonly TextRow[],
  pages: readonly RuledPage[],
): [number, RuledGrid][] {
  const ruled = new Map<number, RuledGrid>()
  for (const { page, cells } of rows) {
    const { left, right, first } = cells[0]!
    const grid = gridAt(pages[page]!.grids, [(left + right) / 2, first])
    if (grid) ruled.set(page, grid)
  }
  const [drawn] = ruled.values()
  const columns = drawn?.columns ?? edgesOf(columnsAmong(rows))
  return [...new Set(rows.map(({ page }) => page))].flatMap((page): [number, RuledGrid][] => {
    const part = rows.filter((row) => row.page === page)
    return ruled.has(page) ? [] : [[page, gridOf(part, columns)]]
  })
}

/** Where columns meet: longer texts than these may stand in the same one on other pages, and none begins further left. */
const edgesOf = (columns: readonly Span[]): number[] => [
  columns[0]![0] - 1,
  ...columns.slice(1).map(([left], at) => (left + Math.max(columns[at]![1], left - 4)) / 2),
  columns.at(-1)![1] + 1,
]

/**
 * Top and bottom may differ a little, but sideways any overlap is enough.
 */
export const isPartOf = (part: RuledGrid, whole: RuledGrid): boolean =>
  part.top < whole.top + NEAR &&
  part.bottom > whole.bottom - 3 * NEAR &&
  part.left < whole.right &&
  part.right > whole.left

/**
 * Needs at least one row, from the top down: each cell ends where the next row begins, the last
 * one half a text size below its lowest line.
 */
function gridOf(rows: readonly TextRow[], columns: readonly number[]): RuledGrid {
  const tops = rows.map((row) => rowTop(row) + rowSize(row))
  const bottom = rowBottom(rows.at(-1)!) - rowSize(rows.at(-1)!) / 2
  const cells = rows.flatMap((_, row) =>
    columns.slice(1).map((right, column) => ({
      ...{ row, column, rows: 1, columns: 1, left: columns[column]!, right },
      ...{ top: tops[row]!, bottom: tops[row + 1] ?? bottom },
    })),
  )
  const [left, right, top] = [columns[0]!, columns.at(-1)!, tops[0]!]
  return { left, right, top, bottom, columns, hasColumnsDrawn: false, cells }
}
