import { outputCaption, outputFootnote } from '../model/part-texts'
import { partWords } from '../model/part-words'
import type { OutputPart, ReportPart, ReportTable } from '../model/report-model'
import { BODY_GAP, BODY_PT, HEAD_GAP, READING_W, SLIDE, TABLE_PT } from '../model/slide-geometry'
import {
  headHeight,
  lineHeight,
  linesFor,
  rowHeight,
  textLength,
  textWidth,
} from '../model/text-estimates'

/** In characters: no column starves beside a long one. */
const [NARROWEST, WIDEST] = [4, 28]
/** Beside a cell's text. */
const CELL_ROOM = 2

/** Of the table's width; together 1. */
function columnShares(columns: readonly string[], rows: readonly (readonly string[])[]): number[] {
  const weights = columns.map((name, column) => {
    const texts = [...name.split(/\s+/), ...rows.map((row) => row[column] ?? '')]
    const longest = texts.reduce((most, text) => Math.max(most, textLength(text)), 0)
    return Math.min(WIDEST, Math.max(NARROWEST, longest)) + CELL_ROOM
  })
  const total = weights.reduce((sum, weight) => sum + weight, 0) || 1
  return weights.map((weight) => weight / total)
}

/** Longer words are cut in every type. */
const LONG_WORD = 20
/** A header's bold letters, to others. */
const BOLD_WIDTH = 1.15
/** Left and right of a cell's text, in inches. */
const CELL_MARGINS = 0.16

/** What each column needs for its longest word to stay whole, in inches. */
const wordWidths = (rows: readonly (readonly string[])[], columns: number, pt: number): number[] =>
  Array.from({ length: columns }, (_, column) => {
    const words = rows.flatMap((row) => (row[column] ?? '').split(/\s+/)).map(textLength)
    const longest = words.reduce(
      (most, length) => (length > LONG_WORD ? most : Math.max(most, length)),
      NARROWEST,
    )
    return textWidth(longest * BOLD_WIDTH, pt) + CELL_MARGINS
  })

/** Whether no column is so narrow that a word of it would be cut in two. */
const keepsWords =
  (rows: readonly (readonly string[])[], shares: readonly number[], width: number) =>
  (pt: number): boolean =>
    wordWidths(rows, shares.length, pt).every((least, column) => least <= width * shares[column]!)

/** Cuts the columns' names before anything below them: half a number reads as another one. */
function narrowShares(
  columns: readonly string[],
  rows: readonly (readonly string[])[],
  width: number,
  pt: number,
): number[] {
  const sum = (widths: readonly number[]) => widths.reduce((total, each) => total + each, 0)
  const least = wordWidths(rows, columns.length, pt)
  const wanted = wordWidths([columns, ...rows], columns.length, pt)
  const missing = sum(wanted) - sum(least)
  const given = missing > 0 ? Math.min(1, Math.max(0, width - sum(least)) / missing) : 0
  const widths = least.map((each, column) => each + (wanted[column]! - each) * given)
  return widths.map((each) => each / sum(widths))
}

/** Columns by what stands in them, and the largest of the sizes that cuts no word in two. */
export function fitColumns(
  columns: readonly string[],
  rows: readonly (readonly string[])[],
  width: number,
  sizes: readonly number[],
): { pt: number; shares: number[] } {
  const shares = columnShares(columns, rows)
  const pt = sizes.find(keepsWords([columns, ...rows], shares, width))
  if (pt !== undefined) return { pt, shares }
  const smallest = sizes.at(-1)!
  return { pt: smallest, shares: narrowShares(columns, rows, width, smallest) }
}

/** Equal columns, unless others keep words whole in larger type. */
export function readableColumns(
  [head = [], ...rows]: readonly (readonly string[])[],
  width: number,
  sizes: readonly number[],
): { pt: number; shares: readonly number[] } {
  const count = Math.max(1, head.length, ...rows.map((row) => row.length))
  const names = Array.from({ length: count }, (_, column) => head[column] ?? '')
  const equal = names.map(() => 1 / count)
  const pt = sizes.find(keepsWords([names, ...rows], equal, width))
  const fitted = fitColumns(names, rows, width, sizes)
  return pt !== undefined && pt >= fitted.pt ? { pt, shares: equal } : fitted
}

/** The largest type in which all rows fit, or the smallest with as many as do. */
export function fitTable(
  columns: readonly string[],
  rows: readonly (readonly string[])[],
  width: number,
  height: number,
): { pt: number; widths: number[]; rows: number } {
  const { pt: largest, shares: widths } = fitColumns(columns, rows, width, TABLE_PT)
  const fitting = (pt: number): number => {
    let used = rowHeight(columns, pt, widths, width)
    const over = rows.findIndex((row) => {
      used += rowHeight(row, pt, widths, width)
      return used > height
    })
    return over < 0 ? rows.length : over
  }
  const pt = TABLE_PT.find((size) => size <= largest && fitting(size) === rows.length)
  if (pt !== undefined) return { pt, widths, rows: rows.length }
  const smallest = TABLE_PT.at(-1)!
  return { pt: smallest, widths, rows: Math.max(1, fitting(smallest)) }
}

/** What a slide leaves for a table below its heading and beside its other parts. */
export function tableRoom({
  head,
  output,
  others,
  width,
}: {
  head: string | null
  output: OutputPart
  others: readonly ReportPart[]
  width: number
}): number {
  const pt = BODY_PT.normal
  const lines = (text: string, size: number, after: number, room = width) =>
    text ? linesFor(text, size, room) * lineHeight(size) + after : 0
  const taken = [
    head === null ? 0 : headHeight(head) + HEAD_GAP,
    lines(output.title, pt, 0.08),
    lines(outputCaption(output), 13.5, 0.04),
    lines(outputFootnote(output), 11, 0.08),
    ...others.map((part) =>
      part.kind === 'text' || part.kind === 'action'
        ? lines(partWords(part), pt, BODY_GAP.normal, Math.min(width, READING_W))
        : 2,
    ),
  ]
  return Math.max(1, SLIDE.bottom - SLIDE.top - taken.reduce((sum, height) => sum + height, 0))
}

/** As long as the caption gets once rows are cut: how many is known only after fitting. */
export const asIfCut = (output: OutputPart, table: ReportTable): OutputPart => ({
  ...output,
  table: { ...table, rows: table.rows.slice(0, 99), more: 99, appendixSlide: 99 },
})
