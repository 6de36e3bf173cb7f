import { ReadableError } from '../../base/errors'
import { hundredths } from '../../base/time'
import { joinedText } from '../../records/model/joined-fields'
import {
  formatTime,
  nextSpeaker,
  type SegmentPlace,
  type TranscriptEdit,
  type TranscriptSegment,
  wordBreak,
} from '../model/transcript'

/** An edit that can't be made; commands pass its message on as a `SessionError`. */
export class TranscriptEditError extends ReadableError {}

type Segments = readonly TranscriptSegment[]
type Edit<Kind extends TranscriptEdit['kind']> = Extract<TranscriptEdit, { kind: Kind }>

/** The segments after one correction, in the order of their starts. The given list stays as it is. */
export const applyTranscriptEdit = (
  segments: Segments,
  edit: TranscriptEdit,
): TranscriptSegment[] => edited(segments, edit).sort((a, b) => a.start - b.start)

function edited(segments: Segments, edit: TranscriptEdit): TranscriptSegment[] {
  if (edit.kind === 'renameSpeaker') return renamed(segments, edit)
  if (edit.kind === 'mergeSpeakers') return merged(segments, edit)
  const segment = segmentAt(segments, edit)
  const replace = (count: number, ...by: TranscriptSegment[]) =>
    segments.toSpliced(edit.index, count, ...by)
  switch (edit.kind) {
    case 'segment':
      return replace(1, changed(segment, edit))
    case 'split':
      return replace(1, ...split(segment, edit))
    case 'merge':
      return replace(2, joined(segment, segments[edit.index + 1]))
    case 'delete':
      return replace(1)
    case 'splitSpeaker':
      return restOfRun(segments, segment, edit)
    default:
      return [...segments]
  }
}

function segmentAt(segments: Segments, { index, was }: SegmentPlace): TranscriptSegment {
  const segment = segments[index]
  if (segment?.start === was) return segment
  throw new TranscriptEditError(
    'The transcript changed in the meantime. Look again, then redo the edit.',
  )
}

/** A label as typed; blank means that nobody is named. */
const labelOf = (speaker: string | null | undefined): string | null => speaker?.trim() || null

const relabel = (segments: Segments, from: string | null, to: string | null) =>
  segments.map((segment) => (segment.speaker === from ? { ...segment, speaker: to } : segment))

function needSpeaker(segments: Segments, speaker: string | null, unnamed: string): void {
  if (!segments.some((segment) => segment.speaker === speaker))
    throw new TranscriptEditError(`No segment is spoken by ${speaker ?? unnamed}.`)
}

function renamed(segments: Segments, { from, to }: Edit<'renameSpeaker'>) {
  needSpeaker(segments, from, 'an unnamed speaker')
  return relabel(segments, from, labelOf(to))
}

function merged(segments: Segments, { from, into }: Edit<'mergeSpeakers'>) {
  const unnamed = 'the unnamed speaker'
  if (from === into)
    throw new TranscriptEditError(`Choose another speaker to merge ${from ?? unnamed} into.`)
  needSpeaker(segments, from, unnamed)
  needSpeaker(segments, into, unnamed)
  return relabel(segments, from, into)
}

function checkTime(seconds: number, word: string): number {
  if (typeof seconds !== 'number' || !Number.isFinite(seconds) || seconds < 0)
    throw new TranscriptEditError(`The ${word} time must be a number of seconds from the start.`)
  return hundredths(seconds)
}

function changed(segment: TranscriptSegment, edit: Edit<'segment'>): TranscriptSegment {
  const start = edit.start === undefined ? segment.start : checkTime(edit.start, 'start')
  const end = edit.end === undefined ? segment.end : checkTime(edit.end, 'end')
  const speaker = edit.speaker === undefined ? segment.speaker : labelOf(edit.speaker)
  const text =
    edit.text === undefined ? segment.text : joinedText(edit.from, edit.text.trim(), segment.text)
  if (end < start)
    throw new TranscriptEditError(
      `A segment can't end (${formatTime(end)}) before it starts (${formatTime(start)}).`,
    )
  if (!text)
    throw new TranscriptEditError(
      'A segment needs some text. Delete the segment instead if nothing was said.',
    )
  return { start, end, speaker, text }
}

function split(segment: TranscriptSegment, edit: Edit<'split'>): TranscriptSegment[] {
  const { start, end, text } = segment
  const offset = wordBreak(text, edit.offset)
  const [before, after] = [text.slice(0, offset).trim(), text.slice(offset).trim()]
  if (!before || !after)
    throw new TranscriptEditError('Put the cursor between two words to split the segment there.')
  const rounded = checkTime(edit.time, 'split')
  // A long paragraph without times is one line long, and its first words a thousandth of that.
  const time = rounded === start || rounded === end ? edit.time : rounded
  if (time <= start || time >= end)
    throw new TranscriptEditError(
      `The split has to fall inside the segment (${formatTime(start)}–${formatTime(end)}).`,
    )
  return [
    { ...segment, end: time, text: before },
    { ...segment, start: time, text: after },
  ]
}

function joined(
  segment: TranscriptSegment,
  next: TranscriptSegment | undefined,
): TranscriptSegment {
  if (!next) throw new TranscriptEditError('The last segment has nothing after it to join.')
  return {
    start: segment.start,
    end: Math.max(segment.end, next.end),
    speaker: segment.speaker ?? next.speaker,
    text: `${segment.text} ${next.text}`,
  }
}

function restOfRun(
  segments: Segments,
  { speaker: from }: TranscriptSegment,
  edit: Edit<'splitSpeaker'>,
) {
  const speaker = labelOf(edit.speaker) ?? nextSpeaker(segments)
  if (speaker === from)
    throw new TranscriptEditError(
      `This line is already ${speaker}'s. Choose another speaker for the rest of the run.`,
    )
  const length = segments.slice(edit.index).findIndex((segment) => segment.speaker !== from)
  const runEnd = length < 0 ? segments.length : edit.index + length
  return segments.map((segment, index) =>
    index >= edit.index && index < runEnd ? { ...segment, speaker } : segment,
  )
}
