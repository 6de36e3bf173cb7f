/*
 * Checks shareText at exact halves: 23, 11 and 1 of 40 are 57.5, 27.5 and 2.5 percent.
 */
import { expect, test } from 'vitest'
import { shareText } from './num'

test('the half of a percent is rounded up, as in tables and charts', () => {
  const shares = [23, 11, 1, 40].map((n) => shareText(n, 40))
  expect(shares).toEqual(['58%', '28%', '3%', '100%'])
})
