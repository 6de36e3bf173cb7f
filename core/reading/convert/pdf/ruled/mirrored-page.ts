/*
 * Flips a page that reads from the right about the vertical middle of its view, with its texts,
 * grids and rules alike, so that its rows can be read from the left. Where asFromLeft hands back
 * the very array it got, the page stays as it is.
 */
import { asFromLeft } from '../drawn/line-direction'
import type { RuledGrid } from './ruled-grids'
import type { RuledPage } from './ruled-tables'

/** A page that is read from the right, as in a mirror: the texts of its rows then follow each other from the left. */
export function withRowsFromLeft(page: RuledPage): RuledPage {
  const texts = page.words ?? page.items
  const items = asFromLeft(texts, page.view)
  if (items === texts) return page
  const [start = 0, , end = 0] = page.view
  return {
    ...{ ...page, items, words: null },
    grids: page.grids.map((grid) => mirrored(grid, page.view)),
    rules: page.rules.map((rule) => ({
      ...{ ...rule, from: start + end - rule.to, to: start + end - rule.from },
    })),
  }
}

export function mirrored(grid: RuledGrid, [start = 0, , end = 0]: readonly number[]): RuledGrid {
  const sides = ({ left, right }: Pick<RuledGrid, 'left' | 'right'>) => ({
    left: start + end - right,
    right: start + end - left,
  })
  // There is one edge more than columns. Of 4 columns, a cell at 0 that spans 2 moves to 4 - 0 - 2
  // = 2.
  const count = grid.columns.length - 1
  return {
    ...{ ...grid, ...sides(grid) },
    columns: grid.columns.map((place) => start + end - place).reverse(),
    cells: grid.cells
      .map((cell) => ({ ...cell, ...sides(cell), column: count - cell.column - cell.columns }))
      .sort((one, other) => one.row - other.row || one.column - other.column),
  }
}
