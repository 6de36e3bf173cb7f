/*
 * Checks the one-line references written for passages, selections and analyses, field by field.
 * Each row of the first table is also matched against the exported pattern and ending, so that
 * writing and finding can't drift apart. The second table covers where a long quote is cut.
 */
import { expect, test } from 'vitest'
import {
  analysisReference,
  passageReference,
  REFERENCE_END,
  REFERENCE_PATTERN,
  selectionReference,
} from './agent-reference'

const passage = { study: 'study-1', source: 'src-1', notes: [], start: 0, end: 12, file: 'a.md' }
/**
 * Equal `start` and `end` give a single time, `time=0:07`, instead of a range.
 */
const selection = { study: 's', session: 'S01', notes: ['note-1'], start: 7, end: 7, file: 't' }
const analysis = { study: 's', analysis: 'a', file: 'a/analysis.R', outputs: [] }
/**
 * 200 characters, over the limit of 160, with the one space at index `spaceAt`.
 */
const long = (spaceAt: number) => `${'x'.repeat(spaceAt)} ${'y'.repeat(200 - spaceAt - 1)}`

test.each([
  [
    passageReference({ ...passage, quote: 'It "just\n\tworked"' }),
    String.raw`study=study-1 source=src-1 chars=0-12 file=a.md quote="It \"just worked\""`,
  ],
  [
    passageReference({ ...passage, study: 'studies/my study', notes: ['a', 'b'], quote: '' }),
    'study="studies/my study" source=src-1 notes=a,b chars=0-12 file=a.md quote=""',
  ],
  [
    selectionReference({ ...selection, quote: 'No.' }),
    'study=s session=S01 note=note-1 time=0:07 file=t quote="No."',
  ],
  [
    selectionReference({ ...selection, notes: [], start: 59.9, end: 3600, quote: '[a]\\' }),
    String.raw`study=s session=S01 time=0:59-1:00:00 file=t quote="[a]\\"`,
  ],
  [analysisReference(analysis), 'study=s analysis=a file="a/analysis.R"'],
  [
    analysisReference({
      ...analysis,
      selection: { from: 2, to: 4, code: 'table(x)' },
      console: '/tmp/a b',
      outputs: ['qr-1', 'qr-2'],
    }),
    'study=s analysis=a file=a/analysis.R lines=2-4 console="/tmp/a b" outputs=qr-1,qr-2 code="table(x)"',
  ],
])('%s', (text, fields) => {
  expect(text).toBe(`[ref ${fields}] `)
  // The trailing space lies outside the pattern, hence the trim.
  expect(text.match(REFERENCE_PATTERN)).toEqual([text.trimEnd()])
  expect(text.trimEnd().endsWith(REFERENCE_END)).toBe(true)
})

// A space counts only past index 80: 150 does, 40 doesn't, so that text is cut at 160.
test.each([
  [long(150), 150],
  [long(40), 160],
  ['x'.repeat(161), 160],
])('a long quote is cut between words unless that loses half of it', (quote, kept) => {
  const text = passageReference({ ...passage, quote })
  expect(text).toContain(`quote="${quote.slice(0, kept)}…"`)
})
