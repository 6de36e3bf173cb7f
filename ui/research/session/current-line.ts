import type { TranscriptSegment } from '../../../core/sessions/model/transcript'

/** A line stays the current one this long after its last word. */
const GAP_SECONDS = 2

/** The index of the line heard at a time, or null; the lines stand in order of their starts. */
export function segmentAt(segments: readonly TranscriptSegment[], time: number): number | null {
  let low = 0
  let high = segments.length
  while (low < high) {
    const middle = (low + high) >> 1
    if (segments[middle]!.start <= time) low = middle + 1
    else high = middle
  }
  const last = segments[low - 1]
  return last && time <= last.end + GAP_SECONDS ? low - 1 : null
}
