/*
 * Checks `endWhenHung` against a fake session, while a fake clock moves the time on. Each test
 * decides when the page answers, then looks for `Page.crash` among the commands sent.
 */
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Session } from './connection'

// The fake clock leaves this one alone.
vi.mock('node:timers/promises', () => ({
  setTimeout: (ms: number, _: unknown, { signal }: { signal?: AbortSignal }) =>
    new Promise<void>((resolve, reject) => {
      // This global is looked up at each call, so the fake clock rules these waits too.
      setTimeout(resolve, ms)
      signal?.addEventListener('abort', reject)
    }),
}))
// Other files' tests have loaded the real one, and go on with that.
vi.resetModules()
afterAll(() => void vi.resetModules())

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** Watches a page that answers what `answers` says, and gives what it was asked. */
async function watched(answers: (isInput: boolean) => Promise<void>) {
  const { endWhenHung } = await import('./hung-page')
  const sent: string[] = []
  const send = (method: string, params?: { awaitPromise?: boolean }) => {
    sent.push(method)
    // Only the question that waits for input sets `awaitPromise`, which tells the two kinds apart.
    return answers(Boolean(params?.awaitPromise))
  }
  endWhenHung({ send } as unknown as Session)
  return sent
}

test('a page may take its time to come up, but not to answer from then on', async () => {
  let answer = () => {}
  const sent = await watched(
    (isInput) =>
      new Promise((resolve) => {
        if (!isInput) answer = resolve
      }),
  )
  // This is still the first question, which has no limit.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(sent).not.toContain('Page.crash')
  answer()
  // The page is asked again at once, and five looks of 1500 ms end it after 7.5 seconds.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(sent).toContain('Page.crash')
})

test('a page that rests is asked again as soon as a key comes', async () => {
  let hangs = false
  let press = () => {}
  const sent = await watched(
    (isInput) =>
      new Promise((resolve) => {
        if (isInput) press = resolve
        else if (!hangs) resolve()
      }),
  )
  await vi.advanceTimersByTimeAsync(4000)
  hangs = true
  press()
  // After the key come 1.5 seconds of waiting and 7.5 of looks, 9 in all. Without the key, the
  // page would have rested for 30 seconds before the next question.
  await vi.advanceTimersByTimeAsync(10_000)
  expect(sent).toContain('Page.crash')
})
