/*
 * Drives `agentReady` with a fake bridge and fake timers, from scripts of events written as short
 * strings. `wait` collects the listeners that `agentReady` registers, calls them in the order of
 * the script and then lets 30 seconds pass, so an end brought about by an event can be told from
 * one brought about by the timer.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { AGENT_OFF, type AgentStatus } from '../../../app/bridge/channels'
import { agentReady } from './agent-ready'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

type Listener = (...args: unknown[]) => void

/** `idle 2`: the status now follows terminal 2, which waits; `exit 2`: its process ended. */
async function wait(events: string, before = 'off') {
  const listeners = new Map<string, Listener[]>()
  const on = (name: string) => (listener: Listener) => {
    listeners.set(name, [...(listeners.get(name) ?? []), listener])
    return () => {}
  }
  const bridge = {
    agents: {
      onStatusChanged: on('status'),
      onLaunchFailed: on('launchFailed'),
      onExited: on('exited'),
    },
    terminal: { onExit: on('exit') },
  } as unknown as Parameters<typeof agentReady>[0]
  const status = (text: string): AgentStatus => {
    // “off” carries no id, so `Number(undefined)` gives NaN and the terminal becomes null.
    const [state, id] = text.split(' ')
    return { ...AGENT_OFF, state: state as AgentStatus['state'], terminalId: Number(id) || null }
  }
  let how: string | undefined
  agentReady(bridge, 2, status(before)).then((end) => {
    how = end
  })
  for (const event of events.split(', ').filter(Boolean)) {
    const [name = '', id] = event.split(' ')
    if (listeners.has(name)) {
      const args = name === 'exit' ? [Number(id), 0] : ['codex', Number(id)]
      for (const listener of listeners.get(name) ?? []) listener(...args)
    } else for (const listener of listeners.get('status') ?? []) listener(status(event))
    // Lets the `then` callback above run, so `how` is already set when `early` is read after the
    // last event.
    await Promise.resolve()
  }
  const early = how
  await vi.advanceTimersByTimeAsync(30_000)
  return early ?? `${how}, after 30 s`
}

test.each([
  ['busy 2, idle 2', 'ready'],
  // With another idle agent the status turns back to that one.
  ['busy 2, idle 1', 'ready'],
  ['idle 1', 'timeout, after 30 s'],
  ['busy 2', 'timeout, after 30 s'],
  ['launchFailed 2', 'failed'],
  ['exited 2', 'failed'],
  // Another Workspace was opened.
  ['exit 1, exit 2', 'failed'],
])('after %s an agent in terminal 2 is %s', async (events, how) => {
  expect(await wait(events)).toBe(how)
})

// The status stays at busy in terminal 1, so at the timeout `agentReady` has seen nothing of
// terminal 2 and answers ready instead of timeout.
test('behind an agent at work nobody can say that it didn’t start', async () => {
  expect(await wait('', 'busy 1')).toBe('ready, after 30 s')
})
