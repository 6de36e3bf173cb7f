import { setTimeout as wait } from 'node:timers/promises'
import { isDeepStrictEqual } from 'node:util'
import type { App } from '../app'
import { defaultShell } from '../terminals/shell'
import { agentActivity } from './agent-activity'
import { agentStatus } from './agent-status'

const POLL_MS = 500
/** A status without its line is better than one that comes late. */
const ACTIVITY_MS = 1000

/** Keeps `app.agentStatus` current and tells the page each time it changes. */
export function watchAgentStatus(app: App): void {
  let looking = false
  let followed: { terminal: number; since: number } | null = null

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
  setInterval(() => {
    if (looking) return
    looking = true
    look().finally(() => {
      looking = false
    })
  }, POLL_MS).unref()
}
