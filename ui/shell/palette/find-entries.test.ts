import { expect, test } from 'vitest'
import { findEntries, fuzzy, indexFiles } from './find-entries'

test.each([
  ['go back', 'gb', true],
  ['go back', 'bg', false],
  ['go back', 'go b', true],
  ['settings', 'go', false],
  ['anything', '', true],
])('%s against %s', (text, query, matches) => {
  expect(fuzzy(text, query)).toBe(matches)
})

test('a file of that very name comes first, then commands, then fifty files in all', () => {
  const others = Array.from({ length: 80 }, (_, n) => `Studies/S${n}/notes.md.txt`)
  const files = indexFiles([...others, 'Studies/Notes.md'])
  const commands = [{ id: 'a', label: 'New notes.md', run() {} }]
  const find = (query: string) =>
    findEntries(query, { commands, files, onOpenFile() {} }).map(({ label }) => label)
  expect(find('  ')).toEqual(['New notes.md'])
  const expected = ['Studies/Notes.md', 'New notes.md', ...others.slice(0, 49)]
  expect(find(' notes.MD ')).toEqual(expected)
})
