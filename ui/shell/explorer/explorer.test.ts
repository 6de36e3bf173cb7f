/*
 * Checks the pure rules behind the tree on one small set of Studies: which Study a tab belongs to,
 * when a row counts as open, and which teammates it names. Nothing is rendered.
 */
import { expect, test } from 'vitest'
import type { ExplorerItem } from '../../../core/kernel/model/explorer'
import type { Teammate } from '../presence/presence'
import { matesAt } from './presence-marks'
import { isOpen, studyOfTab } from './rows'

/**
 * The view's ref differs from the path, so a match by view can't pass for one by path.
 */
const study = (name: string, children: ExplorerItem[] = []): ExplorerItem => ({
  key: `studies/${name}`,
  label: name,
  path: `studies/${name}`,
  kind: 'group',
  view: { id: 'research.study', ref: `study-${name}`, title: name },
  children,
})
const session: ExplorerItem = {
  key: 's',
  label: 'Clinic',
  path: 'studies/b/sessions/clinic',
  kind: 'dir',
  view: { id: 'research.session', ref: 'S01', title: 'Clinic' },
}
/**
 * Sources has no path or view, so the Session in it is found only by going through the children.
 */
const studies = [
  study('a'),
  study('b', [{ key: 'g', label: 'Sources', kind: 'group', open: true, children: [session] }]),
  { key: 'archived', label: 'Archived', kind: 'group' as const, children: [study('old')] },
]

// S01 is found by a nested view, the dataset by the path in its ref. studies/ab must not match
// studies/a: the prefix has to end at a slash.
test.each([
  ['view:research.session:S01', 'b'],
  ['view:research.dataset:studies/a/surveys/x', 'a'],
  ['view:research.study:study-old', 'old'],
  ['studies/a/plan/plan.md', 'a'],
  ['studies/ab/plan.md', undefined],
  ['view:app.settings:app', undefined],
])('the tab %s belongs to %s', (key, name) => {
  expect(studyOfTab(studies, key)?.label).toBe(name)
})

test('rows that start open are closed by the first toggle', () => {
  const sources = studies[1]!.children![0]!
  expect(isOpen(new Set(), 'research.studies', sources)).toBe(true)
  // The set flips the default: in it and open by default makes closed.
  expect(isOpen(new Set(['research.studies:g']), 'research.studies', sources)).toBe(false)
  // A Session without children stays closed even when its key is in the set.
  expect(isOpen(new Set(['research.studies:s']), 'research.studies', session)).toBe(false)
})

test('a folded group names everybody below it, an open one only those at it', () => {
  const mate = (name: string, at: number, ref: string) =>
    ({ name, at, target: { id: 'research.session', ref }, study: 'studies/b' }) as Teammate
  // No row has S09, so Ben can be found only through his study, studies/b.
  const others = [mate('Ana', 1, 'S01'), mate('Ben', 2, 'S09')]
  const names = (row: ExplorerItem, folded: boolean) =>
    matesAt(others, row, folded).map(({ name }) => name)
  // The later time comes first: Ben's 2 before Ana's 1.
  expect(names(studies[1]!, true)).toEqual(['Ben', 'Ana'])
  expect(names(studies[1]!, false)).toEqual([])
  expect(names(session, false)).toEqual(['Ana'])
})
