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
  /** The agent that waits until the researcher has agreed to what it goes by here now. */
  waits: string | null
  /** Another Workspace is open: its terminals come up. */
  reset(): void
}

/** The one starter of the window, and what shows of its work. */
export function useAgentStart(surroundings: Surroundings): AgentStart {
  const latest = useLatest(surroundings)
  const [starting, setStarting] = useState(true)
  const [failed, setFailed] = useState<string | null>(null)
  const [waits, setWaits] = useState<string | null>(null)
  const [opening, setOpening] = useState(0)
  const starter = useMemo(
    () =>
      new AgentStarter(() => latest.current, {
        starting: setStarting,
        failed: setFailed,
        waits: setWaits,
      }),
    [latest],
  )

  const root = surroundings.workspace?.root
  // biome-ignore lint/correctness/useExhaustiveDependencies: each opening counts, also of the same folder
  useEffect(() => {
    if (root !== undefined) starter.startWithWorkspace()
  }, [root, opening, starter])

  const running = surroundings.agents.status.agentId
  useEffect(() => {
    if (running !== null) starter.agentRuns()
  }, [running, starter])

  useEffect(() => quillmoor.agents.onExited((_, tab) => starter.agentEnded(tab)), [starter])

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
    waits,
    reset: () => setOpening(starter.reset()),
  }
}
