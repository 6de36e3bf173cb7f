/*
 * Checks the three wordings of a moment against a fixed noon, 1 March 2026, so that the day of the
 * run doesn't matter. The patterns allow a missing leading zero and either separator, since the
 * formatters follow the machine's locale.
 */
import { expect, test } from 'vitest'
import { when, whenInSentence, whenLately } from './when'

const now = new Date(2026, 2, 1, 12)
const today = new Date(2026, 2, 1, 9, 5)
/**
 * Months count from 0: this is 28 February, the day before `now`.
 */
const yesterday = new Date(2026, 1, 28, 9, 5)
const before = new Date(2026, 1, 27, 9, 5)

test('the day is said only when it isn’t today', () => {
  expect(when(today.toISOString(), now)).toMatch(/^0?9[:.]05/)
  expect(when(yesterday.toISOString(), now)).toMatch(/28.*, 0?9[:.]05/)
  expect(whenInSentence(today.toISOString(), now)).toMatch(/^today at 0?9[:.]05/)
  expect(whenInSentence(yesterday.toISOString(), now)).toMatch(/28.* at 0?9[:.]05/)
})

test('what happened lately can be from yesterday, across the end of a month', () => {
  const lately = (at: Date) => whenLately(at.getTime(), now.getTime())
  expect(lately(today)).toMatch(/^0?9[:.]05/)
  expect(lately(yesterday)).toMatch(/^yesterday 0?9[:.]05/)
  expect(lately(before)).toMatch(/27.* 0?9[:.]05/)
})
