import { appendixHead, rowsCaption } from '../../model/part-texts'
import type { OutputPart, ReportPart } from '../../model/report-model'

/**
 * A deck goes on with a long table from slide to slide; on pages it is one table under
 * one heading. The sections that it took keep their place, empty, as links count on it.
 */
export function withWholeTables(sections: readonly ReportPart[][]): ReportPart[][] {
  const whole: ReportPart[][] = []
  let open: OutputPart | null = null
  for (const parts of sections) {
    const table = goingOn(parts)
    if (open?.table?.goesOn && table?.table && table.id === open.id) {
      open.table.rows = [...open.table.rows, ...table.table.rows]
      open.caption = rowsCaption(open.table.goesOn, open.table.rows.length)
      whole.push([])
      continue
    }
    open = table && { ...table, table: { ...table.table! } }
    const title = open?.table?.goesOn?.title ?? ''
    whole.push(open ? [{ kind: 'text', markdown: `## ${appendixHead(title)}` }, open] : parts)
  }
  return whole
}

/** The part of a table that an appendix slide shows. */
function goingOn(parts: readonly ReportPart[]): OutputPart | null {
  const last = parts.at(-1)
  return last?.kind === 'output' && last.table?.goesOn ? last : null
}
