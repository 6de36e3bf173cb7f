/*
 * Checks how cited evidence becomes a Finding's count, a matrix cell and a split by attribute, and
 * which counts typed into a text are found. `cited` builds the citations from a short notation, so
 * that a row shows just the Sessions and roles that matter to it.
 */
import { expect, test } from 'vitest'
import type { ResearchResolution } from './evidence-records'
import { deriveCount, matrixCell, type ResolvedCitation, splitCount } from './finding-counts'
import { typedCounts } from './typed-counts'

/** `+S01,S02` supports, `-S03` contradicts, `+120r` are respondents, `x` is gone. */
function cited(notation: string): ResolvedCitation[] {
  return notation
    .split(' ')
    .filter(Boolean)
    .map((word, index) => {
      const ref = { type: 'transcript-note', v: 1, id: `n${index}` }
      const role = word.startsWith('-') ? 'contradicts' : 'supports'
      const about = word.slice(1)
      // The date follows the word's place, the third getting `2026-01-03`, so a notation can hold
      // nine words at most. The cast lets the fields that counting doesn't read stay away.
      const resolution = (
        word === 'x'
          ? { status: 'unavailable', ref, reason: 'Note deleted' }
          : {
              status: 'available',
              ref,
              date: `2026-01-0${index + 1}`,
              sessions: about.endsWith('r') ? [] : about.split(','),
              ...(about.endsWith('r') && { respondents: Number.parseInt(about, 10) }),
            }
      ) as ResearchResolution
      return { cited: { ref, role }, resolution }
    })
}

const SESSIONS = ['S01', 'S02', 'S03', 'S10']

// In the second row S02 leaves the base of four, S10 supports and S03 is an exception, which makes
// 1/3; S2 is no counted Session and lands outside. In the third, S01 is both support and
// exception. In the last, S02 is known but not applicable, so it counts nowhere.
test.each([
  ['+S01 +S01 +S02', [], '2/4 sessions', '', ''],
  ['+S10 -S03 -S2', ['S02'], '1/3 sessions', 'S03', 'S2'],
  ['+S01 -S01', ['S02', 'S03', 'S10'], '1/1 session', 'S01', ''],
  ['+S02 x', ['S02'], '0/3 sessions', '', ''],
])('%s without %j counts as %s', (evidence, notApplicable, label, exceptions, outside) => {
  const { count } = deriveCount(cited(evidence), SESSIONS, notApplicable, true)
  expect([count.label, count.exceptions.join(), count.outside.join()]).toEqual([
    label,
    exceptions,
    outside,
  ])
})

test('switched off, a count keeps its numbers and says so in words', () => {
  const off = deriveCount(cited('+S01'), SESSIONS, [], false).count
  expect([off.label, off.n, off.of]).toEqual(['observed across several sessions', 1, 4])
})

test('respondents are the largest supporting base; the newest evidence gives the date', () => {
  // The 900 contradict, so the larger of 120 and 80 holds, yet their date is still the newest. `x`
  // is unavailable and gives no date.
  const derived = deriveCount(cited('+120r +80r -900r x'), SESSIONS, [], true)
  expect([derived.respondents, derived.latest]).toEqual([120, '2026-01-03'])
})

test.each([
  ['+S01 -S01', 'mixed'],
  ['-S01', 'contradicts'],
  ['+S02', 'not-mentioned'],
  ['+S03', 'not-mentioned'],
])('%s reads as %s for S01', (evidence, state) => {
  expect(matrixCell(cited(evidence), 'S01', ['S03']).state).toBe(state)
  // Not applicable wins over whatever the evidence says.
  expect(matrixCell(cited(evidence), 'S01', ['S01']).state).toBe('not-applicable')
})

test('a count splits by attribute, Sessions without it last', () => {
  const { count } = deriveCount(cited('+S01 -S10'), SESSIONS, [], true)
  // S02 has no entry and falls under the empty value; the blanks around S10's segment are trimmed,
  // so it joins S01.
  const attributes = {
    S01: { segment: 'SMB' },
    S03: { segment: 'Enterprise' },
    S10: { segment: ' SMB ' },
  }
  // SMB's base is S01 and S10: one supports, the other is an exception.
  expect(splitCount(count, SESSIONS, attributes, 'segment')).toEqual([
    { value: 'SMB', n: 1, of: 2, exceptions: ['S10'] },
    { value: 'Enterprise', n: 0, of: 1, exceptions: [] },
    { value: '', n: 0, of: 1, exceptions: [] },
  ])
})

test('counts typed by hand are found, dates and links are not', () => {
  const text = [
    'It took 5/8 and 5 / 8 on 2026/09/27, see 1/2/3.',
    '```js 3 of 4',
    'Six participants, 3 of 8 users, five out of the eight respondents',
    'two of them; 3 out of the 8. Version 12345 users, sixty-two customers, 1,200 people',
  ].join('\n')
  // Nothing is expected from the second line, where a code fence opens. Lines count from 1, and a
  // match keeps its spelling, as in `5 / 8`.
  expect(typedCounts(text).map(({ text, line }) => `${line}: ${text}`)).toEqual([
    '1: 5/8',
    '1: 5 / 8',
    '3: Six participants',
    '3: 3 of 8 users',
    '3: five out of the eight respondents',
    '4: two of them',
    '4: 3 out of the 8',
  ])
})
