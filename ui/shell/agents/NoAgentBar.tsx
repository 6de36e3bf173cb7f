import { Button } from '../../kit/Button'
import { Notice } from '../../kit/states'
import type { TerminalTab } from '../terminal/open-terminals'

/** The reason, and the way on. */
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

/** Null while an agent runs or is on its way. */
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

interface NoAgentBarProps {
  bar: AgentBar
  /** One would run, but for settings that may be somebody else's. */
  heldBack: boolean
  nameOf(agent: string): string
  onRestart(tab: number): void
  onStart(agent: string): void
  onSetup(): void
}

const HELD_BACK = 'What agents may do here has changed, perhaps through somebody else.'

/** Tells why no agent runs, with one button that changes it. */
export function NoAgentBar({
  bar,
  heldBack,
  nameOf,
  onRestart,
  onStart,
  onSetup,
}: NoAgentBarProps) {
  const [text, label, act] =
    bar.kind === 'stopped'
      ? [`${nameOf(bar.agent)} stopped.`, 'Restart', () => onRestart(bar.tab)]
      : bar.kind === 'start'
        ? ['No agent running.', `Start ${nameOf(bar.agent)}`, () => onStart(bar.agent)]
        : ['No agent set up.', 'Set up an agent', onSetup]
  return (
    <Notice tone="warning">
      <span>{heldBack && bar.kind !== 'setup' ? HELD_BACK : text}</span>
      <Button small onClick={act}>
        {label}
      </Button>
    </Notice>
  )
}
