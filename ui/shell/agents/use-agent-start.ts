import { useEffect, useMemo, useState } from 'react'
import { quillmoor } from '../../bridge/quillmoor'
import { useLatest } from '../../kit/use-latest'
import { AgentStarter, type Surroundings } from './agent-starter'

export interface AgentStart {
  starter: AgentStarter
  starting: boolean
  /** Name of an agent that didn't start. */
  failed: string | null
  dismissFailure(): void
  /** An agent didn't start, as its settings here may be somebody else's. */
  heldBack: boolean
  /** Another Workspace is open: its terminals come up. */
  reset(): void
}

/** The one starter of the window, and what shows of its work. */
export function useAgentStart(surroundings: Surroundings): AgentStart {
  const latest = useLatest(surroundings)
  const [starting, setStarting] = useState(true)
  const [failed, setFailed] = useState<string | null>(null)
  const [heldBack, setHeldBack] = useState(false)
  const [opening, setOpening] = useState(0)
  const starter = useMemo(
    () =>
      new AgentStarter(() => latest.current, {
        starting: setStarting,
        failed: setFailed,
        heldBack: setHeldBack,
      }),
    [latest],
  )

  const root = surroundings.workspace?.root
  // biome-ignore lint/correctness/useExhaustiveDependencies: each opening counts, also of the same folder
  useEffect(() => {
    if (root !== undefined) starter.startWithWorkspace()
  }, [root, opening, starter])

  useEffect(
    () =>
      quillmoor.agents.onLaunchFailed((id) => {
        const { agents, onShowPane } = latest.current
        setFailed(agents.all?.find((agent) => agent.id === id)?.name ?? id)
        onShowPane()
      }),
    [latest],
  )
  return {
    starter,
    starting,
    failed,
    dismissFailure: () => setFailed(null),
    heldBack,
    reset: () => setOpening(starter.reset()),
  }
}
