import { Button } from '../../kit/Button'
import { Notice } from '../../kit/states'
import type { TerminalTab } from '../terminal/open-terminals'

/** The reason, and the way on. */
export type AgentBar =
  | { kind: 'waits'; agent: string; isRestart: boolean }
  | { kind: 'stopped'; tab: number; agent: string }
  | { kind: 'start'; agent: string }
  | { kind: 'setup' }

interface Situation {
  /** The window follows a running agent. */
  running: boolean
  /** Agents are being looked for, or one is on its way. */
  unsettled: boolean
  /** The agent that waits until the researcher has agreed to what it goes by here now. */
  waits: string | null
  /** The preferred agent, when it is installed. */
  startable: string | undefined
}

/** Null while an agent is on its way, or runs and no other waits to take its place. */
export function agentBar(
  tabs: readonly TerminalTab[],
  { running, unsettled, waits, startable }: Situation,
): AgentBar | null {
  if (unsettled) return null
  const agents = tabs.filter(({ agentId }) => agentId !== null)
  const last = agents.at(-1)
  if (waits !== null) return { kind: 'waits', agent: waits, isRestart: last?.agentId === waits }
  if (running || agents.some(({ agentStopped }) => !agentStopped)) return null
  if (last?.agentId) return { kind: 'stopped', tab: last.id, agent: last.agentId }
  return startable ? { kind: 'start', agent: startable } : { kind: 'setup' }
}

interface NoAgentBarProps {
  bar: AgentBar
  nameOf(agent: string): string
  onGoOn(): void
  onRestart(tab: number): void
  onStart(agent: string): void
  onSetup(): void
}

/** Tells why no agent runs, with one button that changes it. */
export function NoAgentBar(props: NoAgentBarProps) {
  const [text, label, act] = wordsOf(props)
  return (
    <Notice tone="warning">
      <span>{text}</span>
      {/* The second press of a double click would agree to what nobody has read yet. */}
      <Button small onClick={({ detail }) => detail < 2 && act()}>
        {label}
      </Button>
    </Notice>
  )
}

function wordsOf({ bar, nameOf, ...on }: NoAgentBarProps): [string, string, () => void] {
  switch (bar.kind) {
    case 'waits':
      return [
        'What agents may do here has changed, perhaps through somebody else.',
        bar.isRestart ? 'Restart' : `Start ${nameOf(bar.agent)}`,
        on.onGoOn,
      ]
    case 'stopped':
      return [`${nameOf(bar.agent)} stopped.`, 'Restart', () => on.onRestart(bar.tab)]
    case 'start':
      return ['No agent running.', `Start ${nameOf(bar.agent)}`, () => on.onStart(bar.agent)]
    case 'setup':
      return ['No agent set up.', 'Set up an agent', on.onSetup]
  }
}
