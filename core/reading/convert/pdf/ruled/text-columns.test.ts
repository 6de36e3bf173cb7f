/*
 * Checks that inColumns moves a right-hand column to where the first one begins, using two made-up
 * pages.
 */
import { expect, test } from 'vitest'
import type { PdfItem } from '../drawn/pdf-item'
import { inColumns } from './text-columns'

test('a table that goes on in the next column keeps its places, also where it fills that', () => {
  const column = (text: string, x: number, top: number): PdfItem[] =>
    Array.from({ length: 12 }, (_, at) => {
      return { text, x, y: top - 14 * at, width: 150, size: 10, endsLine: true }
    })
  const pageOf = (items: PdfItem[]) => {
    return { items, words: null, grids: [], rules: [], view: [0, 0, 400, 800] }
  }
  // The first page's column begins at 220, within PADDING of 226, so both move by 200 and the rows
  // land at 26.
  const pages = inColumns([
    pageOf([...column('text', 20, 700), ...column('text', 220, 700)]),
    pageOf([...column('text', 20, 700), ...column('row', 26, 500), ...column('row', 226, 700)]),
  ])
  const rows = pages.flatMap(({ items }) => items.filter(({ text }) => text === 'row'))
  expect(new Set(rows.map(({ x }) => x))).toEqual(new Set([26]))
})
