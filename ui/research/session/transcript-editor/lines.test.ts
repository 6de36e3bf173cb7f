/*
 * Checks that rows keep their keys from one answer to the next, and how speakers are counted and
 * runs measured. Each case builds its first rows from nothing, so their keys are 1, 2, 3 in order.
 */
import { expect, test } from 'vitest'
import { followLines, runRest, speakerCounts } from './lines'

/** `A:hi` is a line, spoken by A; it starts where it stands unless `@` says otherwise. */
const lines = (text: string) =>
  text
    .split(' ')
    .filter(Boolean)
    .map((line, index) => {
      const [words = '', at = String(index)] = line.split('@')
      const [speaker = '', text = ''] = words.split(':')
      return { start: Number(at), end: Number(at) + 1, speaker: speaker || null, text }
    })

// Words are tried before times. In the case with one put in, b and c keep 2 and 3 by their words,
// x takes row 1 by its time, and y finds nothing left and gets 4.
test.each([
  ['A:a@1 B:b@2 C:c@3', 'A:a@1 B:b@2 C:c@3', '1 2 3', 'nothing changed'],
  ['A:a@1 B:b@2 C:c@3', 'A:a@1 B:x@2 C:c@3', '1 2 3', 'a changed line keeps its row'],
  ['A:a@1 B:b@2 C:c@3', 'B:b@2 C:c@3', '2 3', 'one deleted'],
  ['A:a-b@1 B:b@2', 'A:a@1 A:b@1.5 B:b@2', '1 3 2', 'one split in two'],
  ['A:a@1 B:b@2 C:c@3', 'A:a-b@1 C:c@3', '1 3', 'two joined'],
  ['A:a@1 B:b@2 C:c@3 D:d@4', 'B:b@2 C:c@3 A:a@3.5 D:d@4', '2 3 1 4', 'one moved by its time'],
  ['A:a@1 B:b@2 C:c@3', 'A:x@1 A:y@2 B:b@3 C:c@4', '1 4 2 3', 'one put in, and all later'],
  ['A:a@1 A:a@1', 'A:a@1 A:a@1 A:a@1', '1 2 3', 'the same words twice'],
  ['', 'A:a@1', '1', 'the first answer'],
])('%s → %s: rows %s (%s)', (before, after, rows) => {
  const shown = followLines([], lines(before))
  const now = followLines(shown, lines(after))
  expect(now.map(({ key }) => key).join(' ')).toBe(rows)
  expect(now.map(({ segment }) => segment)).toEqual(lines(after))
  // What didn't change isn't drawn again.
  expect(followLines(now, lines(after)).every((line, at) => line === now[at])).toBe(true)
})

test('speakers are counted in the order in which they speak, and a run ends with the next one', () => {
  const said = lines('A:1 :2 A:3 A:4 A:5 :6 :7')
  expect(speakerCounts(said)).toEqual([
    ['A', 4],
    [null, 3],
  ])
  // Null counts as a speaker too: the last two lines form a run.
  expect(said.map((_, at) => runRest(said, at))).toEqual([0, 0, 2, 1, 0, 1, 0])
})
