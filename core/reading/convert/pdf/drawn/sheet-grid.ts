import type { Span } from '../ruled/cell-texts'
import type { GridCell, RuledGrid } from '../ruled/ruled-grids'
import { FROM_RIGHT } from './drawn-signs'
import { type SheetCell, sheetRows } from './sheet-rows'
import { areBelow, shareBelow } from './sheet-texts'

type Row = readonly SheetCell[]

const LEAST_ROWS = 3
/** In points. */
const SAME = 1
const NUMBER = /^[\d\s.,:%€$£+−-]+$/

/** A long text ends at the next cell, though the file has all of it. */
const placeOf = ({ x, end }: SheetCell, row: Row): Span => {
  const next = row.find((cell) => cell.x > x + SAME)
  return [x, Math.min(end, next?.x ?? Number.POSITIVE_INFINITY)]
}

function columnsOf(rows: readonly Row[]): Span[] {
  const texts = rows.map((row) => row.map((cell) => placeOf(cell, row)))
  const most = Math.max(...texts.map(({ length }) => length))
  const firstFull = texts.findIndex(({ length }) => length === most)
  const columns: Span[] = []
  // From below, since a title may span the columns of several others.
  for (const place of texts
    .toReversed()
    .toSorted((a, b) => b.length - a.length)
    .flat()) {
    const below = columns.filter((column) => areBelow(column, place))
    const row = texts.findIndex((each) => each.includes(place))
    const { length } = texts[row]!
    // Where a row has fewer texts, one may reach over empty cells.
    const isAcross = row < firstFull || length < most
    if (below.length > 1 ? isAcross : below.length > 0 && length === 1) continue
    const all = [...below, place]
    for (const column of below) columns.splice(columns.indexOf(column), 1)
    columns.push([Math.min(...all.map(([x]) => x)), Math.max(...all.map(([, end]) => end))])
  }
  columns.sort(([one], [other]) => one - other)
  const header = headerOf(rows, most)
  return header ? withTitles(columns, rows, rows.indexOf(header)) : columns
}

const hasNumber = (row: Row): boolean => row.some(({ text }) => NUMBER.test(text))

/**
 * The first row that has a text in each column, or the last one above the numbers; above it may stand what the sheet is
 * about, and titles that span several columns.
 */
function headerOf(rows: readonly Row[], most: number): Row | null {
  const full = rows.findIndex(({ length }) => length === most)
  const header = rows[hasNumber(rows[full]!) ? rows.findIndex(hasNumber) - 1 : full]
  if (!header) return null
  // A page in the middle of a sheet begins with answers, and some of these come again.
  const isAnswered = rows.some((row) => {
    const again = header.filter(({ text, x }) =>
      row.some((cell) => cell.text === text && Math.abs(cell.x - x) < SAME),
    )
    return again.length > 0 && again.length < header.length
  })
  return isAnswered || hasNumber(header) ? null : header
}

/** Numbers stand on the right of their column, and so do words that are read from there. */
const isOnRight = ({ text }: SheetCell): boolean => NUMBER.test(text) || FROM_RIGHT.test(text)

/**
 * The columns, each with its title: this may end before the numbers below it begin, or begin where the words have ended,
 * if it stands in the middle.
 */
function withTitles(columns: readonly Span[], rows: readonly Row[], header: number): Span[] {
  const titles = rows.slice(0, header + 1).flat()
  const answers = rows.slice(header + 1)
  const isIn = (column: Span) => (cell: SheetCell) => areBelow([cell.x, cell.end], column)
  const whole: Span[] = []
  for (const column of columns) {
    const before = whole.at(-1)
    const isOne = () => {
      const [isLeft, isRight] = [isIn(before!), isIn(column)]
      const [left, right] = [isLeft, isRight].map((is) => answers.flat().filter(is))
      const areOnRight = (below: Row) => below.filter(isOnRight).length > below.length / 2
      if (answers.some((row) => row.some(isLeft) && row.some(isRight))) return false
      return titles.some(isLeft)
        ? !rows[header]!.some(isRight) && areOnRight(right!)
        : titles.some(isRight) && right!.length === 0 && !areOnRight(left!)
    }
    if (before && isOne()) whole[whole.length - 1] = [before[0], column[1]]
    else whole.push(column)
  }
  return whole
}

/** The column that a cell stands in, or else the last that begins before it. */
function columnAt(place: Span, columns: readonly Span[]): number {
  const shares = columns.map((column) => shareBelow(column, place))
  const most = Math.max(...shares)
  return most > 0.5
    ? shares.indexOf(most)
    : Math.max(
        0,
        columns.findLastIndex(([x]) => x < place[0] + SAME),
      )
}

/** Of the text's size: how far a cell reaches around the middle of its first and its last line. */
const AROUND = 0.6

/** A row's cells; a text may reach over the empty ones behind it. */
function gridCells(cells: Row, row: number, columns: readonly Span[], edges: readonly number[]) {
  const places = cells.map((cell) => placeOf(cell, cells))
  let reached = Number.NEGATIVE_INFINITY
  return columns.map((_, column): GridCell => {
    const isHere = (_: unknown, at: number) => columnAt(places[at]!, columns) === column
    const [here, texts] = [places.filter(isHere), cells.filter(isHere)]
    const next = places.find((place) => columnAt(place, columns) > column)
    const left = Math.max(reached, Math.min(edges[column]!, ...here.map(([x]) => x - SAME)))
    const end = Math.max(edges[column + 1]!, ...here.map(([, end]) => end + SAME))
    const right = Math.max(left, Math.min(end, (next?.[0] ?? end + SAME) - SAME))
    reached = right
    const [first] = cells
    const top = Math.max(
      ...(texts.length > 0 ? texts : [first!]).map(({ top, size }) => top + (0.25 + AROUND) * size),
    )
    const bottom = Math.min(
      ...texts.map(({ bottom, size }) => bottom + (0.25 - AROUND) * size),
      top,
    )
    return { ...{ row, column, rows: 1, columns: 1 }, ...{ left, right, top, bottom } }
  })
}

/** Where a text was wider than its cell, its last line may reach into the row below: each takes half of the room. */
function withoutOverlap(cells: readonly GridCell[]): GridCell[] {
  return cells.map((cell) => {
    const isNear = (other: GridCell) =>
      other !== cell &&
      other.column === cell.column &&
      other.top > cell.bottom &&
      other.bottom < cell.top
    const above = cells.find((other) => isNear(other) && other.row < cell.row)
    const below = cells.find((other) => isNear(other) && other.row > cell.row)
    return {
      ...cell,
      top: above ? (above.bottom + cell.top) / 2 : cell.top,
      bottom: below ? (below.top + cell.bottom) / 2 : cell.bottom,
    }
  })
}

/** Whether a row below all others has one text, which fits in its column: a remark would be longer. */
const isInColumn = ([cell, other]: Row, columns: readonly Span[]): boolean =>
  !other && columns.some(([x, end]) => cell!.x > x - SAME && cell!.end < end + SAME)

/**
 * LibreOffice tells nothing of a printed sheet's cells. Gives the table that a page's texts show; titles, and remarks
 * below the last row, are no part of it.
 */
export function sheetGrids(drawn: readonly object[]): RuledGrid[] {
  const all = sheetRows(drawn)
  const isRow = (row: Row) => row.length > 1
  const [first, last] = [all.findIndex(isRow), all.findLastIndex(isRow) + 1]
  if (first < 0 || last - first < LEAST_ROWS) return []
  const columns = columnsOf(all.slice(first, last))
  const remark = all.findIndex((row, at) => at >= last && !isInColumn(row, columns))
  const rows = all.slice(first, remark < 0 ? all.length : remark)
  const edges = [
    ...columns.map(([x]) => x - SAME),
    Math.max(...rows.flat().map(({ end }) => end)) + SAME,
  ]
  const cells = withoutOverlap(rows.flatMap((row, at) => gridCells(row, at, columns, edges)))
  return [
    {
      left: Math.min(...cells.map(({ left }) => left)),
      right: Math.max(...cells.map(({ right }) => right)),
      bottom: Math.min(...cells.map(({ bottom }) => bottom)),
      top: Math.max(...cells.map(({ top }) => top)),
      ...{ columns: edges, hasColumnsDrawn: false, cells },
    },
  ]
}
