import type { Note } from '../../../core/records/model/records'
import type { TranscriptSegment } from '../../../core/sessions/model/transcript'
import type { NoteDraft } from '../notes/NoteComposer'

interface Range {
  start: number
  end: number
}

/** A whole line to write a Note about. */
export const lineDraft = ({ start, end, text, speaker }: TranscriptSegment): NoteDraft => ({
  anchor: { kind: 'transcript', start, end },
  quote: text,
  speaker,
})

/** A stretch of the recording with what is said during it. */
export function rangeDraft(lines: readonly TranscriptSegment[], range: Range): NoteDraft {
  const heard = lines.filter(({ start, end }) => start < range.end && end > range.start)
  const speakers = new Set(heard.map(({ speaker }) => speaker))
  return {
    anchor: { kind: 'transcript', ...range },
    quote: heard.map(({ text }) => text).join(' '),
    speaker: speakers.size === 1 ? heard[0]!.speaker : null,
  }
}

/** Notes on any moment of a stretch, its ends included. */
export const notesBetween = (notes: readonly Note[], range: Range): Note[] =>
  notes.filter(
    ({ anchor }) =>
      anchor.kind === 'transcript' && anchor.start <= range.end && anchor.end >= range.start,
  )
