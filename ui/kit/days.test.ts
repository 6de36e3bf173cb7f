/*
 * Checks that years typed as 00YY gain a century and others stay.
 */
import { expect, test } from 'vitest'
import { wholeYear } from './days'

test.each([
  ['0026-04-06', '2026-04-06'],
  ['0098-12-01', '1998-12-01'],
  ['0202-01-01', '0202-01-01'],
])('a day typed as %s is %s', (typed, day) => {
  expect(wholeYear(typed)).toBe(day)
})
