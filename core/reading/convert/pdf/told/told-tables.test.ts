/*
 * Checks on lines made by hand which ones withoutRepeated drops when a header is drawn again in
 * another column.
 */
import { expect, test } from 'vitest'
import { withoutRepeated } from './told-tables'

test('the header of a table comes once, also where that goes on in the next column from the same height', () => {
  const told = { id: 'a', level: 0, items: [], cell: { id: 'b', row: { table: 'c', cells: [] } } }
  const line = (text: string, x: number, y: number) => ({
    ...{ text, x, y, end: x + 50, size: 10, page: 0, told },
  })
  const header = [line('How', 0, 700), line('often', 0, 688)]
  // Height 700 isn't below 688, so a new part begins here.
  const next = [line('How', 300, 700), line('often', 300, 688)]
  expect(withoutRepeated([...header, ...next])).toEqual(header)
  expect(withoutRepeated([line('How', 0, 700), line('How', 300, 700)])).toHaveLength(1)
  // The longer word stays in either order: a cut first part gives way to a later whole one.
  const [cut, whole] = [line('Opmerk', 300, 700), line('Opmerking', 0, 700)]
  expect([withoutRepeated([cut, whole]), withoutRepeated([whole, cut])]).toEqual([[whole], [whole]])
})
