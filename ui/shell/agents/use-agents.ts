/*
 * Finds the agents on this machine and follows the one that runs. A look asks the bridge for the
 * detected agents and the preferred one. Its result becomes state as long as no newer look has
 * begun, and from that state the sorted list and the primary agent are derived. Two refs hold the
 * newest look and the one still under way, so callers can join a look instead of starting another.
 * Status arrives on its own by push and is also spoken.
 */
import { useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { AGENT_OFF, type AgentStatus, type KnownAgent } from '../../../app/bridge/channels'
import { quillmoor } from '../../bridge/quillmoor'
import { say } from '../../kit/say'
import { usePushed } from '../../kit/use-pushed'
import type { Agents } from './agent-desk'

export interface Found {
  all: readonly KnownAgent[]
  preferred: string | null
}

export interface AgentsHandle extends Agents {
  /** What the look under way finds, else what a new one does. */
  look(): Promise<Found>
  /** What the newest look finds or found: `all` shows it a moment later. */
  newest(): Promise<Found>
}

const none = () => []

async function lookAround(): Promise<Found> {
  const { detect, known, preferred } = quillmoor.agents
  // Neither half can reject: a failed detection falls back to the known agents, then to an empty
  // list, and a failed preference to null. So a look that has begun ends with a result, and
  // `underWay` is cleared.
  const [all, chosen] = await Promise.all([
    detect().catch(() => known().catch(none)),
    preferred().catch(() => null),
  ])
  return { all, preferred: chosen }
}

/** The researcher's agents, and what the one that runs is doing. */
export function useAgents(): AgentsHandle {
  const [found, setFound] = useState<Found | null>(null)
  const [known, setKnown] = useState<readonly KnownAgent[]>([])
  const status = usePushed(AGENT_OFF, quillmoor.agents.status, quillmoor.agents.onStatusChanged)
  useSpokenStatus(status, known)
  const newest = useRef<Promise<Found> | null>(null)
  const underWay = useRef<Promise<Found> | null>(null)

  const lookAgain = useCallback(() => {
    const look = lookAround().then((now) => {
      // A look overtaken by a newer one still answers its own callers but leaves the state and
      // `underWay` alone, so a slow old result can't replace a fresh one.
      if (newest.current === look) {
        underWay.current = null
        setFound(now)
      }
      return now
    })
    newest.current = look
    underWay.current = look
    return look
  }, [])

  useEffect(() => {
    quillmoor.agents.known().then(setKnown, () => {})
    lookAgain()
  }, [lookAgain])

  return useMemo(() => {
    const { all = null, preferred = null } = found ?? {}
    // The preferred agent comes first and the rest keep their order: with b preferred, a, b, c
    // becomes b, a, c. `filter` makes the copy that `sort` reorders, so the list in state stays as
    // it was.
    const installed = (all ?? [])
      .filter(({ path }) => path)
      .sort((a, b) => Number(b.id === preferred) - Number(a.id === preferred))
    return {
      all,
      known,
      installed,
      status,
      primary: all?.find(({ id }) => id === status.agentId) ?? installed[0] ?? null,
      preferred,
      // Starts a new look even while one is under way, unlike `look`, which joins it.
      recheck: async () => (await lookAgain()).all,
      look: () => underWay.current ?? lookAgain(),
      newest: () => newest.current ?? lookAgain(),
    }
  }, [found, known, status, lookAgain])
}

/** Whoever doesn't see the status bar hears that the agent is done, or asks something. */
function useSpokenStatus({ state, agentId }: AgentStatus, known: readonly KnownAgent[]): void {
  const before = useRef(state)
  useEffect(() => {
    // Read before the ref is overwritten. When the effect runs again because `known` arrived, the
    // ref already says idle, so nothing is said twice.
    const worked = before.current === 'busy'
    before.current = state
    const name = known.find(({ id }) => id === agentId)?.name ?? 'The agent'
    if (worked && state === 'idle') say(`${name} waits for you`)
  }, [state, agentId, known])
}
