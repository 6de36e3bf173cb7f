/*
 * Checks what a piece of evidence shows on its chip and what is read aloud for it, by type. Each
 * case overrides a few fields of one basic record, and the result is flattened to a single string
 * for comparison.
 */
import { expect, test } from 'vitest'
import type { ResearchEvidence } from '../../../core/records/model/evidence-records'
import { evidenceWords } from './evidence-words'

const shown = (type: string, more: Partial<ResearchEvidence>) => {
  const evidence = {
    ref: { type, v: 1, id: 'x' },
    label: 'S01',
    quote: '',
    text: 'Gave up',
    ...more,
  }
  const { icon, label, tail, name } = evidenceWords(evidence as ResearchEvidence)
  // A null icon turns into ◆, so a finding's chip still differs from one with an icon.
  return { chip: [icon ?? '◆', label, ...tail].join(' '), name }
}

// Equal start and end give one time, 1:05, not a range.
test.each<[string, Partial<ResearchEvidence>, string, string]>([
  [
    'transcript-note',
    { playable: true, time: { start: 65, end: 70 }, quote: 'I left' },
    'play S01 1:05',
    'S01 1:05–1:10: I left',
  ],
  ['transcript-note', { playable: true }, 'play S01 “Gave up”', 'S01 “Gave up”'],
  [
    'transcript-note',
    { playable: false, time: { start: 65, end: 65 } },
    'file S01 “Gave up”',
    'S01 “Gave up”, 1:05',
  ],
  ['study-finding', {}, '◆ S01 Gave up', 'S01 Gave up'],
  [
    'quant-result',
    { respondents: 212, stale: true },
    'chart S01 n = 212 out of date',
    'S01 n = 212 out of date',
  ],
  ['quant-result', {}, 'chart S01', 'S01'],
])('%s %j', (type, more, chip, name) => {
  expect(shown(type, more)).toEqual({ chip, name })
})
