import { ALIGNED } from './cell-texts'
import type { TextRow } from './open-rows'

/** In points: a row's cells stand as far from those above them as each other. */
const SAME = 1

const wordsOf = ({ cells }: TextRow): string => cells.map(({ text }) => text.trim()).join(' ')

/** Whether each cell of a row begins or ends below one of another row, once all are moved. */
const isBelow = (above: TextRow, { cells }: TextRow, by: number): boolean =>
  cells.length > 1 &&
  cells.length === above.cells.length &&
  cells.every(({ left, right }, at) => {
    const cell = above.cells[at]!
    return Math.abs(left - by - cell.left) < SAME || Math.abs(right - by - cell.right) < SAME
  })

/**
 * The row with which a page or a column of its text begins, as it stands in the table that goes on there. The header may
 * come again: there, its cells may have looked like fewer.
 */
export function inTableOf(rows: readonly TextRow[], row: TextRow): TextRow {
  for (const own of rows) {
    const by = row.cells[0]!.left - own.cells[0]!.left
    if (Math.abs(by) < ALIGNED) continue
    if (wordsOf(own) === wordsOf(row)) {
      const { first, last } = row.cells[0]!
      return { ...row, moved: by, cells: own.cells.map((cell) => ({ ...cell, first, last })) }
    }
    if (isBelow(own, row, by)) return movedBack(row, by)
  }
  return row
}

/** A row as it would stand that much further left. */
export const movedBack = (row: TextRow, by: number): TextRow =>
  by === 0
    ? row
    : {
        ...row,
        moved: by,
        cells: row.cells.map(({ left, right, gaps, ...cell }) => ({
          ...cell,
          left: left - by,
          right: right - by,
          gaps: gaps.map(([from, to]) => [from - by, to - by] as const),
        })),
      }
