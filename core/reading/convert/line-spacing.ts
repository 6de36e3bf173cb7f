import type { PrintedLine } from './printed-lines'

/** Of the larger text size: a wider gap between two lines begins a paragraph. */
const WIDE_GAP = 1.6
/** No text is set as widely as that. */
const WIDEST = 3.5
/** Fewer such lines may as well be paragraphs. */
const ENOUGH = 5
/** Of the text's width: a line that leaves no more free goes on in the next one. */
const FREE = 0.1

export const gapBelow = (line: PrintedLine, next: PrintedLine): number =>
  (line.y - next.y) / Math.max(line.size, next.size)

/**
 * From which gap on a paragraph begins. Theses and transcripts are set with one and a half lines' space, or
 * two: then most lines above a wide gap are full, while the last one of a paragraph seldom is.
 */
export function paragraphGap(lines: readonly PrintedLine[]): number {
  const left = lines.reduce((least, { x }) => Math.min(least, x), Number.POSITIVE_INFINITY)
  const right = lines.reduce((most, { end }) => Math.max(most, end), 0)
  const gaps: number[] = []
  let full = 0
  for (const [at, line] of lines.entries()) {
    const next = lines[at + 1]
    if (next?.page !== line.page) continue
    const gap = gapBelow(line, next)
    if (gap <= WIDE_GAP || gap > WIDEST) continue
    gaps.push(gap)
    if (line.end > right - FREE * (right - left)) full++
  }
  if (gaps.length < ENOUGH || full < 0.6 * gaps.length) return WIDE_GAP
  gaps.sort((a, b) => a - b)
  return 1.2 * gaps[Math.floor(gaps.length / 2)]!
}
