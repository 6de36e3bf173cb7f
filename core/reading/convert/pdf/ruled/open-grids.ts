import type { Span } from './cell-texts'
import { columnsAmong, rowBottom, rowSize, rowsByPart, rowTop, type TextRow } from './open-rows'
import { gridAt, NEAR, type RuledGrid } from './ruled-grids'
import type { RuledPage } from './ruled-tables'

/** A grid for each page on which no lines show the table. */
export function gridsFor(
  rows: readonly TextRow[],
  pages: readonly RuledPage[],
): [number, RuledGrid][] {
  const ruled = new Map<number, readonly number[]>()
  for (const { page, part, moved, cells } of rows) {
    const { left, right, first } = cells[0]!
    const grid = gridAt(pages[page]!.grids, [(left + right) / 2 + moved, first])
    if (grid) ruled.set(part, movedBy(-moved, grid.columns))
  }
  const [drawn] = ruled.values()
  const columns = drawn ?? edgesOf(columnsAmong(rows))
  return rowsByPart(rows).flatMap((own): [number, RuledGrid][] => {
    const { page, part, moved } = own[0]!
    return ruled.has(part) ? [] : [[page, gridOf(own, movedBy(moved, columns))]]
  })
}

/** The same ones where nothing is moved: that tells that they are one table's. */
const movedBy = (by: number, columns: readonly number[]): readonly number[] =>
  by === 0 ? columns : columns.map((place) => place + by)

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
  return { left, right, top, bottom, columns, hasColumnsDrawn: false, cells }
}
