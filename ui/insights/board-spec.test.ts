/*
 * Checks that toggling values one after another adds and removes them, and when filters count as
 * none.
 */
import { expect, test } from 'vitest'
import { isUnfiltered, NO_BOARD_FILTERS, toggledAttribute } from './board-spec'

test('an attribute whose last value goes filters nothing', () => {
  const one = toggledAttribute({}, 'role', 'admin')
  const two = toggledAttribute(one, 'role', 'founder')
  expect(two).toEqual({ role: ['admin', 'founder'] })
  expect(toggledAttribute(two, 'role', 'admin')).toEqual({ role: ['founder'] })
  expect(toggledAttribute(one, 'role', 'admin')).toEqual({})
  expect(isUnfiltered({ ...NO_BOARD_FILTERS, attributes: one })).toBe(false)
  // A key alone filters nothing: only the values under it count.
  expect(isUnfiltered({ ...NO_BOARD_FILTERS, attributes: { role: [] } })).toBe(true)
})
