import { heightsOfOthers, wrappedCells } from './sheet-cells'
import { isLevel, type SheetText, sheetTexts, wholeLines } from './sheet-texts'

/** One text, or the whole of one that takes several lines. */
export interface SheetCell {
  text: string
  x: number
  end: number
  /** The base of its first line, and of its last one. */
  top: number
  bottom: number
  size: number
}

type Row = SheetText[]

const countRows = (rows: readonly Row[]): number =>
  rows.filter((row) => wholeLines(row).length > 1).length
const heightOf = (row: Row): number => Math.max(...row.map(({ y }) => y))

/** Of the text's size: numbers may have another font, and stand a little lower than the words of their row. */
const NEXT_ROW = 0.9

/**
 * The texts of each row are drawn one after the other, also a cell that spans several rows, with the first of these:
 * it may stand at the height of a later one.
 */
function rowsOf(texts: readonly SheetText[]): Row[] {
  const steps = texts.slice(1).map((text, at) => {
    const before = texts[at]!
    return isLevel(before.y, text.y, text) ? Math.sign(text.x - before.x) : 0
  })
  const way = steps.reduce((sum: number, step) => sum + step, 0) < 0 ? -1 : 1
  const rows: Row[] = []
  for (const [at, text] of texts.entries()) {
    const [above, row] = [rows.at(-2), rows.at(-1)]
    const isIn = (each: SheetText, before: SheetText) =>
      row !== undefined &&
      way * (each.x - before.x) > 0 &&
      each.y > heightOf(row) - NEXT_ROW * each.size &&
      each.y < (above ? heightOf(above) : Number.POSITIVE_INFINITY)
    const next = texts[at + 1]
    const isSpanning = next && isIn(next, text) && way * (text.x - row!.at(-1)!.x) > 0
    if (row && (isIn(text, row.at(-1)!) || isSpanning)) row.push(text)
    else rows.push([text])
  }
  return rows
}

/** As far as each row stands below the one before it. */
function runsOf(rows: readonly Row[]): Row[][] {
  const runs: Row[][] = []
  for (const row of rows) {
    const above = runs.at(-1)?.at(-1)
    if (above && heightOf(above) > heightOf(row)) runs.at(-1)!.push(row)
    else runs.push([row])
  }
  return runs
}

function cellOf(lines: readonly SheetText[]): SheetCell {
  const [first, last] = [lines[0]!, lines.at(-1)!]
  return {
    text: lines.map(({ text }) => text).join(' '),
    x: Math.min(...lines.map(({ x }) => x)),
    end: Math.max(...lines.map(({ end }) => end)),
    top: first.y,
    bottom: last.y,
    size: first.size,
  }
}

/** Of the texts of several lines: where more belong to no row, the others may be in a wrong one. */
const MOST_LOST = 0.2

/**
 * The rows of a printed sheet. The header and footer of its page are drawn first, then its rows, and last, row by row
 * again, the cells whose text has several lines.
 */
export function sheetRows(drawn: readonly object[]): SheetCell[][] {
  const texts = sheetTexts(drawn)
  const runs = runsOf(rowsOf(texts))
  const main = runs.reduce((most, run) => (countRows(run) > countRows(most) ? run : most), [])
  const inRows = new Set(main.flat())
  const wrapped = wholeLines(texts.slice(texts.findLastIndex((text) => inRows.has(text)) + 1))
  const rows = main.map((row) => ({
    heights: row.map(({ y }) => y),
    cells: row.map((text) => cellOf([text])),
  }))
  const heights = rows.flatMap((row) => row.heights)
  const others = heightsOfOthers(wrapped, heights)
  const all = [...rows, ...others.map((y) => ({ heights: [y], cells: [] }))]
  const cells = wrappedCells(
    wrapped,
    all.map(({ heights, cells }) => ({ heights, cells: cells.map(({ x, end }) => [x, end]) })),
  )
  const placed = cells.filter(({ row }) => row !== null)
  // Above and below the rows, there are titles and remarks.
  const [top, end] = [Math.max(...heights), Math.min(...heights)]
  const lost = cells.filter(
    ({ row, lines }) => row === null && lines[0]!.y < top && lines[0]!.y > end,
  )
  if (lost.length > MOST_LOST * (placed.length + lost.length)) return []
  for (const { row, lines } of placed) all[row!]!.cells.push(cellOf(lines))
  return all
    .filter((row) => row.cells.length > 0)
    .toSorted((a, b) => Math.max(...b.heights) - Math.max(...a.heights))
    .map(({ cells }) => cells.toSorted((a, b) => a.x - b.x))
}
