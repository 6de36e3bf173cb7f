/*
 * Checks that the boxes drawn on a printed web page become notes, from which `withFormAnswers`
 * puts ☒ or ☐ before an answer or into a table's cell. Elements, paths and texts are made by hand;
 * a path's `piece` is its index in `owners`, which leads to the element that says whether it is
 * ticked.
 */
import { expect, test } from 'vitest'
import { withFormAnswers } from '../drawn/pdf-answers'
import { toldBoxes } from './told-boxes'

test('the ticks of a printed web page stand before their answers, and in their cells', () => {
  const box = (isTicked: boolean, within: string) => ({
    role: 'Form',
    within,
    isBox: true,
    isTicked,
  })
  const elements = {
    ...{ p: { role: 'P', within: null }, a: box(true, 'p'), b: box(false, 'p') },
    ...{
      table: { role: 'Table', within: null },
      row: { role: 'TR', within: 'table', cells: ['d'] },
    },
    ...{ d: { role: 'TD', within: 'row' }, c: box(true, 'd') },
  }
  const path = (piece: number, x: number, y: number) => ({
    ...{
      steps: [[6, x, y, 8, 8]],
      matrix: [1, 0, 0, 1, 0, 0],
      isStroked: true,
      isFilled: false,
      piece,
    },
  })
  const drawn = [
    { type: 'elements', owners: ['a', 'b', 'c'], elements },
    { type: 'drawn', paths: [path(0, 10, 99), path(1, 60, 99), path(2, 60, 59)] },
  ]
  const item = (text: string, x: number, y: number, endsLine = false) => {
    return { text, x, y, width: 20, size: 10, endsLine }
  }
  const page = [item('Boat', 22, 100), item('Bus', 72, 100, true), item('Staff', 10, 60, true)]
  const read = withFormAnswers(page, toldBoxes(drawn))
  // Path 2 belongs to 'c', which stands in cell 'd', so its tick follows 'Staff' and carries that
  // cell.
  expect(read.map(({ text }) => text.trim())).toEqual(['☒', 'Boat', '☐', 'Bus', 'Staff', '☒'])
  expect(read.at(-1)!.told?.cell?.id).toBe('d')
  // In a cell, boxes stand in the middle of a label's two lines.
  const label = [item('Staff of', 10, 66, true), item('the clinic', 10, 54, true)]
  const cell = withFormAnswers(label, toldBoxes(drawn)).filter(({ told }) => told?.cell)
  expect(cell.map(({ text }) => text)).toEqual(['☒'])
  // `drawn` holds these same objects, so the change reaches it. Without any tick there are no
  // notes at all, not even for empty boxes.
  elements.a.isTicked = elements.c.isTicked = false
  expect(toldBoxes(drawn)).toEqual([])
})
