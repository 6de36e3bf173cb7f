import { clock } from '../../../core/base/time'
import type { Anchor, Note, TranscriptAnchor } from '../../../core/records/model/records'

/** A Note on a moment counts as playing for this long. */
const POINT_SECONDS = 4

type Span = Pick<TranscriptAnchor, 'start' | 'end'>

/** A Session shows only these; its file may hold others. */
export const isTranscript = (note: Note): note is Note & { anchor: TranscriptAnchor } =>
  note.anchor.kind === 'transcript'

/** Where a Note belongs that is begun while the recording is at `time`. */
export function momentAt(time: number): TranscriptAnchor {
  const start = Math.round(time * 10) / 10
  return { kind: 'transcript', start, end: start }
}

/** `12:23–12:38`; in a transcript without times `Line 4` or `Lines 4–5`. */
export function noteTime({ start, end }: Span, timed = true): string {
  if (timed) return end > start ? `${clock(start)}–${clock(end)}` : clock(start)
  const first = Math.floor(start) + 1
  const last = Math.max(first, Math.ceil(end))
  return last > first ? `Lines ${first}–${last}` : `Line ${first}`
}

export function anchorText(anchor: Anchor, timed = true): string {
  if (anchor.kind === 'transcript') return noteTime(anchor, timed)
  return anchor.kind === 'source' ? 'Passage' : ''
}

export const isPlaying = ({ start, end }: Span, time: number): boolean =>
  time >= start && time < (end > start ? end : start + POINT_SECONDS)

export const playingNote = (note: Note, time: number): boolean =>
  isTranscript(note) && isPlaying(note.anchor, time)
