/*
 * Pins down which lines count as new once numbers and drawing signs are set aside, and which
 * merely repeat what was typed.
 */
import { expect, test } from 'vitest'
import { isEcho, newLines } from './new-lines'

// `41` and `42` both come down to `0`, which was known once, so only the second is new.
test.each([
  ['a list printed again below', ['$ ls', 'a.md', '$ ls', 'a.md'], ['$ ls', 'a.md'], [2, 3]],
  ['lines moved down by one above', ['Done', '> ', 'esc to stop'], ['> ', 'esc to stop'], [0]],
  ['a sign that turns, a time that runs', ['⠙ Working (4 s)'], ['⠋ Working (3 s)'], []],
  ['bars and borders', ['├───┤', '│ Yes │', '[###  ] 60%'], ['[##   ] 40%'], [1]],
  ['numbers alone', ['41', '42'], ['41'], [1]],
])('new on the screen: %s', (_, lines, known, expected) => {
  expect(newLines(lines, known)).toEqual(expected)
})

test.each([
  ['│ > what does Ben say   │', 'what does Ben say', true],
  ['say about the price?', 'what does Ben say about the price?', true],
  ['Finally done', 'y', false],
])('%s, after typing %s: an echo? %s', (line, typed, expected) => {
  expect(isEcho(line, typed)).toBe(expected)
})
