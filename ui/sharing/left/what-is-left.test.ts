/*
 * Pins the wording of whatIsLeft for a single Session and for a list too long to name in full.
 */
import { expect, test } from 'vitest'
import { whatIsLeft } from './what-is-left'

const left = (name: string, by: string) => ({
  folder: name,
  name,
  by,
  recordings: [`${name}/recording.mp4`],
  isUsed: false,
})

// Five Sessions are over the limit of three names, so two become “others”. Mo has another deleter,
// which turns “Ben” into “Your team”.
test.each([
  [
    [left('Kim', 'Ben')],
    'Ben deleted the Session “Kim”. The recording is still on this Mac; Sync leaves it out.',
  ],
  [
    ['Kim', 'Lee', 'Mo', 'Ray', 'Sue'].map((name) => left(name, name === 'Mo' ? 'Ana' : 'Ben')),
    'Your team deleted the Sessions “Kim”, “Lee”, “Mo” and 2 others. The recordings are still on this Mac; Sync leaves them out.',
  ],
])('what is left is told in words', (sessions, text) => {
  expect(whatIsLeft(sessions)).toBe(text)
})
