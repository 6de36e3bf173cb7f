import { foldCase } from '../../../core/base/text'
import type { Note } from '../../../core/records/model/records'
import type { TranscriptSegment } from '../../../core/sessions/model/transcript'
import type { Mark } from '../notes/cut-at-marks'

type Lines = readonly Pick<TranscriptSegment, 'start' | 'end' | 'text'>[]

/** Where a quote stands in one line's text. */
interface QuoteRange {
  line: number
  start: number
  end: number
}

/** Where a Note stands in one line. */
export interface LineMark extends Mark {
  /** The Note's words end here, so its tags follow. */
  last: boolean
}

interface Span {
  start: number
  end: number
}

/** The lines that a range covers, or on which a moment lies. */
function linesIn(lines: Lines, { start, end }: Span): number[] {
  const isPoint = end <= start
  const hit: number[] = []
  for (let index = 0; index < lines.length; index++) {
    const line = lines[index]!
    if (isPoint ? line.start > start : line.start >= end) break
    if (isPoint ? line.end >= start : line.end > start) hit.push(index)
  }
  return hit
}

/** The quote in the lines around its anchor; those lines whole when it isn't there any more. */
export function quoteRanges(lines: Lines, anchor: Span, quote: string): QuoteRange[] {
  const hit = linesIn(lines, anchor)
  const query = foldCase(quote.trim())
  const at = foldCase(hit.map((line) => lines[line]!.text).join(' ')).indexOf(query)
  let from = 0
  return hit.flatMap((line) => {
    const { length } = lines[line]!.text
    const offset = from
    from += length + 1
    if (query === '' || at < 0) return [{ line, start: 0, end: length }]
    const start = Math.max(at, offset) - offset
    const end = Math.min(at + query.length, offset + length) - offset
    return end > start ? [{ line, start, end }] : []
  })
}

/** The marks of each line that has any, by the line's index. */
export function lineMarks(lines: Lines, notes: readonly Note[]): Record<number, LineMark[]> {
  const marks: Record<number, LineMark[]> = {}
  for (const note of notes) {
    if (note.anchor.kind !== 'transcript' || !note.quote.trim()) continue
    const ranges = quoteRanges(lines, note.anchor, note.quote)
    for (const [index, { line, start, end }] of ranges.entries()) {
      marks[line] ??= []
      marks[line].push({ note, start, end, last: index === ranges.length - 1 })
    }
  }
  return marks
}
