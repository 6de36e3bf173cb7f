/*
 * Joins two editors' tags where one dimension takes a single value and the other several: mine
 * holds in the first, both stay in the second.
 */
import { expect, test } from 'vitest'
import { asTags } from './general-tag-rules'
import type { Dimension } from './records'

const dimension = (select: Dimension['select'], ...ids: string[]) =>
  ({ select, values: ids.map((id) => ({ id })) }) as Dimension
const join = asTags([dimension('one', 'glad', 'sad', 'calm'), dimension('many', 'web', 'app')])

test.each([
  // what both started from, mine, theirs, joined
  ['glad', 'sad', 'calm', 'sad'],
  ['', 'sad web', 'calm app', 'sad web app'],
  ['glad', 'glad web', 'calm', 'web calm'],
])('tags: from “%s”, “%s” and “%s” become “%s”', (from, mine, theirs, joined) => {
  // Splitting an empty text gives one empty tag, which the filter drops.
  const [was, ours, others] = [from, mine, theirs].map((tags) => tags.split(' ').filter(Boolean))
  expect(join(was!, ours!, others!).value.join(' ')).toBe(joined)
})
