import type { TerminalTab } from '../terminal/open-terminals'

/** Why no agent runs, and the way on. */
export type AgentBar =
  | { kind: 'stopped'; tab: number; agent: string }
  | { kind: 'start'; agent: string }
  | { kind: 'setup' }

interface Situation {
  /** The window follows a running agent. */
  running: boolean
  /** Agents are being looked for, or one is on its way. */
  unsettled: boolean
  /** The preferred agent, when it is installed. */
  startable: string | undefined
}

export function agentBar(
  tabs: readonly TerminalTab[],
  { running, unsettled, startable }: Situation,
): AgentBar | null {
  const agents = tabs.filter(({ agentId }) => agentId !== null)
  if (running || unsettled || agents.some(({ agentStopped }) => !agentStopped)) return null
  const last = agents.at(-1)
  if (last?.agentId) return { kind: 'stopped', tab: last.id, agent: last.agentId }
  return startable ? { kind: 'start', agent: startable } : { kind: 'setup' }
}
