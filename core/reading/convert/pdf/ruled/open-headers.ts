import { NOTE_SIZE } from '../across-pages'
import { CAPTION } from '../blocks/captions'
import type { Span, WrittenCell } from './cell-texts'
import {
  columnsAmong,
  columnsWith,
  isBelow,
  isIn,
  LEAST_ROWS,
  rowSize,
  type TextRow,
} from './open-rows'
import { ALIGNED, NARROW, WIDER } from './page-gaps'

/** In rows. */
const MOST_TEXT = 4

/** A caption above the header, and lines of the text below the table, may have a blank where columns part. */
export function withoutText(rows: readonly TextRow[]): readonly TextRow[] {
  const [first, header] = rows
  const isCaption =
    header !== undefined &&
    first!.cells.length < header.cells.length &&
    first!.cells.every(
      ({ left, size }, at) => left - (first!.cells[at - 1]?.right ?? left) < 1.5 * size,
    )
  if (isCaption) return withoutText(rows.slice(1))
  if (isTextBelow(rows)) return withoutText(rows.slice(0, -1))
  const columns = columnsAmong(rows).length
  for (let end = rows.length - 1; end >= Math.max(LEAST_ROWS, rows.length - MOST_TEXT); end--)
    if (columnsAmong(rows.slice(0, end)).length > columns) return rows.slice(0, end)
  return rows
}

/** Whether the last one is a widely set line of the text: longer than all in each column, with words below figures. */
function isTextBelow(rows: readonly TextRow[]): boolean {
  const last = rows.at(-1)!
  const body = rows.slice(1, -1)
  if (body.length < 2 || last.cells.length < 3) return false
  const columns = columnsAmong(rows)
  const widthOf = ({ left, right }: WrittenCell) => right - left
  const areWords = columns.map((column) => {
    const own = last.cells.find(isIn(column))
    const others = rows.slice(0, -1).flatMap(({ cells }) => cells.filter(isIn(column)))
    if (!own || others.some((cell) => widthOf(cell) >= widthOf(own))) return null
    const below = body.flatMap(({ cells }) => cells.filter(isIn(column)))
    return /\p{L}/u.test(own.text) && below.every(({ text }) => !/\p{L}/u.test(text))
  })
  return !areWords.includes(null) && areWords.includes(true)
}

export const textOfRow = ({ cells }: TextRow): string =>
  cells.map(({ text }) => text.trim()).join('|')

/** It comes again on the next page. */
export const isHeaderOf = ([first]: readonly TextRow[], row: TextRow): boolean =>
  textOfRow(row) === textOfRow(first!)

/** Its cells may stand so close that they look like fewer than the columns below them. */
export function withWholeHeader(rows: readonly TextRow[]): readonly TextRow[] {
  const others = rows.filter((row) => !isHeaderOf(rows, row))
  if (others.length < 2) return rows
  const columns = columnsAmong(others)
  // Two of its texts may look like one, and reach over the figures on the right of their columns.
  if (rows[0]!.cells.length >= columns.length || columns.length < columnsAmong(rows).length)
    return rows
  return rows.map((row) => {
    const cells = isHeaderOf(rows, row) ? cellsBetween(row, columns) : null
    return cells ? { ...row, cells } : row
  })
}

/** With those whose cells stand so close that only the columns tell them apart: most often the header. */
export function withRowsAbove(
  rows: readonly TextRow[],
  texts: readonly TextRow[],
): readonly TextRow[] {
  const all = [...rows]
  for (let at = texts.indexOf(rows[0]!) - 1; at >= 0; at--) {
    const row = texts[at]!
    // Between a header at a page's end and its rows stand footnotes.
    if (row.page !== all[0]!.page && rowSize(row) < NOTE_SIZE * rowSize(all[0]!)) continue
    if (CAPTION.test(row.cells[0]!.text)) break
    const columns = columnsAmong(all)
    const above = texts[at - 1]
    // Below a header that comes again, one cell may have the rest of a row, or all that it has.
    const isRest = row.cells.length === 1 && above?.isFirst && cellsBetween(above, columns)
    const cells = isBelow(row, all[0]!) && (isRest ? row.cells : cellsBetween(row, columns))
    if (!cells || columnsWith(columns, { ...row, cells }).length < columns.length) break
    all.unshift({ ...row, cells })
  }
  return all
}

/**
 * A row's cells, if it leaves more free between all columns than between the words within them, or each begins or ends
 * where its column does.
 */
export function cellsBetween({ cells }: TextRow, columns: readonly Span[]): WrittenCell[] | null {
  const widthOf = ([left, right]: Span) => right - left
  const between = cells.slice(1).map(({ left }, at): Span => [cells[at]!.right, left])
  const blanks = [...between, ...cells.flatMap(({ gaps }) => gaps)].sort(
    (one, other) => widthOf(other) - widthOf(one),
  )
  const ends = blanks.splice(0, columns.length - 1).sort(([one], [other]) => one - other)
  const areBetween = columns.slice(1).every(([next], at) => {
    const [left, right] = ends[at] ?? [0, 0]
    return Math.min(right, next) > Math.max(left, columns[at]![1])
  })
  const spans = columns.map(
    (_, at): Span => [ends[at - 1]?.[1] ?? cells[0]!.left, ends[at]?.[0] ?? cells.at(-1)!.right],
  )
  const areAligned = spans.every((span, at) =>
    span.some((place, side) => Math.abs(place - columns[at]![side]!) < ALIGNED),
  )
  // A longer text further down may reach below the next word of the header.
  if (!areBetween && !areAligned) return null
  const blank = blanks[0] ? widthOf(blanks[0]) : 0
  const widest =
    areBetween && areAligned ? 1.1 * blank : Math.max(NARROW * cells[0]!.size, WIDER * blank)
  if (!ends.every((end) => widthOf(end) > widest)) return null
  return (areBetween ? spans : columns).map(([left, right], at) => ({
    ...(cells[at] ?? cells[0]!),
    ...{ left, right },
  }))
}
