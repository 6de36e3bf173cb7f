import type { PdfItem } from '../drawn/pdf-item'
import {
  type GridCell,
  haveSameColumns,
  isBeside,
  liesIn,
  middleOf,
  type RuledGrid,
} from './ruled-grids'

/** What one cell has on one line. */
interface CellLine {
  text: string
  width: number
  /** Of its first word, with the blank before it. */
  firstWord: number
}

interface TextLine {
  y: number
  size: number
  /** By column; null where a cell has nothing there. */
  cells: (CellLine | null)[]
}

const OTHER_SCRIPT = /(?!\p{Script=Latin}|\p{Script=Greek}|\p{Script=Cyrillic})\p{L}/u
/** Lines of these end anywhere. */
const UNSPACED = /^\s*[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}ー]/u

/** With a header and two more, each row may have its line. */
const RULED_ROWS = 2

/**
 * The grid with a row for each that its texts show: many tables have lines only below the header and around them all.
 * `grids` are the page's: the next column may hold the rest of a table.
 */
export function withTextRows(
  grid: RuledGrid,
  items: readonly PdfItem[],
  grids: readonly RuledGrid[],
): RuledGrid {
  const texts = items.filter((item) => item.text.trim() && liesIn(grid, middleOf(item)))
  const numbers = [...new Set(grid.cells.map(({ row }) => row))]
  const lines = numbers.map((row) => linesIn(grid, row, texts))
  const widths = grid.columns.map((_, column) =>
    Math.max(0, ...lines.flat().map(({ cells }) => cells[column]?.width ?? 0)),
  )
  const starts = lines.map((band) => rowStarts(band, widths))
  // Each cell has a title of its own.
  if (starts.length === 2 && starts[0]!.length === starts[1]!.length) return grid
  // A header may take several lines.
  if (starts.length > 1) starts[0] = [0]
  if (starts.every((rows) => rows.length === 1)) return grid
  if (countRows(grid, grids) > RULED_ROWS && !areFull(lines.slice(1))) return grid
  let added = 0
  const cells = numbers.flatMap((row, at): GridCell[] => {
    const band = grid.cells.filter((cell) => cell.row === row)
    const first = row + added
    const rows = starts[at]!
    if (rows.length < 2 || band.some((cell) => cell.rows > 1))
      return band.map((cell) => ({ ...cell, row: first }))
    added += rows.length - 1
    const edges = rows.slice(1).map((start) => {
      const [above, line] = [lines[at]![start - 1]!, lines[at]![start]!]
      return (above.y + line.y) / 2 + line.size / 4
    })
    return rows.flatMap((_, index) =>
      band.map((cell) => ({
        ...cell,
        row: first + index,
        top: edges[index - 1] ?? cell.top,
        bottom: edges[index] ?? cell.bottom,
      })),
    )
  })
  return { ...grid, cells }
}

/** How many rows lines part in a table, with those in the next column: below it stands another one. */
const countRows = (grid: RuledGrid, grids: readonly RuledGrid[]): number =>
  grids
    .filter((other) => other === grid || (isBeside(grid, other) && haveSameColumns(grid, other)))
    .reduce((count, { cells }) => count + new Set(cells.map(({ row }) => row)).size, 0)

/** Of the lines below another one: so many have a text in nearly each column where they are rows. */
const FULL = 0.85

/** Whether the lines of a band are rows, since wrapped texts don't all end together. */
function areFull(bands: readonly (readonly TextLine[])[]): boolean {
  const later = bands.flatMap((band) => band.slice(1))
  const full = later.filter(({ cells }) => cells.filter(Boolean).length >= FULL * cells.length)
  return later.length > bands.length && full.length >= FULL * later.length
}

function linesIn(grid: RuledGrid, row: number, texts: readonly PdfItem[]): TextLine[] {
  const cells = grid.cells.filter((cell) => cell.row === row)
  const lines: { y: number; size: number; items: [PdfItem, number][] }[] = []
  const top = cells.reduce((most, cell) => Math.max(most, cell.top), Number.NEGATIVE_INFINITY)
  const bottom = cells.reduce((least, cell) => Math.min(least, cell.bottom), top)
  for (const item of texts) {
    if (item.y > top || item.y + item.size < bottom) continue
    const cell = cells.find((each) => liesIn(each, middleOf(item)))
    if (!cell) continue
    const line = lines.find(({ y }) => Math.abs(y - item.y) < item.size / 3)
    if (line) line.items.push([item, cell.column])
    else lines.push({ y: item.y, size: item.size, items: [[item, cell.column]] })
  }
  return lines
    .sort((a, b) => b.y - a.y)
    .map(({ y, size, items }) => {
      const columns = new Map<number, PdfItem[]>()
      for (const [item, column] of items)
        columns.set(column, [...(columns.get(column) ?? []), item])
      return {
        ...{ y, size },
        cells: grid.columns.slice(1).map((_, column) => lineOf(columns.get(column))),
      }
    })
}

function lineOf(items: readonly PdfItem[] | undefined): CellLine | null {
  if (!items) return null
  const [first] = items
  const x = Math.min(...items.map((item) => item.x))
  const end = Math.max(...items.map((item) => item.x + item.width))
  const blank = UNSPACED.test(first!.text) ? 0 : first!.size / 4
  const [word = ''] = UNSPACED.exec(first!.text) ?? /^\s*\S+/.exec(first!.text) ?? []
  return {
    text: items.map(({ text }) => text).join(' '),
    width: end - x,
    firstWord: (first!.width * word.length) / first!.text.length + blank,
  }
}

/** Of the text's size: rows stand further apart than the lines of one. */
export const ROW_APART = 0.12
/** No line of a cell stands as far from the one above it; those of other scripts have more room. */
const FURTHEST = 1.6
const FURTHEST_OF_OTHERS = 2.4

const furthestIn = ({ cells }: TextLine): number =>
  cells.some((cell) => cell && OTHER_SCRIPT.test(cell.text)) ? FURTHEST_OF_OTHERS : FURTHEST

/** The lines with which a row begins. */
function rowStarts(lines: readonly TextLine[], widths: readonly number[]): number[] {
  const gaps = lines.slice(1).map(({ y }, at) => lines[at]!.y - y)
  const pitches = pitchesOf(lines)
  const pitch = Math.min(...pitches)
  // Latin names in the next column may be set more tightly.
  const pitchAt = ({ cells }: TextLine) =>
    cells.some((cell) => cell && OTHER_SCRIPT.test(cell.text))
      ? Math.min(...pitches.filter((_, column) => cells[column]))
      : pitch
  const isWide = (at: number) => gaps[at - 1]! > pitchAt(lines[at]!) + ROW_APART * lines[at]!.size
  const all = lines.map((_, at) => at)
  // Texts that stand in the middle of their cells.
  if (gaps.some((gap, at) => gap < 0.8 * lines[at]!.size))
    return all.filter((at) => at === 0 || isWide(at))
  const begins: boolean[] = []
  for (const at of all)
    begins.push(at === 0 || beginsRow(lines, at, widths) || beginsAgain(lines, at, begins))
  const narrow = all.filter((at) => at > 0 && !isWide(at))
  const areTold =
    narrow.length < gaps.length && narrow.filter((at) => begins[at]).length <= narrow.length / 3
  const starts = all.filter((at) => {
    if (at === 0) return true
    const { size } = lines[at]!
    const isFar = gaps[at - 1]! > furthestIn(lines[at]!) * size
    const isStart = isWide(at) || (!areTold && begins[at]) || isFar
    return isStart && mayBegin(lines[at]!)
  })
  // Else they are the paragraphs of one cell.
  const whole = starts.filter((at) => lines[at]!.cells.filter(Boolean).length > 1)
  return whole.length > starts.length / 2 ? starts : [0]
}

/** A line with nothing but a later column's text goes on with the row above it. */
const mayBegin = ({ cells }: TextLine): boolean =>
  Boolean(cells[0]) || cells.filter(Boolean).length > 1

/** Whether a column has a text that had ended further up in the row: only another one goes on in the line above. */
function beginsAgain(lines: readonly TextLine[], at: number, begins: readonly boolean[]): boolean {
  const start = begins.findLastIndex((isStart, each) => isStart && mayBegin(lines[each]!))
  const row = lines.slice(Math.max(0, start), at)
  const above = row.pop()!
  return lines[at]!.cells.some(
    (cell, column) => cell && !above.cells[column] && row.some(({ cells }) => cells[column]),
  )
}

/** How far the lines of one cell stand apart, in each column. */
function pitchesOf(lines: readonly TextLine[]): number[] {
  const above: number[] = []
  const least = (lines[0]?.cells ?? []).map(() => Number.POSITIVE_INFINITY)
  for (const { y, cells } of lines)
    for (const [column, cell] of cells.entries()) {
      if (!cell) continue
      least[column] = Math.min(least[column]!, (above[column] ?? Number.POSITIVE_INFINITY) - y)
      above[column] = y
    }
  return least
}

/** Also "E1.0" and the like. */
const NUMBER = /^(?=.*\d)(?:[-−–+]?[\d.,%\s]+|\S{1,8})$/

/** In points: so much more is as wide. */
const SAME = 0.5

/** Whether a line can't go on with the row above it: a cell had room for its first word, or had ended. */
function beginsRow(lines: readonly TextLine[], at: number, widths: readonly number[]): boolean {
  const [above, line] = [lines[at - 1]!, lines[at]!]
  let [hasEnded, goesOn, beside, unspaced] = [false, false, 0, 0]
  for (const [column, cell] of line.cells.entries()) {
    const before = above.cells[column]
    if (cell && before) beside++
    if (cell && before && UNSPACED.test(cell.text)) unspaced++
    if (!cell) hasEnded ||= Boolean(before)
    else if (!before) continue
    else if (before.width + cell.firstWord < widths[column]! + SAME) return true
    else if (NUMBER.test(cell.text) && NUMBER.test(before.text)) return true
    else goesOn ||= /^\s*\p{Ll}/u.test(cell.text) && !/[.!?]\s*$/.test(before.text)
  }
  // Where a line ends anywhere, all texts that go on were as long.
  if (unspaced > beside / 2 && line.cells.some((cell, column) => !cell && lines[0]!.cells[column]))
    return false
  // Few texts of a row are as long.
  return !goesOn && (!hasEnded || (beside > 2 && beside > line.cells.length / 2))
}
