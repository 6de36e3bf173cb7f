/*
 * Checks how Sessions are ordered by a detail, and which details are offered for it.
 */
import { expect, test } from 'vitest'
import { sessionsByDetail, splitAttributes } from './sessions-by-detail'

const attributes = {
  S01: { role: 'designer' },
  S02: { role: ' ' },
  S03: { role: 'engineer', age: '40' },
  S04: { role: 'designer ' },
}
const sessions = Object.keys(attributes)

test('columns stand by the value of a detail, in the order in which it is first met', () => {
  expect(sessionsByDetail(sessions, attributes, 'role')).toEqual(['S01', 'S04', 'S03', 'S02'])
  expect(sessionsByDetail(sessions, attributes, '')).toEqual(sessions)
  expect(splitAttributes(sessions, attributes)).toEqual(['age', 'role'])
  expect(splitAttributes(['S02'], attributes)).toEqual([])
  // Every plain object inherits a `constructor`, so this fails if a lookup takes inherited
  // properties for details: only S04 has one of its own.
  const odd = { ...attributes, S04: { constructor: 'Site manager' } }
  expect(sessionsByDetail(sessions, odd, 'constructor')).toEqual(['S04', 'S01', 'S02', 'S03'])
})
