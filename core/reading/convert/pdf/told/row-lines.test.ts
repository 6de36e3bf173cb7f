/*
 * Checks how far the text above a table is taken to reach when the table's rows count among the
 * lines. Both tests make printed lines by hand, with the table's cells behind the text, and
 * compare the `edge` of the text lines alone.
 */
import { expect, test } from 'vitest'
import type { PrintedLine } from '../printed-lines'
import { withEdgesBesideTables } from './row-lines'
import type { ToldPart } from './told-parts'

test('a row that goes on in the next column makes the first one no wider', () => {
  const row = { cells: [] } as unknown as NonNullable<ToldPart['cell']>['row']
  const line = (x: number, end: number, y: number, cell?: string): PrintedLine => {
    const told = cell ? { id: cell, level: 0, items: [], cell: { id: cell, row } } : null
    return { text: '全部记录整理成表格', x, end, y, size: 10, page: 0, told }
  }
  const text = [line(60, 280, 400), line(60, 280, 385), line(60, 200, 370)]
  // Cells 'a' and 'b' share one row object, but 'b' stands at 700, far above 'a' at 350: it begins
  // a line of its own instead of widening the first to 520.
  const lines = [...text, line(60, 120, 350, 'a'), line(420, 520, 700, 'b'), line(310, 530, 650)]
  const edges = withEdgesBesideTables(lines).map(({ edge }) => edge)
  expect(edges.slice(0, 3)).toEqual([280, 280, 280])
})

test('a table that is wider than the text above it makes that no wider', () => {
  const row = { cells: [] } as unknown as NonNullable<ToldPart['cell']>['row']
  const told = { id: 'a', level: 0, items: [], cell: { id: 'a', row } }
  const line = (end: number, y: number): PrintedLine => {
    return { text: 'They told us so.', x: 60, end, y, size: 10, page: 0 }
  }
  const text = [400, 390, 395, 385].map((end, at) => line(end, 700 - 15 * at))
  const edges = withEdgesBesideTables([...text, { ...line(440, 600), told }])
  expect(edges[0]!.edge).toBe(400)
})
