import { expect, test } from 'vitest'
import {
  formatTime,
  nextSpeaker,
  type TranscriptEdit,
  type TranscriptSegment,
  wordBreak,
} from '../model/transcript'
import { applyTranscriptEdit } from './apply-transcript-edit'

/** `0-2 A:hi there | 2-4 :so` is two segments, the second without a speaker. */
const segments = (notation: string): TranscriptSegment[] =>
  notation.split(' | ').map((written) => {
    const [, start, end, speaker, text] = /^(\S+)-(\S+) (.*?):(.*)$/.exec(written)!
    return { start: Number(start), end: Number(end), speaker: speaker || null, text: text! }
  })
const show = (list: TranscriptSegment[]) =>
  list
    .map(({ start, end, speaker, text }) => `${start}-${end} ${speaker ?? ''}:${text}`)
    .join(' | ')

const TALK = '0-2 A:hello world | 2-4 B:yes | 4-9 A:and so | 6-7 A:on | 8-9 :end'

const edits: [string, TranscriptEdit, string][] = [
  [
    '0-2 Ana:hello world | 2-4 B:yes | 4-9 Ana:and so | 6-7 Ana:on | 8-9 :end',
    { kind: 'renameSpeaker', from: 'A', to: ' Ana ' },
  ],
  [
    '0-2 A:hello world | 2-4 :yes | 4-9 A:and so | 6-7 A:on | 8-9 :end',
    { kind: 'renameSpeaker', from: 'B', to: ' ' },
  ],
  [
    '0-2 A:hello world | 2-4 B:yes | 4-9 A:and so | 6-7 A:on | 8-9 B:end',
    { kind: 'mergeSpeakers', from: null, into: 'B' },
  ],
  [
    '2-4 B:yes | 4-9 A:and so | 5.01-6 C:hello | 6-7 A:on | 8-9 :end',
    { kind: 'segment', index: 0, was: 0, start: 5.006, end: 6, speaker: 'C', text: ' hello ' },
  ],
  [
    '0-1.5 A:hello | 1.5-2 A:world | 2-4 B:yes | 4-9 A:and so | 6-7 A:on | 8-9 :end',
    { kind: 'split', index: 0, was: 0, offset: 3, time: 1.5 },
  ],
  [
    '0-0.004 A:hello | 0.004-2 A:world | 2-4 B:yes | 4-9 A:and so | 6-7 A:on | 8-9 :end',
    { kind: 'split', index: 0, was: 0, offset: 5, time: 0.004 },
  ],
  [
    '0-2 A:hello world | 2-4 B:yes | 4-9 A:and so on | 8-9 :end',
    { kind: 'merge', index: 2, was: 4 },
  ],
  ['0-2 A:hello world | 4-9 A:and so | 6-7 A:on | 8-9 :end', { kind: 'delete', index: 1, was: 2 }],
  [
    '0-2 A:hello world | 2-4 B:yes | 4-9 Speaker 1:and so | 6-7 Speaker 1:on | 8-9 :end',
    { kind: 'splitSpeaker', index: 2, was: 4 },
  ],
].map(([after, edit]) => [(edit as TranscriptEdit).kind, edit as TranscriptEdit, after as string])

test.each(edits)('%s %j', (_, edit, after) => {
  const before = segments(TALK)
  expect(show(applyTranscriptEdit(before, edit))).toBe(after)
  expect(show(before)).toBe(TALK)
})

test.each<[TranscriptEdit, string]>([
  [{ kind: 'renameSpeaker', from: 'X', to: 'Y' }, 'No segment is spoken by X.'],
  [{ kind: 'mergeSpeakers', from: 'A', into: 'A' }, 'Choose another speaker to merge A into.'],
  [{ kind: 'mergeSpeakers', from: 'A', into: 'X' }, 'No segment is spoken by X.'],
  [
    { kind: 'delete', index: 0, was: 0.01 },
    'The transcript changed in the meantime. Look again, then redo the edit.',
  ],
  [
    { kind: 'segment', index: 0, was: 0, end: Number.NaN },
    'The end time must be a number of seconds from the start.',
  ],
  [
    { kind: 'segment', index: 1, was: 2, end: 1 },
    "A segment can't end (0:01.0) before it starts (0:02.0).",
  ],
  [
    { kind: 'segment', index: 1, was: 2, text: ' ', from: 'yes' },
    'A segment needs some text. Delete the segment instead if nothing was said.',
  ],
  [
    { kind: 'split', index: 1, was: 2, offset: 1, time: 3 },
    'Put the cursor between two words to split the segment there.',
  ],
  [
    { kind: 'split', index: 0, was: 0, offset: 5, time: 2 },
    'The split has to fall inside the segment (0:00.0–0:02.0).',
  ],
  [{ kind: 'merge', index: 4, was: 8 }, 'The last segment has nothing after it to join.'],
  [
    { kind: 'splitSpeaker', index: 0, was: 0, speaker: 'A' },
    "This line is already A's. Choose another speaker for the rest of the run.",
  ],
])('%j is refused', (edit, message) => {
  expect(() => applyTranscriptEdit(segments(TALK), edit)).toThrow(message)
})

test('times, word breaks and new speakers', () => {
  expect([0, 65.25, 59.96, 3725, -3].map(formatTime)).toEqual([
    '0:00.0',
    '1:05.3',
    '1:00.0',
    '1:02:05.0',
    '0:00.0',
  ])
  expect([0, 3, 5, 6, 8, 11].map((offset) => wordBreak('hello world', offset))).toEqual([
    0, 5, 5, 6, 5, 11,
  ])
  expect(wordBreak('hello', 2)).toBe(0)
  expect(nextSpeaker([{ speaker: 'Speaker 3' }, { speaker: 'Speaker x' }, { speaker: null }])).toBe(
    'Speaker 4',
  )
})
