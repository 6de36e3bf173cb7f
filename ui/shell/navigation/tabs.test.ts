/*
 * Checks how open tabs, the one in front and the history change together when pages are shown,
 * closed, renamed or gone. The tabs are plain values, so each test builds a state by chaining
 * calls and compares it as text. `show` writes the tabs in order with the front one in brackets;
 * the history is checked apart from it, since a closed tab's places can outlive it.
 */
import { expect, test } from 'vitest'
import { stepInHistory } from './place-history'
import {
  canGoBack,
  closeFiles,
  closeRecord,
  closeTab,
  mountOf,
  moveFiles,
  noTabs,
  retarget,
  select,
  showPlace,
  stepBack,
  type Tabs,
  tabNames,
  tabPlaceOf,
} from './tabs'

/**
 * Without a time there is no `at` at all, which is what leaves an open view where it stands.
 */
const session = (ref: string, time?: number) =>
  tabPlaceOf({
    id: 'session',
    ref,
    title: `Session ${ref}`,
    ...(time !== undefined && { at: { time } }),
  })

const show = ({ open, front }: Tabs) =>
  open
    .map(({ key, view }) => {
      const text = (view?.ref ?? key) + (view?.at ? `@${view.at.time}` : '')
      return key === front ? `[${text}]` : text
    })
    .join(' ')

/**
 * The file named last ends up in front, and the history holds the files in the order given.
 */
const opened = (...files: string[]) =>
  files.reduce((tabs, file) => showPlace(tabs, tabPlaceOf({ file })), noTabs)

test('an open view moves only when it is sent somewhere', () => {
  const at60 = showPlace(showPlace(noTabs, session('S01', 60)), tabPlaceOf({ file: 'a.md' }))
  expect(show(showPlace(at60, session('S01')))).toBe('[S01@60] a.md')
  expect(show(showPlace(at60, session('S01', 90)))).toBe('[S01@90] a.md')
})

// Closing `b` at position 1 leaves `c` at that position; closing `c` leaves nothing at 2, so the
// last tab is taken.
test.each([
  ['b', 'a [c]'],
  ['c', 'a [b]'],
])('closing %s, in front, leaves %s', (key, left) => {
  const tabs = opened('a', 'b', 'c')
  expect(show(closeTab(select(tabs, { key }), key))).toBe(left)
})

test('Back from Home shows the page that was in front before it', () => {
  const tabs = opened('a', 'b')
  // Home adds no place to the history, so the index still points at `b` and a step of 0 shows it.
  // With `a` in front, the same index of 0 leaves nothing to go back to.
  const atHome = { ...tabs, front: null }
  const back = (from: Tabs) => stepInHistory(from.history, stepBack(from))?.[1].key
  expect([back(tabs), back(atHome)]).toEqual(['a', 'b'])
  expect([noTabs, opened('a'), { ...opened('a'), front: null }].map(canGoBack)).toEqual([
    false,
    false,
    true,
  ])
})

test('closing another tab leaves the front as it is; the last one leaves Home', () => {
  expect(show(closeTab(opened('a', 'b'), 'a'))).toBe('[b]')
  expect(closeTab(opened('a'), 'a').front).toBeNull()
})

test('a renamed view keeps its tab and its places; a tab that had the new name goes', () => {
  const tabs = showPlace(
    showPlace(showPlace(noTabs, session('old', 5)), tabPlaceOf({ file: 'a' })),
    session('new'),
  )
  // The front was the tab already called `new`. That tab is dropped, and the moved one has the
  // same key now, so it is in front without a further step.
  const moved = retarget(tabs, 'view:session:old', { id: 'session', ref: 'new', title: 'New' })
  // The tab takes the new view as given, without a position; the time 5 lives on in the history
  // alone.
  expect(show(moved)).toBe('[new] a')
  expect(moved.history.places[0]?.view).toEqual({
    id: 'session',
    ref: 'new',
    title: 'New',
    at: { time: 5 },
  })
})

// The columns are the record that is gone, what it was made from, the tabs left and the places
// left. In the first case `b.md` is visited again as `S01` closes, and its two places merge once
// those of `S01` between them are out.
test.each([
  ['S01', undefined, 'a.md [b.md]', 'a.md b.md'],
  ['S01', 'src-1', 'a.md [src-1] b.md', 'a.md src-1 b.md src-1'],
  // Somebody wrote in the Document, so that its tab is there still.
  ['S01', 'a.md', '[a.md] b.md', 'a.md b.md a.md'],
])('the page of %s, which is gone, gives way to %s', (ref, from, left, places) => {
  const tabs = ['a.md', ref, 'b.md', ref].reduce(
    (tabs, ref) => showPlace(tabs, session(ref)),
    noTabs,
  )
  const closed = closeRecord(tabs, { ref }, from ? session(from).view : undefined)
  expect(show(closed)).toBe(left)
  expect(closed.history.places.map(({ view }) => view?.ref).join(' ')).toBe(places)
})

test('nobody goes back to the files of a folder that is gone', () => {
  // `plan.md` isn't within `plan`, so it stays and comes to the front when `plan/c.md` closes.
  const tabs = closeFiles(opened('plan/a.md', 'b.md', 'plan.md', 'plan/c.md'), 'plan')
  expect(show(tabs)).toBe('b.md [plan.md]')
  expect(tabs.history.places.map(({ key }) => key)).toEqual(['b.md', 'plan.md'])
})

test('open files follow a renamed folder', () => {
  const tabs = moveFiles(opened('plan/a.md', 'plans.md'), 'plan', 'guide')
  expect(show(tabs)).toBe('guide/a.md [plans.md]')
  expect(tabs.history.places.map(({ key }) => key)).toEqual(['guide/a.md', 'plans.md'])
})

// Only a reference with a slash is read as a path. The Session's `trips` has none, so it stays
// although it equals the folder's name.
test('a view of what lies in a renamed folder goes on as it is', () => {
  const view = { id: 'analysis', ref: 'trips/analyses/a', title: 'A' }
  const session = tabPlaceOf({ id: 'session', ref: 'trips', title: 'Named as the folder' })
  const tabs = moveFiles(
    showPlace(showPlace(noTabs, tabPlaceOf(view)), session),
    'trips',
    'journeys',
  )
  const [moved, stayed] = tabs.open
  expect(moved).toMatchObject({ view: { ref: 'journeys/analyses/a' }, mount: tabPlaceOf(view).key })
  expect(stayed).toEqual(session)

  // The old reference gives a key that the moved tab still uses as its mount, so the new tab gets
  // another one. Two equal mounts would leave only 2 in the set.
  const again = showPlace(tabs, tabPlaceOf(view))
  expect(new Set(again.open.map(mountOf)).size).toBe(3)
})

// The nearest folder that sets a file apart is named: both `s1` are alike, so it takes `x` and
// `y`. A file in no folder gets `/`.
test.each([
  ['a/plan.md b/guide.md', 'plan.md, guide.md'],
  ['skills/a/SKILL.md skills/b/SKILL.md', 'SKILL.md · a, SKILL.md · b'],
  ['x/s1/notes.yaml y/s1/notes.yaml', 'notes.yaml · x, notes.yaml · y'],
  ['README.md a/README.md', 'README.md · /, README.md · a'],
])('%s are called %s', (files, names) => {
  expect(tabNames(opened(...files.split(' ')).open).join(', ')).toBe(names)
})

test('a report beside its Study of the same name says that it is one', () => {
  const study = tabPlaceOf({ id: 'research.study', ref: 'study-1', title: 'Calls' })
  const report = tabPlaceOf({ id: 'research.report', ref: 'r', title: 'Calls' })
  // Only the report gets the addition, and only while another open view has its title.
  expect(tabNames([study, report])).toEqual(['Calls', 'Calls · Report'])
  expect(tabNames([report])).toEqual(['Calls'])
})
