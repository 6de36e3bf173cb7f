import { cellTexts, type Span, type WrittenCell } from './cell-texts'
import { withJustifiedLines } from './justified-lines'
import { ALIGNED, PageGaps, textPitch } from './page-gaps'
import type { RuledPage } from './ruled-tables'

/** Texts beside each other, from the left. */
export interface TextRow {
  page: number
  cells: WrittenCell[]
  /** Whether no other text of its page stands before it, but for a header. */
  isFirst: boolean
}

/** Two texts beside each other may be anything: a name and a date, or the times of a transcript. */
export const LEAST_COLUMNS = 3
export const LEAST_ROWS = 3

/** Of the text's size: figures of another font than the letters beside them may stand so much higher. */
const OFFSET = 0.25

/** Quotes that the text's font lacks are drawn behind their line, into the places left free. */
const NO_CELL = /^[\s•“”‘’]*$/

export function rowsIn(pages: readonly RuledPage[]): TextRow[] {
  const texts = pages.map(({ items, words }) =>
    (words ?? items).filter(({ text }) => !NO_CELL.test(text)),
  )
  const gaps = texts.map((items) => new PageGaps(items))
  const setAs = Math.min(...texts.map(textPitch))
  const rows = texts.map((items, page) => {
    const others = [gaps[page - 1], gaps[page + 1]].filter((each) => each !== undefined)
    return rowsOf(cellTexts(items, gaps[page]!, others, setAs), page)
  })
  return withJustifiedLines(withoutRunning(rows))
}

/** The texts of a row are drawn after each other, but groff draws those of several lines last. They stand at the top, in the middle or at the end of their cells. */
function rowsOf(texts: readonly WrittenCell[], page: number): TextRow[] {
  const rows: TextRow[] = []
  for (const text of texts) {
    const row = rows.at(-1)?.cells
    const offset = OFFSET * text.size
    const next = row?.findIndex(({ left }) => left > text.left) ?? 0
    const place = next < 0 ? row!.length : next
    const isNext =
      row &&
      place > 0 &&
      text.left > row[place - 1]!.right &&
      text.right < (row[place]?.left ?? Number.POSITIVE_INFINITY) &&
      row.some(({ first, last }) => text.last < first + offset && text.first > last - offset)
    if (isNext) row.splice(place, 0, text)
    else rows.push({ page, cells: [text], isFirst: false })
  }
  return rows
}

/** Some programs draw the numbers of all a page's lists last. */
const areLabels = ({ cells }: TextRow): boolean =>
  cells.every(({ text }) => /^(?:\d{1,3}\.\s*)+$/.test(text))

/** Of the text's size: further from the text stands what each page has at its top. */
const NEXT_ROW = 2.2

/** A table's header may stand at the top of several pages, too, maybe above the rest of a cell. */
const isAbove = (row: TextRow, [next, other]: readonly TextRow[]): boolean =>
  next !== undefined &&
  row.cells.length > 1 &&
  [next, other].some((each) => each?.cells.length === row.cells.length) &&
  Math.abs(row.cells[0]!.left - next.cells[0]!.left) < ALIGNED &&
  rowBottom(row) - rowTop(next) < NEXT_ROW * rowSize(row)

/** Without headers and footers, which stand between a table's end on one page and its rest on the next. */
function withoutRunning(pages: readonly (readonly TextRow[])[]): TextRow[] {
  const wordsOf = ({ cells }: TextRow) =>
    cells.map(({ text }) => text.replace(/\p{Nd}+/gu, '0')).join('|')
  const placeOf = (row: TextRow) => Math.round(row.cells[0]!.first)
  const places = new Map<string, number[]>()
  for (const row of pages.flat()) {
    const words = wordsOf(row)
    if (!places.get(words)?.push(placeOf(row))) places.set(words, [placeOf(row)])
  }
  const isRunning = (row: TextRow, below: readonly TextRow[]) => {
    const all = places.get(wordsOf(row))!
    // A table's header stands somewhere else on the first of its pages.
    const isHeader = row.cells.length > 1 && new Set(all).size > 1
    const comesAgain = all.filter((place) => place === placeOf(row)).length > 1
    return (
      row.cells.length < LEAST_COLUMNS &&
      ((comesAgain && !isHeader && !isAbove(row, below)) || areLabels(row))
    )
  }
  // Only the second page of a short text may have its number at the top.
  const isNumber = ({ cells }: TextRow, at: number, { length }: readonly TextRow[]) =>
    (at === 0 || at === length - 1) && cells.length === 1 && /^\p{Nd}{1,3}$/u.test(cells[0]!.text)
  return pages.flatMap((rows) =>
    rows
      .filter((row, at) => !isRunning(row, rows.slice(at + 1, at + 3)) && !isNumber(row, at, rows))
      .map((row, at) => ({ ...row, isFirst: at === 0 })),
  )
}

export const rowBottom = ({ cells }: TextRow): number => Math.min(...cells.map(({ last }) => last))
export const rowTop = ({ cells }: TextRow): number => Math.max(...cells.map(({ first }) => first))
export const rowSize = ({ cells }: TextRow): number => cells[0]!.size

/** Null behind a page's end. */
export const gapAbove = (above: TextRow, row: TextRow): number | null =>
  above.page === row.page ? rowBottom(above) - rowTop(row) : null

/** Of the text's size: so far apart stand a table's rows at most. */
const BETWEEN_ROWS = 4

export function isBelow(above: TextRow, row: TextRow): boolean {
  const size = rowSize(row)
  const gap = gapAbove(above, row)
  const isNext = gap === null ? row.isFirst : gap > size / 2 && gap < BETWEEN_ROWS * size
  return isNext && Math.abs(rowSize(above) - size) < size / 20
}

/** Whether a figure stands beside a text. */
export const hasFigure = (row: TextRow | undefined): boolean =>
  Boolean(row?.cells.slice(1).some(({ text }) => !/\p{L}/u.test(text)))

/** Where the texts of a table's columns stand, with those of one more row: between them, all rows leave room. */
export function columnsWith(columns: readonly Span[], { cells }: TextRow): Span[] {
  const all: [number, number][] = []
  const spans = [...columns, ...cells.map(({ left, right }): Span => [left, right])]
  for (const [left, right] of spans.sort(([one], [other]) => one - other)) {
    const column = all.at(-1)
    if (column && left < column[1]) column[1] = Math.max(column[1], right)
    else all.push([left, right])
  }
  return all
}

/** A header on the left of its column and the figures on the right of it may have nothing above each other. */
export function columnsAmong(rows: readonly TextRow[]): readonly Span[] {
  const columns = rows.reduce(columnsWith, [])
  const whole: Span[] = []
  for (const column of columns) {
    const before = whole.at(-1)
    const fills = ({ cells }: TextRow, span: Span) => cells.some(isIn(span))
    const isSame =
      before &&
      fills(rows[0]!, before) !== fills(rows[0]!, column) &&
      !rows.some((row) => fills(row, before) && fills(row, column))
    if (isSame) whole.splice(-1, 1, [before[0], column[1]])
    else whole.push(column)
  }
  return whole
}

export const isIn =
  ([left, right]: Span) =>
  (cell: WrittenCell): boolean =>
    cell.left >= left && cell.right <= right

export const columnsFilled = ({ cells }: TextRow, columns: readonly Span[]): number =>
  columns.filter((column) => cells.some(isIn(column))).length
