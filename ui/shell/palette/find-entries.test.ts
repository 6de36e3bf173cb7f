import { expect, test } from 'vitest'
import { foldQuery, fuzzy, indexFiles, matchFiles } from './find-entries'

test.each([
  ['go back', 'gb', true],
  ['go back', 'bg', false],
  ['go back', 'go b', true],
  ['settings', 'go', false],
  ['anything', '', true],
])('%s against %s', (text, query, matches) => {
  expect(fuzzy(text, query)).toBe(matches)
})

test('the first fifty files match, in tree order, and none for a blank query', () => {
  const files = indexFiles(Array.from({ length: 80 }, (_, n) => `Studies/S${n}/notes.yaml`))
  expect(matchFiles(files, foldQuery('  '))).toEqual([])
  const found = matchFiles(files, foldQuery(' STNO '))
  expect([found.length, found[0], found[49]]).toEqual([
    50,
    'Studies/S0/notes.yaml',
    'Studies/S49/notes.yaml',
  ])
})
