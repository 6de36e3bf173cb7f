/*
 * Checks that rowsIn leaves out texts of nothing but quotes before it tells cells apart.
 */
import { expect, test } from 'vitest'
import { rowsIn } from './open-rows'

test('quotes drawn behind their line, into the places left free, are no row beside it', () => {
  const item = (text: string, x: number, width: number) => {
    return { text, x, width, y: 535, size: 14, endsLine: true }
  }
  // The first text ends at 57 + 250 = 307, so 8 points part it from the second.
  const items = [
    item('คุณป้าบอกว่า', 57, 250),
    item('ฉันกลัว', 315, 148),
    item('“', 307, 7),
    item('”', 464, 7),
  ]
  const page = { items, words: null, grids: [], rules: [], view: [0, 0, 595, 842] }
  expect(rowsIn([page]).map(({ cells }) => cells.length)).toEqual([1])
})
