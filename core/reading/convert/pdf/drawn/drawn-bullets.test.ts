/*
 * Places small drawn shapes around made-up text items and checks which of them come back as '• '
 * items, and where in the order.
 */
import { expect, test } from 'vitest'
import { withDrawnBullets } from './drawn-bullets'

const item = (text: string, x: number, y: number) => ({
  text,
  x,
  y,
  width: 50,
  size: 10,
  endsLine: true,
})
const square = (x: number, y: number, side: number) => ({
  steps: [[0, x, y], [1, x + side, y], [1, x + side, y + side], [1, x, y + side], [5]],
  matrix: [1, 0, 0, 1, 0, 0],
  isStroked: false,
  isFilled: true,
})

// The shape from 93 to 96 is close to 'words', but 'two' ends at 90 on the same line, nearer than
// the 15 points that part columns at size 10. Before 'una' that distance is 20, so the bullet
// counts. A side of 12 is already too large.
test('a small shape before a line is its bullet, and one between words or before none isn’t', () => {
  const items = [item('one', 40, 100), item('two', 40, 80), item('words', 100, 80)]
  const rectangle = { ...square(0, 0, 0), steps: [[6, 30, 101, 3, 3]] }
  const paths = [rectangle, square(93, 81, 3), square(30, 50, 3), square(20, 98, 12)]
  const read = withDrawnBullets(items, [{ paths }])
  expect(read.map(({ text }) => text)).toEqual(['• ', 'one', 'two', 'words'])
  const columns = withDrawnBullets(
    [items[0]!, item('una', 120, 100)],
    [{ paths: [square(110, 101, 3)] }],
  )
  expect(columns.map(({ text }) => text)).toEqual(['one', '• ', 'una'])
})

test('a line that is as thick as long is a bullet, and one as high as a row a table’s', () => {
  const line = (from: number, to: number) => ({
    steps: [
      [0, 31, from],
      [1, 31, to],
    ],
    matrix: [1, 0, 0, 1, 0, 0],
    isStroked: true,
  })
  const textsBeside = (path: object) =>
    withDrawnBullets([item('uno', 40, 100)], [{ paths: [path] }]).map(({ text }) => text)
  expect(textsBeside(line(101, 104))).toEqual(['• ', 'uno'])
  expect(textsBeside(line(97, 108.5))).toEqual(['uno'])
})

// The gap runs from the item's right end: 97 − 90 = 7.
test('the bullet of a line that is read from the right stands on its right', () => {
  const items = [{ ...item('لكل', 40, 100), isFromRight: true }]
  const read = withDrawnBullets(items, [{ paths: [square(97, 101, 3), square(30, 101, 3)] }])
  expect(read.map(({ text, x }) => [text, x])).toEqual([
    ['• ', 97],
    ['لكل', 40],
  ])
})
