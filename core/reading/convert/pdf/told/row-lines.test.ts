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
  const lines = [...text, line(60, 120, 350, 'a'), line(420, 520, 700, 'b'), line(310, 530, 650)]
  const edges = withEdgesBesideTables(lines).map(({ edge }) => edge)
  expect(edges.slice(0, 3)).toEqual([280, 280, 280])
})
