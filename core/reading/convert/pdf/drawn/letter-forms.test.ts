/*
 * Checks that `withPlainHyphens` replaces U+2011 when the program's name contains "xdvipdfmx", and
 * otherwise keeps it.
 */
import { expect, test } from 'vitest'
import { withPlainHyphens } from './letter-forms'

test('the hyphens of a date are typed ones again where XeTeX named them by their form', () => {
  // Each call builds a new item, because `withPlainHyphens` changes texts in place.
  const read = (program: string) =>
    withPlainHyphens(
      [[{ text: '2024‑03‑18', x: 0, y: 0, width: 50, size: 10, endsLine: true }]],
      program,
    )[0]![0]!.text
  expect([read('xdvipdfmx (20211117)'), read('Writer')]).toEqual(['2024-03-18', '2024‑03‑18'])
})
