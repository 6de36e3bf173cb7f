import { escapeRegExp, foldCase } from '../../../core/base/text'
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
  const spoken = hit.map((line) => lines[line]!)
  const found = placeIn(spoken, anchor, quote.trim())
  let from = 0
  return hit.flatMap((line) => {
    const { length } = lines[line]!.text
    const offset = from
    from += length + 1
    if (!found) return [{ line, start: 0, end: length }]
    const start = Math.max(found.start, offset) - offset
    const end = Math.min(found.end, offset + length) - offset
    return end > start ? [{ line, start, end }] : []
  })
}

/** In seconds. */
const ROUNDED = 1e-6

/** The quote's place in the lines joined by blanks: of several, the one that is said at the Note's time. */
function placeIn(lines: Lines, anchor: Span, quote: string): Span | null {
  if (!quote) return null
  const words = foldCase(quote).split(/\s+/).map(escapeRegExp)
  const text = foldCase(lines.map((line) => line.text).join(' '))
  const timeOf = clockOf(lines)
  let found: Span | null = null
  let nearest = Number.POSITIVE_INFINITY
  // Looked for at each letter: "no no" stands twice in "no no no".
  const places = text.matchAll(new RegExp(`(?=(${words.join('\\s+')}))`, 'g'))
  for (const { 1: match = '', index } of places) {
    const place = { start: index, end: index + match.length }
    // How far it sticks out of the Note's time. A Note on whole lines has room for each.
    const away =
      Math.max(0, anchor.start - timeOf(place.start)) + Math.max(0, timeOf(place.end) - anchor.end)
    if (away > nearest - ROUNDED) continue
    nearest = away
    found = place
  }
  return found
}

/** When a line's character is said, as if all took as long. */
export const saidAt = (
  { start, end, text }: Pick<TranscriptSegment, 'start' | 'end' | 'text'>,
  offset: number,
): number => start + ((end - start) * offset) / Math.max(1, text.length)

/** When each character of the joined lines is said; asked in order, it doesn't begin anew. */
function clockOf(lines: Lines): (offset: number) => number {
  let line = 0
  let from = 0
  return (offset) => {
    while (offset < from) from -= lines[--line]!.text.length + 1
    while (offset > from + lines[line]!.text.length) from += lines[line++]!.text.length + 1
    return saidAt(lines[line]!, offset - from)
  }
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
