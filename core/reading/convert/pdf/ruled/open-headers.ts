import { ALIGNED, NARROW, type Span, WIDER, type WrittenCell } from './cell-texts'
import { columnsAmong, columnsWith, isBelow, LEAST_ROWS, type TextRow } from './open-rows'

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
  const columns = columnsAmong(rows).length
  for (let end = rows.length - 1; end >= Math.max(LEAST_ROWS, rows.length - MOST_TEXT); end--)
    if (columnsAmong(rows.slice(0, end)).length > columns) return rows.slice(0, end)
  return rows
}

const textOf = ({ cells }: TextRow): string => cells.map(({ text }) => text.trim()).join('|')

/** It comes again on the next page. */
export const isHeaderOf = ([first]: readonly TextRow[], row: TextRow): boolean =>
  textOf(row) === textOf(first!)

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
    const columns = columnsAmong(all)
    const cells = isBelow(row, all[0]!) ? cellsBetween(row, columns) : null
    if (!cells || columnsWith(columns, { ...row, cells }).length < columns.length) break
    all.unshift({ ...row, cells })
  }
  return all
}

/**
 * A row's cells, if it leaves more free between all columns than between the words within them, or each begins or ends
 * where its column does.
 */
function cellsBetween({ cells }: TextRow, columns: readonly Span[]): WrittenCell[] | null {
  const widthOf = ([left, right]: Span) => right - left
  const between = cells.slice(1).map(({ left }, at): Span => [cells[at]!.right, left])
  const blanks = [...between, ...cells.flatMap(({ gaps }) => gaps)]
  const ends = columns.slice(1).map(([next], at) => {
    const end = columns[at]![1]
    const sharedWith = ([left, right]: Span) => Math.min(right, next) - Math.max(left, end)
    const [widest] = blanks.toSorted((one, other) => sharedWith(other) - sharedWith(one))
    return widest && sharedWith(widest) > 0 ? widest : undefined
  })
  if (new Set(ends).size < ends.length || !ends.every((end) => end !== undefined)) return null
  const spans = columns.map(
    (_, at): Span => [ends[at - 1]?.[1] ?? cells[0]!.left, ends[at]?.[0] ?? cells.at(-1)!.right],
  )
  const areAligned = spans.every((span, at) =>
    span.some((place, side) => Math.abs(place - columns[at]![side]!) < ALIGNED),
  )
  const others = blanks.filter((blank) => !ends.includes(blank)).map(widthOf)
  const widest = areAligned
    ? 1.1 * Math.max(0, ...others)
    : Math.max(NARROW * cells[0]!.size, WIDER * Math.max(0, ...others))
  if (!ends.every((end) => widthOf(end) > widest)) return null
  return spans.map(([left, right]) => ({ ...cells[0]!, left, right }))
}
