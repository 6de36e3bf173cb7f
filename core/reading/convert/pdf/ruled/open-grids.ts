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
  // On the next page, a row above the first line may have been left out.
  const partly = new Set<number>()
  for (const { page, cells } of rows) {
    const { left, right, first } = cells[0]!
    const grid = gridAt(pages[page]!.grids, [(left + right) / 2, first])
    if (grid) ruled.set(page, grid)
    else if (page !== rows[0]!.page) partly.add(page)
  }
  for (const page of partly) if (!ruled.get(page)?.hasColumnsDrawn) ruled.delete(page)
  const edges = edgesOf(columnsAmong(rows))
  const drawn = [...ruled.values()].find(({ hasColumnsDrawn }) => hasColumnsDrawn)
  const columns = drawn?.columns ?? edges
  return [...new Set(rows.map(({ page }) => page))].flatMap((page): [number, RuledGrid][] => {
    const part = rows.filter((row) => row.page === page)
    const own = ruled.get(page)
    if (!own) return [[page, gridOf(part, columns)]]
    if (own.hasColumnsDrawn || edges.length !== own.columns.length) return []
    const above = part.filter((row) => rowBottom(row) > own.top)
    return [[page, withHeader(own, above, edges)]]
  })
}

/** Lines may stand below the header alone, or shades behind the rows below it, and tell nothing of the columns. */
function withHeader(
  grid: RuledGrid,
  above: readonly TextRow[],
  columns: readonly number[],
): RuledGrid {
  const cells = grid.cells.map((cell) => ({
    ...{ ...cell, row: cell.row + above.length },
    ...{ left: columns[cell.column]!, right: columns[cell.column + cell.columns]! },
  }))
  const [left, right] = [columns[0]!, columns.at(-1)!]
  const whole = { ...grid, columns, left, right, cells }
  if (above.length === 0) return whole
  const header = gridOf(above, columns)
  return { ...whole, top: header.top, cells: [...header.cells, ...cells] }
}

/** Where columns meet: longer texts than these may stand in the same one on other pages, and none begins further left. */
const edgesOf = (columns: readonly Span[]): number[] => [
  columns[0]![0] - 1,
  ...columns.slice(1).map(([left], at) => (left + Math.max(columns[at]![1], left - 4)) / 2),
  columns.at(-1)![1] + 1,
]

export const isPartOf = (part: RuledGrid, whole: RuledGrid): boolean =>
  part.top < whole.top + NEAR &&
  part.bottom > whole.bottom - 3 * NEAR &&
  part.left < whole.right &&
  part.right > whole.left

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
  return { left, right, top, bottom, columns, hasColumnsDrawn: false, isOpen: true, cells }
}
