import type { Span, WrittenCell } from './cell-texts'
import { isHeaderOf } from './open-headers'
import {
  columnsAmong,
  columnsFilled,
  hasFigure,
  isIn,
  LEAST_ROWS,
  rowBottom,
  rowSize,
  rowTop,
  type TextRow,
} from './open-rows'
import { ALIGNED } from './page-gaps'
import { NEAR } from './ruled-grids'
import type { RuledPage } from './ruled-tables'

/** Of a column's texts: so many stand below each other. */
const MOST = 0.75

/** In level lines: fewer are a heading's or a footnote's. */
export const LEAST_RULES = 3
/** Of the text's size: further from a line stands no row that it ends. */
const BESIDE_LINE = 2.2

/** Of the text's size. */
const WIDEST_BLANK = 0.5

/** Dots lead to the page's number: that is a table of contents. */
const LEADER = /\.{4}|(?:\. ){4}/

/** Whether rows that leave the same columns free are a table's: their texts stand below each other. */
export function isWrittenTable(rows: readonly TextRow[], least: number, isRuled: boolean): boolean {
  const columns = columnsAmong(rows)
  const texts = rows.flatMap(({ cells }) => cells.map(({ text }) => text))
  // The header may have been left out, since its texts stand close.
  const others = hasFigure(rows[0]) ? rows : rows.filter((row) => !isHeaderOf(rows, row))
  const body = others.length > 0 ? others : rows
  // Two rows don't show whether such a gap parts two columns.
  const isOpen = ({ gaps, size }: WrittenCell) =>
    gaps.some(([from, to]) => to - from > WIDEST_BLANK * size)
  const areClear = isRuled && !rows.some(({ cells }) => cells.some(isOpen))
  const leastRows = areClear ? 2 : LEAST_ROWS
  const areApart = rows.every(
    ({ cells }) => cells.length === 1 || cells.some(({ isApart }) => isApart),
  )
  return (
    columns.length >= least &&
    rows.filter((row) => columnsFilled(row, columns) > 1).length >= leastRows &&
    columns.every((column) => isAligned(column, body, isRuled || areApart)) &&
    !texts.some((text) => LEADER.test(text)) &&
    !isContents(rows) &&
    texts.filter((text) => /\p{L}/u.test(text)).length >= MOST * rows.length
  )
}

/** Whether lines stand above, between and below the rows of a table, and reach over all of its columns. */
export function areRuled(rows: readonly TextRow[], pages: readonly RuledPage[]): boolean {
  const left = Math.min(...rows.map(({ cells }) => cells[0]!.left))
  const right = Math.max(...rows.map(({ cells }) => cells.at(-1)!.right))
  return (
    [...new Set(rows.map(({ page }) => page))].reduce((count, page) => {
      const part = rows.filter((row) => row.page === page)
      const away = BESIDE_LINE * rowSize(part[0]!)
      const [top, bottom] = [rowTop(part[0]!), rowBottom(part.at(-1)!)]
      const places = pages[page]!.rules.filter(
        ({ from, to }) => from < left + NEAR && to > right - NEAR,
      ).flatMap(({ at }) => (at < top + away && at > bottom - away ? [at] : []))
      // Else text stands above or below the table.
      const areAround = Math.max(...places) > top - away && Math.min(...places) < bottom + away
      return count + (areAround ? places.length : 0)
    }, 0) >= LEAST_RULES
  )
}

/** "2 | Method | 5": the numbers of a text's parts, and of their pages, where no dots lead to these. */
function isContents(rows: readonly TextRow[]): boolean {
  const pages = rows.map(({ cells }) =>
    /^\d{1,3}$/.test(cells.at(-1)!.text) ? +cells.at(-1)!.text : 0,
  )
  return (
    rows.every(({ cells }) => /^\d+(?:\.\d+)*\.?$/.test(cells[0]!.text)) &&
    pages.every((page, at) => page > 0 && page >= (pages[at - 1] ?? 0))
  )
}

/** Whether a column's texts begin, end or have their middle below each other. */
function isAligned(column: Span, rows: readonly TextRow[], mayBeEmpty: boolean): boolean {
  const cells = rows.flatMap((row) => row.cells.filter(isIn(column)))
  if (!mayBeEmpty && cells.length <= rows.length / 3) return false
  // Figures are a column, wherever each begins.
  if (cells.every(({ text }) => !/\p{L}/u.test(text))) return true
  const places = [
    cells.map(({ left }) => left),
    cells.map(({ right }) => right),
    cells.map(({ left, right }) => (left + right) / 2),
  ]
  const most = Math.ceil(MOST * cells.length)
  return places.some((each) => {
    const sorted = each.toSorted((a, b) => a - b)
    return sorted.some((place, at) => sorted[at + most - 1]! - place < 2 * ALIGNED)
  })
}
