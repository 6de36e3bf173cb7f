import { expect, onTestFinished, test, vi } from 'vitest'
import type { Session } from './connection'
import { endWhenHung } from './hung-page'

test('a page may take its time to come up, but not to answer from then on', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const sent: string[] = []
  let answer = () => {}
  const send = (method: string, params?: { awaitPromise?: boolean }) => {
    sent.push(method)
    return new Promise<void>((resolve) => {
      if (!params?.awaitPromise) answer = resolve
    })
  }
  const watch = endWhenHung({ send } as unknown as Session)
  onTestFinished(watch.stop)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(sent).not.toContain('Page.crash')
  answer()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(sent).toContain('Page.crash')
})
