import { useEffect, useMemo, useRef, useState } from 'react'
import { quillmoor } from '../../bridge/quillmoor'
import * as rules from './open-terminals'
import { disposeTerminal } from './screens'

export interface TerminalActions {
  /** As they are now, not as last drawn. */
  now(): rules.OpenTerminals
  /** In front of all, or in the place of a terminal that it replaces. */
  add(terminal: Pick<rules.TerminalTab, 'id' | 'title' | 'agentId'>, replace?: number): void
  select(id: number): void
  /** The agent in it has come up. */
  agentUp(id: number): void
  /** Ends its process too. */
  close(id: number): void
  /** The main process has ended them all. */
  reset(): void
}

/** The terminals of the open Workspace. */
export function useTerminals(): [rules.OpenTerminals, TerminalActions] {
  const [tabs, setTabs] = useState(rules.noTerminals)
  const now = useRef(rules.noTerminals)

  const [actions, change] = useMemo(() => {
    const change = (next: rules.OpenTerminals) => {
      now.current = next
      setTabs(next)
    }
    const actions: TerminalActions = {
      now: () => now.current,
      add(terminal, replace) {
        if (replace !== undefined) disposeTerminal(replace)
        change(rules.add(now.current, terminal, replace))
      },
      select: (id) => change({ ...now.current, front: id }),
      agentUp: (id) => change(rules.change(now.current, id, { agentUp: true })),
      close(id) {
        quillmoor.terminal.kill(id)
        disposeTerminal(id)
        change(rules.closeTerminalTab(now.current, id))
      },
      reset() {
        for (const { id } of now.current.open) disposeTerminal(id)
        change(rules.noTerminals)
      },
    }
    return [actions, change] as const
  }, [])

  useEffect(() => {
    const mark = (id: number, changes: Partial<rules.TerminalTab>) =>
      change(rules.change(now.current, id, changes))
    const stops = [
      quillmoor.terminal.onExit((id) => mark(id, { exited: true })),
      quillmoor.agents.onExited((_, id) => mark(id, { agentStopped: true })),
    ]
    return () => {
      for (const stop of stops) stop()
    }
  }, [change])
  return [tabs, actions]
}
