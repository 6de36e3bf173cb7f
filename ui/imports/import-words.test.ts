/*
 * Pins the exact wording that `fileFacts` and `transcriptNote` build from a probe. Cases are made
 * by spreading two base objects and overriding only what matters, so a change to a base value
 * shifts several expected strings at once.
 */
import { expect, test } from 'vitest'
import type { RecordingProbe } from '../../core/sessions/model/import'
import { fileFacts, transcriptNote } from './import-words'

/**
 * 59.6 seconds must round up to 1:00, and 1,500,000 bytes must read as 1.5 MB, so units are
 * decimal.
 */
const recording = { path: '/a', name: 'a', size: 1_500_000, duration: 59.6, audio: true } as const
const transcript = { format: 'vtt', lines: 1, speakers: [], timed: true } as const

test.each<[RecordingProbe, string]>([
  [{ ...recording, kind: 'video' }, 'Video · 1:00 · 1.5 MB'],
  [
    { ...recording, kind: 'video', audio: false, duration: 3725 },
    'Video · 1:02:05 · 1.5 MB · no sound',
  ],
  [{ ...recording, kind: 'audio', duration: null }, 'Audio · 1.5 MB'],
  [
    { ...recording, kind: 'transcript', transcript: { ...transcript, speakers: [] } },
    'WebVTT transcript · 1 line · no speakers · 1:00',
  ],
  [
    {
      ...recording,
      kind: 'transcript',
      transcript: { ...transcript, format: 'docx', lines: 12, speakers: ['A', 'B'], timed: false },
    },
    'Word transcript · 12 lines · 2 speakers · no times',
  ],
])('a file reads %#: %s', (probe, facts) => {
  expect(fileFacts(probe)).toBe(facts)
})

// Six speakers leave two beyond the four that are named.
test('the first four of a transcript’s speakers are named', () => {
  const note = transcriptNote({ ...transcript, timed: false, speakers: [...'ABCDEF'] })
  expect(note).toContain(
    'kept as it is, its lines in order. Speakers from the file: A, B, C, D and 2 more.',
  )
  // A comma inside a name turns the separator into a semicolon.
  expect(transcriptNote({ ...transcript, speakers: ['Doe, Ann', 'Bo'] })).toContain(
    'from the file: Doe, Ann; Bo.',
  )
  // The anchored pattern proves that no sentence about speakers follows.
  expect(transcriptNote({ ...transcript, speakers: [] })).toMatch(/kept as it is\.$/)
})
