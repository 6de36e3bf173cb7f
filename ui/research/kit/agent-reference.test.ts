/*
 * Pins the exact text of the references built for passages, transcript selections and analyses,
 * and how long quotes are cut. The table calls the builders while it is set up, so a test compares
 * a finished string, then checks that the shared pattern and ending fit it. Cases spread the
 * fixtures below and override what they vary.
 */
import { expect, test } from 'vitest'
import {
  analysisReference,
  passageReference,
  REFERENCE_END,
  REFERENCE_PATTERN,
  selectionReference,
  shorten,
} from './agent-reference'

const passage = {
  study: 'study-1',
  source: 'src-1',
  notes: [],
  start: 0,
  end: 12,
  file: 'a/source.md',
}
const selection = {
  study: 'study-1',
  session: 'S03',
  notes: [],
  file: 'a/transcript.yaml',
  quote: '',
}
const analysis = { study: 'studies/s', analysis: 'a', file: 'a/analysis.R', outputs: [] }

// Seconds are cut down, not rounded: 59.9 to 3600 reads 0:59-1:00:00, and 7.2 to 7.2 gives the
// single time 0:07. The plain analysis ends at its file, so that path is quoted although it has no
// blank.
test.each([
  [
    passageReference({ ...passage, quote: 'It "just\n\tworked"  once' }),
    String.raw`[ref study=study-1 source=src-1 chars=0-12 file=a/source.md quote="It \"just worked\" once"] `,
  ],
  [
    passageReference({
      ...passage,
      study: 'studies/my study',
      notes: ['note-1', 'note-2'],
      quote: '',
    }),
    '[ref study="studies/my study" source=src-1 notes=note-1,note-2 chars=0-12 file=a/source.md quote=""] ',
  ],
  [
    selectionReference({ ...selection, notes: ['note-1'], start: 7.2, end: 7.2 }),
    '[ref study=study-1 session=S03 note=note-1 time=0:07 file=a/transcript.yaml quote=""] ',
  ],
  [
    selectionReference({ ...selection, file: String.raw`a\b.yaml`, start: 59.9, end: 3600 }),
    String.raw`[ref study=study-1 session=S03 time=0:59-1:00:00 file="a\\b.yaml" quote=""] `,
  ],
  [analysisReference(analysis), '[ref study=studies/s analysis=a file="a/analysis.R"] '],
  [
    analysisReference({
      ...analysis,
      selection: { from: 12, to: 18, code: 'table(x)\n[1]' },
      console: '/state/console.txt',
      outputs: ['qr-1', 'qr-2'],
    }),
    '[ref study=studies/s analysis=a file=a/analysis.R lines=12-18 console=/state/console.txt outputs=qr-1,qr-2 code="table(x) [1]"] ',
  ],
])('%s', (made, expected) => {
  expect(made).toBe(expected)
  // What the terminal looks for finds the whole of it.
  expect(made.match(REFERENCE_PATTERN)).toEqual([made.trimEnd()])
  expect(made.trimEnd().endsWith(REFERENCE_END)).toBe(true)
})

test('a long quote is cut between words, unless that loses half of it', () => {
  const words = (first: number) => `${'a'.repeat(first)} ${'b'.repeat(300)}`
  expect(shorten(words(150))).toBe(`${'a'.repeat(150)}…`)
  // The only blank stands at 40, not beyond 80, half the limit, so the cut falls at 160 among the
  // b's.
  expect(shorten(words(40))).toBe(`${words(40).slice(0, 160)}…`)
  expect(shorten('c'.repeat(160))).toBe('c'.repeat(160))
})
