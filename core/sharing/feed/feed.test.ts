/*
 * Checks how changes of a team's files become lines of a feed: the words for one changed file, a
 * renamed folder told as one change, and changes close in time joined into one line. Versions are
 * given as plain strings, so no git is started.
 */
import { expect, test } from 'vitest'
import { writeYaml } from '../../base/yaml'
import { describeChange } from './describe-change'
import { feedLines, type TeamChange, what } from './feed-lines'
import { withoutMoves } from './without-moves'

const ben = { author: ' Ben ' }
const items = (key: string, ...list: object[]) => writeYaml({ [key]: list })
const note = (n: number, more: object = ben) => ({ id: `note-${n}`, text: `${n}`, ...more })

// Each row holds a path, its text before and after, and the words expected. Null stands for
// nothing to tell: only a YAML comment was added, the same ids changed places, or a summary has
// front matter but no text. One note gone and another added make '2 notes'.
test.each([
  ['notes.yaml', items('notes', note(1)), items('notes', note(1), note(2)), 'a note'],
  ['notes.yaml', items('notes', note(1)), items('notes', note(2)), '2 notes'],
  ['notes.yaml', items('notes', note(1)), `# Tidied\n${items('notes', note(1))}`, null],
  ['a.YML', items('entries', note(1), note(2)), items('entries', note(2), note(1)), null],
  ['a.yaml', items('categories', note(1)), 'categories: []\n', 'a category'],
  ['study.yaml', 'name: A\n', 'name: B\n', 'study.yaml'],
  ['findings/a.md', '', '---\nauthor: Ben\n---\nText', 'a Finding'],
  ['insights/a.md', '', 'Text', 'an Insight'],
  ['plan.md', '', '---\nsource: agent\n---\nText', 'plan.md'],
  ['studies/a/sessions/b/summary.md', '', '---\nauthor: Ben\n---\nText', 'a session summary'],
  ['studies/a/synthesis/summary.md', '', '---\nfindings: [f-1]\n---\n', null],
  [
    'studies/a/synthesis/summary.md',
    '---\nfindings: [f-1]\n---\nText',
    '---\nfindings: [f-1]\n---\nTexts',
    'a Key takeaway',
  ],
  ['plan.md', '', 'Text', 'plan.md'],
  ['b.csv', '', 'id', 'b.csv'],
])('%s from %j to %j is %s', (path, before, after, words) => {
  const delta = describeChange(path, before, after)
  expect(delta && what(delta, delta.items.length)).toBe(words)
})

test('a renamed Study is one change, not one of each file', () => {
  const file = (path: string, before: string | null, after: string | null) => ({
    path,
    before,
    after,
  })
  const [gone, come] = ['studies/a', 'studies/b']
  const files = [
    file(`${gone}/study.yaml`, '1', null),
    file(`${gone}/plan/plan.md`, '2', null),
    file(`${come}/study.yaml`, null, '3'),
    file(`${come}/plan/plan.md`, null, '2'),
    file('studies/c/plan/plan.md', '4', null),
  ]
  // Both plan.md files have id 2, so the pair drops out as moved. That move lets the new
  // study.yaml take its earlier id 1 from the old one, by file name. The plan in c has no
  // counterpart and stays a deletion.
  expect(withoutMoves(files)).toEqual([file(`${come}/study.yaml`, '1', '3'), files[4]])
})

test('changes of one person, place and kind within 15 minutes are one line', () => {
  const minute = 60_000
  const delta = describeChange('insights/a.md', '', '')!
  const change = (at: number, more: Partial<TeamChange> = {}): TeamChange => {
    const who = { name: 'Ben', email: '', agent: false, place: '', study: null }
    return { ...who, path: `${at}.md`, at: at * minute, delta, things: [`${at}`], ...more }
  }
  const lines = feedLines([
    change(0),
    change(1, { agent: true }),
    change(14, { email: 'ben@example.com' }),
    change(15, { email: 'ben@example.com' }),
    change(16, { email: 'other@example.com' }),
    change(17, { email: 'other@example.com', things: ['16'] }),
  ])
  // 0 and 14 share a line though only one has an email; 15 is a full 15 minutes after 0 and starts
  // another. 17 names the thing '16' again, so those two changes count as one Insight.
  expect(lines.map(({ at, email, what }) => [at / minute, email, what])).toEqual([
    [17, 'other@example.com', 'an Insight'],
    [15, 'ben@example.com', 'an Insight'],
    [1, '', 'an Insight'],
    [14, 'ben@example.com', '2 Insights'],
  ])
  expect(Object.keys(lines[0]!)).not.toContain('delta')
  // Steps of 20 minutes keep the changes from joining, so 101 lines meet the limit of 100.
  const many = Array.from({ length: 101 }, (_, n) => change(n * 20))
  expect(feedLines(many)).toHaveLength(100)
})
