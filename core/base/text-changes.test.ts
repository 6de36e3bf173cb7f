/*
 * Pins `textChanges` in two ways: chosen pairs show how small the changes are, and pairs of short
 * texts show that the changes, applied to the old text, give the new one.
 */
import { expect, test } from 'vitest'
import { shortTexts } from '../../test/short-texts'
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
  // A pure addition has `from` equal to `to`, so nothing stands before its `>`.
  const shown = changes.map(
    ({ from, to, start, end }) => `[${before.slice(from, to)}>${after.slice(start, end)}]`,
  )
  expect(shown.join(' ')).toBe(expected)
})

test('the changes of any text make it the other one', () => {
  const texts = shortTexts(['\n', ' ', '#', '-', 'a', 'b'], 3)
  for (const before of texts)
    for (const after of texts) {
      // From the last change to the first: offsets count in the old text, and an edit further back
      // leaves those before it valid.
      const made = textChanges(before, after).reduceRight(
        (text, { from, to, start, end }) =>
          text.slice(0, from) + after.slice(start, end) + text.slice(to),
        before,
      )
      if (made !== after) expect([before, made]).toEqual([before, after])
    }
})
