/*
 * Checks that reloaded data takes over old objects where nothing changed, and the new value where
 * something did.
 */
import { expect, test } from 'vitest'
import { keepEqual } from './keep-equal'

test('parts that are equal keep their identity', () => {
  const old = {
    notes: [
      { id: 1, tags: ['a'] },
      { id: 2, tags: [] },
    ],
    title: 'S01',
  }
  // The clone shares no object with `old`, so `toBe` passes only if `old` itself comes back.
  expect(keepEqual(old, structuredClone(old))).toBe(old)

  const now = keepEqual(old, {
    notes: [
      { id: 1, tags: ['a'] },
      { id: 2, tags: ['b'] },
    ],
    title: 'S01',
  })
  expect(now).toEqual({
    notes: [
      { id: 1, tags: ['a'] },
      { id: 2, tags: ['b'] },
    ],
    title: 'S01',
  })
  expect(now.notes[0]).toBe(old.notes[0])
  expect(now.notes[1]).not.toBe(old.notes[1])
})

test.each([
  [{ a: undefined }, { b: undefined }],
  [[1, 2], [1]],
  [[], {}],
  [null, { a: 1 }],
  [{ a: 1 }, null],
])('%o does not stand in for %o', (old, now) => {
  // `toEqual` would skip undefined keys and let `{ a: undefined }` pass for `{ b: undefined }`.
  expect(keepEqual<unknown>(old, now)).toStrictEqual(now)
})
