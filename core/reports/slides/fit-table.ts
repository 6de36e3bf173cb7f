import { outputCaption, outputFootnote } from '../model/part-texts'
import type { OutputPart, ReportPart, ReportTable } from '../model/report-model'
import {
  BODY_GAP,
  BODY_PT,
  type Density,
  HEAD_GAP,
  READING_W,
  SLIDE,
  TABLE_PT,
} from '../model/slide-geometry'
import { fitColumns } from '../model/table-columns'
import { headHeight, lineHeight, rowHeight, wrappedLines } from '../model/text-estimates'
import { partWords } from '../model/word-count'

/** Outputs set a slide a little smaller, unseen, where this much more stands on it. */
const SHRINKS = 1.03

/** The largest type in which all rows fit, or the smallest with as many as do. */
export function fitTable(
  columns: readonly string[],
  rows: readonly (readonly string[])[],
  width: number,
  height: number,
): { pt: number; widths: readonly number[]; rows: number } {
  const { pt: largest, shares: widths } = fitColumns(columns, rows, width, TABLE_PT)
  const fitting = (pt: number): number => {
    let used = rowHeight(columns, pt, widths, width)
    const over = rows.findIndex((row) => {
      used += rowHeight(row, pt, widths, width)
      return used > height * SHRINKS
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
  type = 'normal',
}: {
  head: string | null
  output: OutputPart
  others: readonly ReportPart[]
  width: number
  type?: Density
}): number {
  const pt = BODY_PT[type]
  const lines = (text: string, size: number, after: number, room = width) =>
    text ? wrappedLines(text, size, room) * lineHeight(size) + after : 0
  const taken = [
    head === null ? 0 : headHeight(head) + HEAD_GAP,
    lines(output.title, pt, 0.08),
    lines(outputCaption(output), 0.75 * pt, 0.04),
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
