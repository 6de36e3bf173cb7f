/*
 * Checks which teammates, agent changes and unpulled changes `studyWarning` counts for a Study,
 * and the sentences it makes of them. The entries are dated back from one fixed `NOW`, so the ages
 * in the expected lines don't depend on the clock.
 */
import { expect, test } from 'vitest'
import type { FeedLine } from '../../../core/kernel/model/team'
import type { Teammate } from '../presence/presence'
import { studyWarning } from './study-warning'

const MINUTE = 60_000
const NOW = 1000 * MINUTE
const STUDY = 'studies/a'

const ana = {
  name: 'Ana',
  email: '',
  view: 'Session',
  title: 'S01',
  study: STUDY,
  at: NOW - MINUTE,
} as Teammate
const change = (minutes: number, more: Partial<FeedLine> = {}): FeedLine => ({
  name: 'Bo',
  email: '',
  agent: true,
  place: 'S02',
  path: `${STUDY}/sessions/bo/notes.yaml`,
  study: STUDY,
  at: NOW - minutes * MINUTE,
  what: 'Notes',
  ...more,
})
const incoming = { name: 'Cy', email: '', count: 2, at: NOW - 90 * MINUTE, studies: [STUDY] }
const team = { others: [], changes: [], incoming: [], now: NOW }

// Ana is listed twice, yet `people` is 3: names are counted once, while each entry keeps its own
// line. Di is in another Study and drops out.
test('who is at work in a Study is told with the reasons', () => {
  expect(
    studyWarning(STUDY, {
      ...team,
      others: [ana, { ...ana, view: '', title: '' }, { ...ana, name: 'Di', study: 'studies/b' }],
      changes: [change(30)],
      incoming: [incoming],
    }),
  ).toEqual({
    who: 'Ana, Bo and Cy',
    people: 3,
    lines: [
      'Ana has Session “S01” open · 1 min ago',
      'Ana has it open · 1 min ago',
      'Bo’s agent changed Notes in S02 · 30 min ago',
      'Cy has changes in this Study you haven’t pulled · 1 h ago',
    ],
    pull: true,
  })
})

// The change of 30 minutes ago above still counts; 31 is just past the limit.
test('a change of long ago, or by hand, is no reason', () => {
  const changes = [change(31), change(1, { agent: false }), change(1, { study: null })]
  expect(studyWarning(STUDY, { ...team, changes })).toBeNull()
})
