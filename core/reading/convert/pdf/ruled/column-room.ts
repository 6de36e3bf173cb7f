import type { GridCell, RuledGrid } from './ruled-grids'
import type { RuledCell } from './ruled-table'

/**
 * How much room a table's cells have for a line. Where lines part its columns, each leaves as much beside one edge as
 * beside the other; else nothing but its texts shows how wide a column is.
 */
export function roomsOf(
  { hasColumnsDrawn }: RuledGrid,
  cells: readonly RuledCell[],
): (place: GridCell) => number {
  const margins = new Map<number, readonly [left: number, right: number]>()
  for (const { place, items } of cells)
    for (const { text, x, width } of items) {
      if (!text.trim() || place.columns > 1) continue
      const [left, right] = margins.get(place.column) ?? [Infinity, Infinity]
      margins.set(place.column, [
        Math.max(0, Math.min(left, x - place.left)),
        Math.max(0, Math.min(right, place.right - x - width)),
      ])
    }
  return ({ left, right, column }) => {
    const [before, behind] = margins.get(column) ?? [0, 0]
    return right - left - (hasColumnsDrawn ? 2 * Math.min(before, behind) : before + behind)
  }
}
