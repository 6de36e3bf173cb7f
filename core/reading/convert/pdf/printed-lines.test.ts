import { expect, test } from 'vitest'
import { isReadable, type PrintedLine } from './printed-lines'

test('a text whose vowels have accents is one that can be read', () => {
  const text = 'Phần lớn khách đến chợ trước sáu giờ, vì lúc đó rau còn tươi nhất. '
  const line = { text: text.repeat(8) } as PrintedLine
  expect(isReadable([line])).toBe(true)
})
