/*
 * Runs mergeHeld on small made-up histories of a notes file. A history is one line of words: held
 * turns it into entries for Origins, and heldOf gives back the texts with the places each came
 * from. mergeHeld then looks for what both sides began with and merges from there. The checks
 * compare which Notes are left, whether somebody is asked, and whether more may still be said of
 * where the two began.
 */
import { expect, test } from 'vitest'
import { mergeHeld } from './merge-held'
import { heldOf, Origins } from './origins'

/** `a1 b` are two Notes, the first one written anew once. */
const notes = (words: string) =>
  `notes:${words
    .split(' ')
    .filter(Boolean)
    .map((word) => `\n  - id: note-${word[0]}\n    text: She said ${word} at length`)
    .join('')}\n`

/**
 * Sorted, so that a merge may put the Notes in another order than the table. The words tell `a`
 * from `a1`, though both have the id note-a.
 */
const wordsIn = (text: string) => text.match(/said \S+/g)?.sort()

/**
 * `a b < a, a c < a`: which text each was written over or merged from, in time; a text is its hash.
 * `a b << a` was only seen in the place of the other.
 */
function held(said: string, ...others: string[]) {
  // 'b c < b + a b c' becomes the text 'b c' with the origins 'b' and 'a b c'. 'a < ' has an empty
  // origin, which is filtered out: that says it was written over nothing, unlike a text that has
  // no line at all.
  const lines = said.split(', ').map((line, at) => {
    const [text, from = ''] = line.split(/ <<? /) as [string, string?]
    return { hash: text, from: from.split(' + ').filter(Boolean), at, isSeen: line.includes('<<') }
  })
  const texts = new Set([...lines.flatMap(({ hash, from }) => [hash, ...from]), ...others])
  // Texts in `others` have no line in `said`, so nobody says where they came from. Their 99 puts
  // them after each line, as those count up from 0, and -1 puts the rest before.
  const now = [...texts].map((hash) => ({ hash, at: others.includes(hash) ? 99 : -1 }))
  const past = new Origins(lines).past(now)
  return heldOf(past, new Map([...texts].map((text) => [text, notes(text)])))
}

test.each([
  // what the team says, the file, the copy, merged
  ['each wrote one', 'a b < a, a c < a', 'a b', 'a c', 'a b c'],
  ['one is deleted while another is taken', 'b < a b, a b c < a b', 'b', 'a b c', 'b c'],
  ['one is written anew', 'a1 b < a b, a b c < a b', 'a1 b', 'a b c', 'a1 b c'],
  ['one is taken back', 'a b < a, a < a b, a b c < a b', 'a', 'a b c', 'a c'],
  ['both were begun apart', 'a < , b < ', 'a', 'b', 'a b'],
  [
    'two merged the same, and each went on',
    'a b < a, a c < a, a b c < a b + a c, a b c < a c + a b, b c < a b c, a b c d < a b c',
    'b c',
    'a b c d',
    'b c d',
  ],
  [
    'two merged in ways of their own',
    'a b < a, a c < a, a b c < a b + a c, a c b d < a b + a c, b c < a b c',
    'b c',
    'a c b d',
    'b c d',
  ],
  [
    'what was written anew is taken back, while others write over both texts',
    'a1 b < a b, a b c < a b, a b < a1 b, a1 b d < a1 b',
    'a b c',
    'a1 b d',
    'a b c d',
  ],
  [
    'what was deleted is taken back, after somebody merged it',
    'b < a b, a b c < a b, b c < b + a b c, a b < b',
    'b c',
    'a b',
    'a b c',
  ],
  ['a merge was taken back', 'a b < a, a c < a, a b c < a b + a c', 'a b', 'a c', 'a b c'],
])('%s', (_what, said, ours, theirs, merged) => {
  // Where b was written over 'a b' and 'a b c' too, the start is 'a b': a is gone for one side, c
  // is new for the other, and 'b c' is left.
  const result = mergeHeld('notes.yaml', held(said), notes(ours), notes(theirs))
  expect(result).toMatchObject({ conflicts: [], isUnsure: false })
  expect(wordsIn(result.text)).toEqual(wordsIn(notes(merged)))
})

test('both changed one Note: that is asked', () => {
  const said = held('a1 < a, a2 < a')
  // Both texts change the same field of note-a, and where they came from is known. So one question
  // is open, but no later word on their origin could settle it.
  const result = mergeHeld('notes.yaml', said, notes('a1'), notes('a2'))
  expect(result).toMatchObject({ open: 1, isUnsure: false })
})

test.each([
  ['took out nothing', 'a b < a', 'a c', 'a b c'],
  ['may never have had a Note', 'a b < a', 'c', 'a b c'],
])('who says nothing %s', (_what, said, copy, merged) => {
  // 'a c' holds all lines of 'a', which is taken for its start. 'c' holds none of the earlier
  // texts, so there is no start, nothing counts as deleted, and a and b stay.
  const result = mergeHeld('notes.yaml', held(said, copy), notes('a b'), notes(copy))
  expect(result).toMatchObject({ conflicts: [], isUnsure: true })
  expect(wordsIn(result.text)).toEqual(wordsIn(notes(merged)))
})

test.each([
  ['counts', 'a b < a, b << a b, a b c < a b', true, 'b c'],
  ['counts less than who wrote it', 'a < , b < , b << a, a b c < a', false, 'a b c'],
])('who only saw a text come %s', (_what, said, isUnsure, merged) => {
  // In the second row b was written over nothing and later seen in the place of a. Were that
  // sighting to count, a would be taken for deleted and 'b c' be left.
  const result = mergeHeld('notes.yaml', held(said), notes('b'), notes('a b c'))
  expect(result).toMatchObject({ conflicts: [], isUnsure })
  expect(wordsIn(result.text)).toEqual(wordsIn(notes(merged)))
})

test('who holds an earlier text of the other may have gone back to it, and say so soon', () => {
  const said = held('a b < a, a b c < a b')
  // 'a b' is itself the start here, so the longer text wins whole, yet the merge stays unsure.
  const result = mergeHeld('notes.yaml', said, notes('a b'), notes('a b c'))
  expect(result).toMatchObject({ text: notes('a b c'), isUnsure: true })
})

test('three people who keep merging the same texts in ways of their own wait for no merge', () => {
  const rounds = Array.from({ length: 30 }, (_, round) => [0, 1, 2].map((who) => 3 * round + who))
  // Each text comes from all three of the round before: number 5 is in round 1 and has 0, 1 and 2.
  // The first round has nothing before it. A search that forgot what it had found would go back
  // two ways from each round, over 2^28 calls in the end.
  const texts = rounds.flat().map((at) => ({
    text: notes(`a${at}`),
    from: rounds[Math.floor(at / 3) - 1] ?? [],
  }))
  const [ours, theirs] = texts.slice(-2).map(({ text }) => text) as [string, string]
  expect(mergeHeld('notes.yaml', texts, ours, theirs)).toMatchObject({ open: 1 })
})
