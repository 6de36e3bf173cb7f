import { setTimeout as wait } from 'node:timers/promises'
import { isDeepStrictEqual } from 'node:util'
import type { App } from '../app'
import { defaultShell } from '../terminals/shell'
import { agentActivity } from './agent-activity'
import { agentStatus } from './agent-status'

const POLL_MS = 500
/** The first look, after nobody had to look for a while. */
const SOON_MS = 100
/** A program comes to the front of a terminal, or leaves it, within this of the last words there. */
const CALM_MS = 5000
/** A status without its line is better than one that comes late. */
const ACTIVITY_MS = 1000

/**
 * Keeps `app.agentStatus` current and tells the page each time it changes. Where the terminals are
 * quiet and no agent works, nobody looks: the app lies open all day.
 */
export function watchAgentStatus(app: App): void {
  let followed: { terminal: number; since: number } | null = null
  let stirredAt = 0
  let isPlanned = false

  const look = async () => {
    const now = Date.now()
    const next = agentStatus(app.terminals.activity(), defaultShell(), now, app.agentStatus)
    const { terminalId } = next
    if (terminalId === null) followed = null
    else if (terminalId !== followed?.terminal) followed = { terminal: terminalId, since: now }
    if (next.state === 'busy' && app.workspace && followed)
      next.activity = await Promise.race([
        agentActivity(app.workspace, followed.since).catch(() => null),
        wait(ACTIVITY_MS, null, { ref: false }),
      ])
    if (isDeepStrictEqual(next, app.agentStatus)) return
    app.agentStatus = next
    app.push('agents:statusChanged', next)
  }
  const lookIn = (ms: number) => {
    if (isPlanned) return
    isPlanned = true
    setTimeout(async () => {
      await look().finally(() => {
        isPlanned = false
        const isWorking = app.agentStatus.state === 'busy'
        if (isWorking || Date.now() - stirredAt < CALM_MS) lookIn(POLL_MS)
      })
    }, ms).unref()
  }
  app.terminals.onActivity(() => {
    stirredAt = Date.now()
    lookIn(SOON_MS)
  })
}
