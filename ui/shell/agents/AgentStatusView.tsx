import { useEffect, useState } from 'react'
import type { AgentStatus } from '../../../app/bridge/channels'
import { StateDot } from '../../kit/states'
import type { Agents } from './agent-desk'
import './agents.css'

/** What the followed agent is doing, in words; null when none runs. */
function agentStateText(
  { state, activity }: Pick<AgentStatus, 'state' | 'activity'>,
  elapsed: string | null,
): string | null {
  if (state === 'idle') return 'Waiting for you'
  if (state !== 'busy') return null
  return activity || (elapsed ? `Working · ${elapsed}` : 'Working')
}

/** Time since then as `m:ss`, also after an hour; null without a start. */
function useElapsed(since: number | null): string | null {
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    if (since === null) return
    const timer = setInterval(() => setNow(Date.now()), 1000)
    return () => clearInterval(timer)
  }, [since])
  if (since === null) return null
  const seconds = Math.max(0, Math.floor((now - since) / 1000))
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`
}

const DOTS = { busy: 'busy', idle: 'ok', off: 'off' } as const

/** Which agent runs and what it is doing, or the way to one. */
export function AgentStatusView({
  agents: { all, installed, primary, status },
  compact = false,
  onConnect,
}: {
  agents: Agents
  /** In the terminal pane, where there is little room. */
  compact?: boolean
  /** Absent where something beside it leads to an agent. */
  onConnect?: () => void
}) {
  const text = agentStateText(status, useElapsed(status.busySince))
  const running = all?.find(({ id }) => id === status.agentId)
  return (
    <span className="qm-agent-status" title={running && `${running.name} is running in a terminal`}>
      <StateDot state={DOTS[status.state]} />
      <span className="qm-mono">{(running ?? primary)?.command ?? 'agent'}</span>
      {text && (
        <span className="qm-cut" title={text}>
          {text}
        </span>
      )}
      {status.state === 'off' &&
        (all === null ? (
          <span>checking…</span>
        ) : !onConnect ? (
          <span>off</span>
        ) : (
          <button type="button" onClick={onConnect}>
            {installed.length === 0
              ? 'Connect an agent'
              : compact
                ? 'off'
                : 'Not connected · Connect'}
          </button>
        ))}
    </span>
  )
}
