import type { TranscriptSegment } from '../../sessions/model/transcript'

/** A timed line while its file is being read. */
export interface DraftLine {
  /** Null when the file doesn't tell: the line stays in its place. */
  start: number | null
  /** Null when the file gives only starts. */
  end: number | null
  speaker: string | null
  /** Pieces of text, to be joined. */
  text: string[]
}

export const withoutBlankRuns = (text: string): string => text.replace(/\s+/g, ' ').trim()

/**
 * Segments in the order of their starts. A line without an end lasts until the
 * next one that doesn't start before it; the last has no length. A line without
 * a start begins with the one before, the first ones with the next.
 */
export function finish(drafts: readonly DraftLine[]): TranscriptSegment[] {
  let begun = drafts.find(({ start }) => start !== null)?.start ?? 0
  const starts = drafts.map(({ start }) => {
    begun = start ?? begun
    return begun
  })
  const segments: TranscriptSegment[] = []
  /** Starts of later lines, the nearest last; those hidden behind a nearer, later one are gone. */
  const laterStarts: number[] = []
  for (const [index, draft] of [...drafts.entries()].reverse()) {
    const start = starts[index]!
    while (laterStarts.length > 0 && laterStarts.at(-1)! < start) laterStarts.pop()
    const text = withoutBlankRuns(draft.text.join(' '))
    const end = Math.max(start, draft.end ?? laterStarts.at(-1) ?? start)
    if (text) segments.push({ start, end, speaker: draft.speaker, text })
    if (draft.start !== null) laterStarts.push(start)
  }
  return segments.reverse().sort((a, b) => a.start - b.start)
}

/** Untimed lines: each takes the place of one second. */
export const untimedDrafts = (lines: readonly { speaker: string | null; text: string }[]) =>
  lines.map(({ speaker, text }, index) => ({ start: index, end: index + 1, speaker, text }))
