import type { TranscriptSegment } from '../../sessions/model/transcript'

/** A timed line while its file is being read. */
export interface DraftLine {
  start: number
  /** Null when the file gives only starts. */
  end: number | null
  speaker: string | null
  /** Pieces of text, to be joined. */
  text: string[]
}

export const withoutBlankRuns = (text: string): string => text.replace(/\s+/g, ' ').trim()

/**
 * Segments in the order of their starts. A line without an end lasts until the
 * next one that doesn't start before it; the last has no length.
 */
export function finish(drafts: readonly DraftLine[]): TranscriptSegment[] {
  const segments: TranscriptSegment[] = []
  /** Starts of later lines, the nearest last; those hidden behind a nearer, later one are gone. */
  const laterStarts: number[] = []
  for (const { start, end, speaker, text } of drafts.toReversed()) {
    while (laterStarts.length > 0 && laterStarts.at(-1)! < start) laterStarts.pop()
    const words = withoutBlankRuns(text.join(' '))
    if (words)
      segments.push({
        start,
        end: Math.max(start, end ?? laterStarts.at(-1) ?? start),
        speaker,
        text: words,
      })
    laterStarts.push(start)
  }
  return segments.reverse().sort((a, b) => a.start - b.start)
}

/** Untimed lines: each takes the place of one second. */
export const untimedDrafts = (lines: readonly { speaker: string | null; text: string }[]) =>
  lines.map(({ speaker, text }, index) => ({ start: index, end: index + 1, speaker, text }))
