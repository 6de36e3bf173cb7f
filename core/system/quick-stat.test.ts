/*
 * Tries both limits of `whileQuick` with busy loops in place of disk work.
 */
import { expect, test } from 'vitest'
import { whileQuick } from './quick-stat'

const work = (ms: number) => {
  for (const end = performance.now() + ms; performance.now() < end; );
}

test('a slow drive holds up nobody for long, and a long list lets others in', async () => {
  const quick = whileQuick(1)
  let atOnce = 0
  for (let look = 0; look < 20; look++)
    await quick(
      '/a',
      () => {
        // Counted as 10 ms at most, so the average goes 0.5, 0.975, 1.43: after three looks it is
        // over 1 and the others go `later`.
        work(12)
        atOnce++
      },
      async () => {},
    )
  expect(atOnce).toBeLessThan(10)

  let turns = 0
  const timer = setInterval(() => turns++, 1)
  // Not slow, however often the system stops this program.
  const list = whileQuick(1000)
  // Some 100 ms of work, with a turn for the timer after about every 10.
  for (let look = 0; look < 200; look++)
    await list(
      '/a',
      () => work(0.5),
      async () => {},
    )
  clearInterval(timer)
  expect(turns).toBeGreaterThan(3)
})
