/*
 * Gives each output table the type size, column widths and rows its slide has room for, and puts
 * the rows that are cut on slides after the last section. A slide's head, body and density settle
 * how wide and high the table may get, and `fitTable` turns that into a fit. The sections are
 * fitted in order while one shared appendix grows, so a cut table can name the slide on which its
 * rest begins.
 */
import { appendixHead, outputCells, rowsCaption } from '../model/part-texts'
import type { OutputPart, ReportPart, ReportTable } from '../model/report-model'
import { BODY_W, CHAPTER_INSET, EVIDENCE_W } from '../model/slide-geometry'
import {
  opensChapter,
  slideDensity,
  slideEvidence,
  slideHead,
  slideSplit,
} from '../model/slide-layout'
import { asIfCut, fitTable, tableRoom } from './fit-table'

type TableOutput = OutputPart & { table: ReportTable }

const hasTable = (part: ReportPart): part is TableOutput =>
  part.kind === 'output' && part.table !== undefined

/** Tables keep the rows that fit their slide; the others go on at the end of the deck. */
export function fitDeckTables(sections: readonly ReportPart[][]): ReportPart[][] {
  const appendix: ReportPart[][] = []
  const fitted = sections.map((parts) => {
    const { head, body } = slideHead(parts)
    const isEvidence = !slideSplit(body) && slideEvidence(body) !== null
    const type = slideDensity(parts)
    const width = isEvidence ? EVIDENCE_W : BODY_W - (opensChapter(parts) ? CHAPTER_INSET : 0)
    return parts.map((part) => {
      if (!hasTable(part)) return part
      const others = isEvidence ? [] : body.filter((other) => other !== part)
      const { columns } = part.table
      const { rows } = outputCells(part.table)
      const fitIn = (output: OutputPart) =>
        fitTable(columns, rows, width, tableRoom({ head, output, others, width, type }))
      const whole = fitIn(part)
      if (whole.rows === rows.length) return withFit(part, whole)
      // A cut table has a longer caption, which takes room from its rows, so the count of the
      // first try can't be used and the table is fitted again.
      const fits = fitIn(asIfCut(part, part.table))
      const cut = { ...fits, rows: withoutLoneRow(fits.rows, rows.length) }
      // The cover is slide 1.
      const appendixSlide = sections.length + appendix.length + 2
      // `withFit` adds the rows cut here to `more`; `unread` keeps the count from before, of rows
      // that the appendix doesn't hold either.
      const table = { ...part.table, appendixSlide, unread: part.table.more }
      appendix.push(...continued({ ...part, table }, cut.rows))
      return withFit({ ...part, table }, cut)
    })
  })
  return [...fitted, ...appendix]
}

/** How many of these rows a slide shows: the last one doesn't go on the next alone. */
const withoutLoneRow = (rows: number, all: number): number =>
  all - rows === 1 && rows > 2 ? rows - 1 : rows

/** With the rows from `start` that were fitted. */
function withFit(
  output: TableOutput,
  { pt, widths, rows }: ReturnType<typeof fitTable>,
): TableOutput {
  const { table } = output
  const more = table.more + table.rows.length - rows
  return {
    ...output,
    table: { ...table, rows: table.rows.slice(0, rows), more, fit: { pt, widths } },
  }
}

/** A slide for each lot of rows from `start` on. */
function continued(output: TableOutput, start: number): ReportPart[][] {
  const { title, table } = output
  const cells = outputCells(table).rows
  const all = table.rows.length + table.more
  const head = appendixHead(title, 9, 9)
  const outputs: OutputPart[] = []
  // Ends because `fitTable` gives at least one row and `withoutLoneRow` takes one only from more
  // than two: `first` grows each time.
  for (let first = start; first < cells.length; ) {
    const goesOn = { first: first + 1, all, title }
    const named = {
      ...output,
      title: `${title} (continued)`,
      caption: rowsCaption(goesOn, all - first),
    }
    // Measured with the caption for all rows left; the one for the rows that fit replaces it
    // below.
    const room = tableRoom({ head, output: named, others: [], width: BODY_W })
    const left = cells.slice(first)
    const { rows: most, pt, widths } = fitTable(table.columns, left, BODY_W, room)
    const rows = withoutLoneRow(most, left.length)
    const last = first + rows
    const { appendixSlide: _, ...rest } = table
    outputs.push({
      ...named,
      caption: rowsCaption(goesOn, rows),
      table: {
        ...rest,
        rows: table.rows.slice(first, last),
        more: 0,
        fit: { pt, widths },
        goesOn,
      },
    })
    first = last
  }
  return outputs.map((part, at) => [
    { kind: 'text', markdown: `## ${appendixHead(title, at + 1, outputs.length)}` },
    part,
  ])
}
