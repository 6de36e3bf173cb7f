/*
 * Checks that a pair of short level strokes turns the lone C nearest to it into €.
 */
import { expect, test } from 'vitest'
import { withDrawnEuros } from './drawn-euros'

const item = (text: string, y: number) => ({
  ...{ text, x: 40, y, width: 5 * text.length, size: 10, endsLine: true },
})
const stroke = (x: number, y: number, length: number) => ({
  steps: [
    [0, 0, 0],
    [1, length, 0],
  ],
  matrix: [1, 0, 0, 1, x, y],
  isStroked: true,
  isFilled: false,
})

test('a C with two strokes is €, and one that is underlined stays', () => {
  const items = [item('vitamin C costs 25 C or more', 100), item('plan C', 80)]
  const paths = [stroke(134, 104.3, 5), stroke(134, 102.8, 4.6), stroke(65, 78.5, 5)]
  const read = withDrawnEuros(items, [{ paths }])
  expect(read.map(({ text }) => text)).toEqual(['vitamin C costs 25 € or more', 'plan C'])
})
