/*
 * Counts how often the wrapped work really runs when calls overlap, and when the first run fails.
 */
import { expect, test } from 'vitest'
import { oneAtATime } from './one-at-a-time'

test('a burst of requests runs the work twice, and the last answer is current', async () => {
  let state = 0
  let runs = 0
  let seen = -1
  const load = oneAtATime(async () => {
    runs++
    const read = state
    await new Promise((done) => setTimeout(done, 5))
    seen = read
  })
  const asked: Promise<void>[] = []
  // The call at 0 starts at once and reads 0; the other 99 share one waiting run, which starts
  // after the loop and reads 100.
  for (; state < 100; state++) asked.push(load())
  await Promise.all(asked)
  expect([runs, seen]).toEqual([2, 100])

  await load()
  expect(runs).toBe(3)
})

test('a failed run still lets the waiting one go', async () => {
  let runs = 0
  const load = oneAtATime(async () => {
    if (++runs === 1) throw new Error('no')
  })
  // `allSettled`, as the first rejection would make `Promise.all` throw before the second is
  // looked at.
  const [first, second] = await Promise.allSettled([load(), load()])
  expect([first.status, second.status, runs]).toEqual(['rejected', 'fulfilled', 2])
})
