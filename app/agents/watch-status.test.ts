/*
 * Runs the status watcher on fake timers with a hand-made app, and counts the calls of `activity`
 * as looks.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { App } from '../app'
import { AGENT_OFF } from '../bridge/channels'
import type { TerminalActivity } from '../terminals/terminal-host'
import { watchAgentStatus } from './watch-status'

afterEach(() => void vi.useRealTimers())

test('terminals are looked at while they stir or an agent works, and then left alone', async () => {
  vi.useFakeTimers()
  let stir = () => {}
  let terminals: TerminalActivity[] = []
  const activity = vi.fn(() => terminals)
  const app = {
    agentStatus: AGENT_OFF,
    push: () => undefined,
    terminals: {
      activity,
      onActivity(listener: () => void) {
        // `watchAgentStatus` hands its listener in here; until it has run, `stir` does nothing.
        stir = listener
      },
    },
  } as unknown as App
  const looksWithin = async (ms: number) => {
    activity.mockClear()
    await vi.advanceTimersByTimeAsync(ms)
    return activity.mock.calls.length
  }
  watchAgentStatus(app)
  expect(await looksWithin(60_000)).toBe(0)

  // It comes up for ten seconds without a word.
  terminals = [{ id: 1, launchedAgentId: 'claude', foreground: 'claude', lastWorkAt: 0 }]
  stir()
  await looksWithin(10_000)
  expect(app.agentStatus.state).toBe('busy')
  terminals = [{ ...terminals[0]!, lastWorkAt: Date.now() }]
  stir()
  await looksWithin(3000)
  expect(app.agentStatus.state).toBe('idle')
  // The last stir was 3000 ms ago and looks go on until 5000 ms after it, so these 5000 ms carry
  // the clock past the last one before the quiet minute is counted.
  await looksWithin(5000)
  expect(await looksWithin(60_000)).toBe(0)
})
