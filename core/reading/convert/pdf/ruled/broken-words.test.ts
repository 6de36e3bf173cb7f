import { expect, test } from 'vitest'
import type { PdfItem } from '../drawn/pdf-extractor'
import { withUnbrokenWords } from './broken-words'
import type { RuledTable } from './ruled-table'

test('a Korean word that is drawn in two parts stays whole in the line below its cell’s first one', () => {
  const item = (text: string, x: number, y: number): PdfItem => {
    return { text, x, y, width: 10 * text.length, size: 10, endsLine: false }
  }
  const items = [item('시간이 길어서', 0, 20), item('인', 0, 6), item('력을 늘려야', 10, 6)]
  const place = { row: 0, column: 0, rows: 1, columns: 1, left: 0, right: 75, bottom: 0, top: 30 }
  const grid = { ...place, columns: [0, 75], hasColumnsDrawn: true, cells: [place] }
  const table: RuledTable = {
    grid,
    rows: [{ told: { table: '', cells: [] }, cells: [{ id: '', place, items }] }],
  }
  withUnbrokenWords([table])
  expect(items.map(({ text }) => text)).toEqual(['시간이 길어서', '인', '력을 늘려야'])
})
