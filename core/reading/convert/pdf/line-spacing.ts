import type { PrintedLine } from './printed-lines'

/** Of the larger text size: a wider gap between two lines begins a paragraph. */
const WIDE_GAP = 1.6
/** No text is set as widely as that. */
const WIDEST = 3.5
/** Fewer full lines may as well be paragraphs. */
const ENOUGH = 3
/** Of the text's width: a line that leaves no more free goes on in the next one. */
const FREE = 0.1

export const gapBelow = (line: PrintedLine, next: PrintedLine): number =>
  (line.y - next.y) / Math.max(line.size, next.size)

/**
 * From which gap on a paragraph begins. Theses and transcripts are set with one and a half lines' space, or
 * two, and most of Japanese is: the gaps below full lines tell, as the last line of a paragraph seldom is one.
 */
export function paragraphGap(lines: readonly PrintedLine[]): number {
  const left = lines.reduce((least, { x }) => Math.min(least, x), Number.POSITIVE_INFINITY)
  const right = lines.reduce((most, { end }) => Math.max(most, end), 0)
  const gaps: number[] = []
  for (const [at, line] of lines.entries()) {
    const next = lines[at + 1]
    if (next?.page !== line.page || line.end <= right - FREE * (right - left)) continue
    const gap = gapBelow(line, next)
    if (gap > 0 && gap <= WIDEST) gaps.push(gap)
  }
  if (gaps.length < ENOUGH) return WIDE_GAP
  gaps.sort((a, b) => a - b)
  return Math.max(WIDE_GAP, 1.2 * gaps[Math.floor(gaps.length / 2)]!)
}
