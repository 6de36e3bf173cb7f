/*
 * Checks that withWholeRows keeps all lines in their order where a heading and its table come on
 * two pages.
 */
import { expect, test } from 'vitest'
import type { PrintedLine } from './printed-lines'
import { withWholeRows } from './whole-rows'

test('a heading above two tables stays above both', () => {
  const row = { isInCell: false, cell: 200, firstCell: { text: 'Age', end: 80, next: 200 } }
  // Size 16 against 10 keeps the second heading from being taken for the rest of the cell "Age".
  const page = (page: number): PrintedLine[] => [
    { text: 'Answers', x: 50, end: 120, y: 700 - 90 * page, size: 16, page, isInCell: true },
    { text: 'Age 31', x: 50, end: 220, y: 670 - 90 * page, size: 10, page, ...row },
  ]
  const lines = [...page(0), ...page(1)]
  expect(withWholeRows(lines).map(({ text }) => text)).toEqual(lines.map(({ text }) => text))
})
