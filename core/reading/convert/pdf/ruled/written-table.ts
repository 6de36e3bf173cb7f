import { ALIGNED, type Span } from './cell-texts'
import { isHeaderOf } from './open-headers'
import { columnsAmong, columnsFilled, hasFigure, isIn, LEAST_ROWS, type TextRow } from './open-rows'

/** Of a column's texts: so many stand below each other. */
const MOST = 0.75

/** Dots lead to the page's number: that is a table of contents. */
const LEADER = /\.{4}|(?:\. ){4}/

/** Whether rows that leave the same columns free are a table's: their texts stand below each other. */
export function isWrittenTable(rows: readonly TextRow[], least: number): boolean {
  const columns = columnsAmong(rows)
  const texts = rows.flatMap(({ cells }) => cells.map(({ text }) => text))
  // The header may have been left out, since its texts stand close.
  const body = hasFigure(rows[0]) ? rows : rows.filter((row) => !isHeaderOf(rows, row))
  return (
    columns.length >= least &&
    rows.filter((row) => columnsFilled(row, columns) > 1).length >= LEAST_ROWS &&
    columns.every((column) => isAligned(column, body)) &&
    !texts.some((text) => LEADER.test(text)) &&
    !isContents(rows) &&
    texts.filter((text) => /\p{L}/u.test(text)).length >= rows.length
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
function isAligned(column: Span, rows: readonly TextRow[]): boolean {
  const cells = rows.flatMap((row) => row.cells.filter(isIn(column)))
  // Figures are a column, wherever each begins.
  if (cells.every(({ text }) => !/\p{L}/u.test(text))) return cells.length > rows.length / 3
  const places = [
    cells.map(({ left }) => left),
    cells.map(({ right }) => right),
    cells.map(({ left, right }) => (left + right) / 2),
  ]
  const most = Math.ceil(MOST * cells.length)
  return (
    cells.length > rows.length / 3 &&
    places.some((each) => {
      const sorted = each.toSorted((a, b) => a - b)
      return sorted.some((place, at) => sorted[at + most - 1]! - place < 2 * ALIGNED)
    })
  )
}
