import type { ToldRow } from '../told/told-parts'
import type { PdfItem } from './pdf-extractor'

/** Its items, as far as the line's end. */
export type SheetLine = PdfItem[]

export const drawnWordsOf = (line: SheetLine): PdfItem[] => line.filter(({ text }) => text.trim())

/** From where to where the texts of a column reach. */
type Column = [start: number, end: number]

const LEAST_ROWS = 3
/** Of the cells of the longest row: others may have a text that reaches over empty ones. */
const FULL = 0.6
/** In points. */
const SAME = 1
const NUMBER = /^[\d\s.,:%€$£+−-]+$/

/** A long text ends at the next cell, though the file has all of it. */
const placeOf = ({ x, width }: PdfItem, line: SheetLine): Column => {
  const next = drawnWordsOf(line).find((item) => item.x > x + SAME)
  return [x, Math.min(x + width, next?.x ?? Number.POSITIVE_INFINITY)]
}

/** Half of the narrower one: a cut text may reach a little into the next column. */
const areBelow = ([start, end]: Column, [from, to]: Column): boolean =>
  Math.min(end, to) - Math.max(start, from) > Math.min(end - start, to - from) / 2

function columnsOf(rows: readonly SheetLine[]): Column[] {
  const texts = rows.map((row) => drawnWordsOf(row).map((item) => placeOf(item, row)))
  const most = Math.max(...texts.map(({ length }) => length))
  const columns: Column[] = []
  for (const place of texts.toSorted((a, b) => b.length - a.length).flat()) {
    const below = columns.filter((column) => areBelow(column, place))
    const { length } = texts.find((row) => row.includes(place))!
    // A text alone in its row, like the title of a second table, reaches over empty cells.
    if (below.length > 1 ? length < FULL * most : below.length > 0 && length === 1) continue
    const all = [...below, place]
    for (const column of below) columns.splice(columns.indexOf(column), 1)
    columns.push([Math.min(...all.map(([x]) => x)), Math.max(...all.map(([, end]) => end))])
  }
  columns.sort(([one], [other]) => one - other)
  const header = headerOf(rows, most)
  return header ? withNumbers(columns, texts, texts[rows.indexOf(header)]!) : columns
}

/**
 * The first row that has a text in each column; above it may stand what the sheet is about. The first row may have none
 * above the rows' own names or numbers.
 */
function headerOf(rows: readonly SheetLine[], most: number): SheetLine | null {
  const [first, second] = rows.map(drawnWordsOf)
  const isNameless = first!.length === most - 1 && first![0]!.x > second![0]!.x + second![0]!.width
  const header = isNameless ? rows[0]! : rows.find((row) => drawnWordsOf(row).length === most)!
  const titles = drawnWordsOf(header)
  // A page in the middle of a sheet begins with answers, and some of these come again.
  const isAnswered = rows.some((row) => {
    const again = titles.filter(({ text, x }) =>
      row.some((item) => item.text === text && Math.abs(item.x - x) < SAME),
    )
    return again.length > 0 && again.length < titles.length
  })
  return isAnswered || titles.some(({ text }) => NUMBER.test(text)) ? null : header
}

/** Numbers stand on the right of their column, and its title on the left: no row has both, and the header has no other. */
function withNumbers(
  columns: readonly Column[],
  texts: readonly Column[][],
  header: readonly Column[],
): Column[] {
  const whole: Column[] = []
  for (const column of columns) {
    const before = whole.at(-1)
    const isIn = (each: Column) => (place: Column) => areBelow(place, each)
    const hasBoth = texts.some(
      (row) =>
        before &&
        row.findIndex(isIn(before)) < row.findLastIndex(isIn(column)) &&
        row.some(isIn(before)),
    )
    if (before && !hasBoth && !header.some(isIn(column)))
      whole[whole.length - 1] = [before[0], column[1]]
    else whole.push(column)
  }
  return whole
}

/**
 * A page's rows with the cell that each text stands in. Titles, and what is below the last row, are none of them. Each
 * page has a table of its own: the next one may have the same rows' other columns.
 */
export function withCells(lines: readonly SheetLine[], page: number): readonly SheetLine[] {
  const isRow = (line: SheetLine) => drawnWordsOf(line).length > 1
  const [first, last] = [lines.findIndex(isRow), lines.findLastIndex(isRow)]
  const rows = lines.slice(first, last + 1)
  if (first < 0 || rows.length < LEAST_ROWS) return lines
  const columns = columnsOf(rows)
  const written = rows.map((line, at) => withCellsOf(line, columns, `sheet ${page}`, at))
  return [...lines.slice(0, first), ...written, ...lines.slice(last + 1)]
}

function withCellsOf(
  line: SheetLine,
  columns: readonly Column[],
  table: string,
  at: number,
): SheetLine {
  const cells = columns.map((_, column) => ({
    id: `${table} ${at} ${column}`,
    columns: 1,
    rows: 1,
  }))
  const row: ToldRow = { table, cells }
  let { id } = cells[0]!
  return line.map((item) => {
    const place = placeOf(item, line)
    const below = columns.findIndex((each) => areBelow(each, place))
    const before = columns.findLastIndex(([start]) => start < place[0] + SAME)
    if (item.text.trim()) id = cells[below < 0 ? Math.max(0, before) : below]!.id
    return { ...item, part: id, told: { id, level: 0, items: [], cell: { id, row } } }
  })
}
