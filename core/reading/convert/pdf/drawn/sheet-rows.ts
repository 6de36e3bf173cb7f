import type { RuledPage } from '../ruled/ruled-tables'
import { isAsian } from '../words/asian-words'
import { isComplex } from './drawn-signs'
import type { PdfItem } from './pdf-extractor'
import { drawnWordsOf, type SheetLine, withCells } from './sheet-table'

/** Of the text's size: what stands on one line differs by less, and the lines of one cell by no more. */
const SAME_LINE = 0.3
const NEXT_LINE = 1.5
/** In points. */
const ALIGNED = 2

const startOf = (line: SheetLine): PdfItem => drawnWordsOf(line)[0]!

function linesOf(items: readonly PdfItem[]): SheetLine[] {
  const lines: SheetLine[] = [[]]
  for (const item of items) {
    lines.at(-1)!.push(item)
    if (item.endsLine) lines.push([])
  }
  return lines.filter((line) => drawnWordsOf(line).length > 0)
}

const isRow = (line: SheetLine): boolean => drawnWordsOf(line).length > 1
const countRows = (lines: readonly SheetLine[]): number => lines.filter(isRow).length
const areOnOneLine = (row: SheetLine, line: SheetLine): boolean =>
  Math.abs(startOf(row).y - startOf(line).y) < SAME_LINE * startOf(line).size

/** The lines of each cell, with the row that one of them stands in: the last, or the first where `isFromTop`. */
function cellsOf(wrapped: readonly SheetLine[], rows: readonly SheetLine[], isFromTop: boolean) {
  const cells: { row: SheetLine; lines: SheetLine[] }[] = []
  let open: SheetLine[] = []
  for (const line of isFromTop ? wrapped.toReversed() : wrapped) {
    const { x, y, size } = startOf(line)
    const last = open.at(-1) && startOf(open.at(-1)!)
    const isNext = last && Math.abs(last.x - x) < ALIGNED && Math.abs(last.y - y) < NEXT_LINE * size
    open = isNext ? [...open, line] : [line]
    const row = rows.find((each) => areOnOneLine(each, line))
    if (!row) continue
    cells.push({ row, lines: isFromTop ? open.toReversed() : open })
    open = []
  }
  return cells
}

/** Of cells that span several rows: each is drawn with the first of these, at the height of a later one. */
function spanningCells(lines: readonly SheetLine[]): readonly SheetLine[] {
  const [first, last] = [lines.findIndex(isRow), lines.findLastIndex(isRow)]
  const cells = lines.slice(first, last).filter((line, at) => {
    const next = lines[first + at + 1]!
    return !isRow(line) && isRow(next) && startOf(line).y < startOf(next).y
  })
  const rows = lines.filter(isRow)
  return cells.every((cell) => rows.some((row) => areOnOneLine(row, cell))) ? cells : []
}

/** As far as each line stands below the one before it. */
function runsOf(lines: readonly SheetLine[]): SheetLine[][] {
  const runs: SheetLine[][] = []
  for (const line of lines) {
    const above = runs.at(-1)?.at(-1)
    if (above && startOf(above).y > startOf(line).y) runs.at(-1)!.push(line)
    else runs.push([line])
  }
  return runs
}

/** Chinese and the like have one only where it was drawn. */
function textWithBlank(line: SheetLine): string {
  const text = line
    .map((item) => item.text)
    .join('')
    .trim()
  return line.at(-1)!.endsInBlank || !isAsian(text.slice(-1)) ? `${text} ` : text
}

/** Of the lines behind the rows: where fewer are known to belong to one, cells would have half of their texts. */
const MOST = 0.8

/**
 * The header and footer of a page come first, then its rows, and last, from top to bottom again, the cells whose text
 * has several lines: each of these goes to its row, as one line.
 */
function withWrappedCells(lines: readonly SheetLine[]) {
  const spanning = spanningCells(lines)
  const runs = runsOf(lines.filter((line) => !spanning.includes(line)))
  const main = runs.reduce((most, run) => (countRows(run) > countRows(most) ? run : most), [])
  const at = runs.indexOf(main)
  const [around, wrapped] = [
    runs.slice(0, Math.max(0, at)).flat(),
    [...spanning, ...runs.slice(at + 1).flat()],
  ]
  const countOf = (cells: ReturnType<typeof cellsOf>) => cells.flatMap((cell) => cell.lines).length
  const fromBottom = cellsOf(wrapped, main, false)
  const fromTop = cellsOf(wrapped, main, true)
  const cells = countOf(fromTop) > countOf(fromBottom) ? fromTop : fromBottom
  if (countOf(cells) < MOST * wrapped.length) return { around, rows: main, rest: wrapped }
  for (const { row, lines } of cells) {
    const texts = lines.flatMap(drawnWordsOf)
    const x = Math.min(...texts.map((item) => item.x))
    const end = Math.max(...texts.map((item) => item.x + item.width))
    const text = lines.map(textWithBlank).join('').trimEnd()
    const next = row.findIndex((item) => item.text.trim() && item.x > x)
    const cell = { ...startOf(row), text: `${text} `, x, width: end - x, endsLine: false }
    row.splice(next < 0 ? row.length - 1 : next, 0, cell)
  }
  const placed = new Set(cells.flatMap((cell) => cell.lines))
  return { around, rows: main, rest: wrapped.filter((line) => !placed.has(line)) }
}

/**
 * LibreOffice tells nothing of a printed sheet's cells. Gives its texts in their rows and columns, unless lines around
 * them show these.
 */
export function withSheets(pages: readonly RuledPage[], program: string): readonly RuledPage[] {
  if (!/"Calc"/.test(program)) return pages
  return pages.map((page, at) => {
    // Lines that are read from the right come in another order.
    if (page.grids.length > 0 || page.items.some(({ text }) => isComplex(text))) return page
    const { around, rows, rest } = withWrappedCells(linesOf(page.items))
    return { ...page, items: [...around, ...withCells(rows, at), ...rest].flat() }
  })
}
