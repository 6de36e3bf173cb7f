/*
 * Turns an engine's raw answer into trimmed segments sorted by start, then end. A single item with
 * bad times fails the whole answer, while one without text is merely skipped.
 */
import { hundredths } from '../../base/time'
import { TranscriptionError } from '../model/errors'
import type { TranscriptSegment } from '../model/transcript'

const textOf = (value: unknown): string => (typeof value === 'string' ? value.trim() : '')

/** What an engine gave as lines in order; bad times fail, silence is left out. */
export function checkSegments(raw: unknown): TranscriptSegment[] {
  if (!Array.isArray(raw))
    throw new TranscriptionError('failed', 'The transcription engine returned no segments.')
  const segments: TranscriptSegment[] = []
  for (const item of raw) {
    // Object(null) is an empty object, so a null item ends in the bad-times error below instead of
    // a TypeError here.
    const { start: from, end: to, speaker, text } = Object(item) as Record<string, unknown>
    const start = Number(from)
    const end = Number(to)
    // Times are checked before text, so a silent item with bad times fails too.
    if (!Number.isFinite(start) || !Number.isFinite(end) || end < start || start < 0)
      throw new TranscriptionError(
        'failed',
        `The transcription engine returned a segment with bad times (${from}–${to}).`,
      )
    if (textOf(text))
      segments.push({
        start: hundredths(start),
        end: hundredths(end),
        speaker: textOf(speaker) || null,
        text: textOf(text),
      })
  }
  return segments.sort((a, b) => a.start - b.start || a.end - b.end)
}
