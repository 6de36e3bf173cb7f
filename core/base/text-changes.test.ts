import { expect, test } from 'vitest'
import { textChanges } from './text-changes'

test.each([
  ['Who? Why?', 'Who now? Why?', '[> now]'],
  ['One two.\n\nThree.\n', 'A.\nOne 2.\n\nThree.\nFour.\n', '[>A.\n] [two>2] [>Four.\n]'],
  ['One\nNext\n', 'One\nNew\nNext\n', '[>New\n]'],
  ['a\nb', 'a\nb\nc', '[>\nc]'],
  ['same', 'same', ''],
  ['', 'new', '[>new]'],
])('%j becomes %j by changing no more than its words', (before, after, expected) => {
  const changes = textChanges(before, after)
  const shown = changes.map(
    ({ from, to, start, end }) => `[${before.slice(from, to)}>${after.slice(start, end)}]`,
  )
  expect(shown.join(' ')).toBe(expected)
})
