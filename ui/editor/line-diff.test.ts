/*
 * Checks the line diff by writing a result as one string, with a sign before each line and a bar
 * between lines.
 */
import { expect, test } from 'vitest'
import { lineDiff } from './line-diff'

const SIGNS = { same: ' ', removed: '-', added: '+' }
const shown = (before: string, after: string) =>
  lineDiff(before, after)
    .map(({ kind, text }) => SIGNS[kind] + text)
    .join('|')

// An empty text still splits into one empty line, so going from it to “a” first removes a line
// without words: the lone minus.
test.each([
  ['a\nb\nc', 'a\nx\nc', ' a|-b|+x| c'],
  ['a\nb\nc\nd\n', 'b\nc\ne\nd\n', '-a| b| c|+e| d| '],
  ['a\na', 'a', ' a|-a'],
  ['', 'a', '-|+a'],
  ['a', 'a', ' a'],
])('%j and %j differ by %s', (before, after, expected) => {
  expect(shown(before, after)).toBe(expected)
})

test('thousands of other lines show as all gone and all new, at once', () => {
  const lines = (sign: string) => Array.from({ length: 10_000 }, (_, n) => `${sign}${n}`).join('\n')
  const diff = lineDiff(`same\n${lines('a')}`, `same\n${lines('b')}`)
  expect(diff.length).toBe(20_001)
  expect([diff[0]?.kind, diff[1]?.kind, diff.at(-1)?.kind]).toEqual(['same', 'removed', 'added'])
})
