/*
 * Draws two bars for the terminal pane, one for a failed start and one for when no agent runs.
 * Neither acts itself: a click goes to the handler passed in.
 */
import { Button, IconButton } from '../../kit/Button'
import { Notice } from '../../kit/states'
import type { AgentBar } from './agent-bar'

/** In the terminal pane, after an agent couldn't be started. */
export const AgentFailed = ({
  name,
  onSetup,
  onDismiss,
}: {
  name: string
  onSetup(): void
  onDismiss(): void
}) => (
  <Notice tone="danger">
    <span>Quillmoor couldn't start {name}.</span>
    <Button small kind="primary" onClick={onSetup}>
      Set up agent
    </Button>
    <IconButton icon="close" size={14} label="Dismiss" onClick={onDismiss} />
  </Notice>
)

interface NoAgentBarProps {
  bar: AgentBar
  nameOf(agent: string): string
  onRestart(tab: number): void
  onStart(agent: string): void
  onSetup(): void
}

/** Why no agent runs, and one button that changes it. */
export function NoAgentBar({ bar, nameOf, onRestart, onStart, onSetup }: NoAgentBarProps) {
  // Text, label and action are chosen together, so the button can't promise one thing and do
  // another. Kind 'stopped' restarts by tab, 'start' goes by agent, and what is neither leads to
  // the set-up.
  const [text, label, act] =
    bar.kind === 'stopped'
      ? [`${nameOf(bar.agent)} stopped.`, 'Restart', () => onRestart(bar.tab)]
      : bar.kind === 'start'
        ? ['No agent running.', `Start ${nameOf(bar.agent)}`, () => onStart(bar.agent)]
        : ['No agent set up.', 'Set up an agent', onSetup]
  return (
    <Notice tone="warning">
      <span>{text}</span>
      <Button small onClick={act}>
        {label}
      </Button>
    </Notice>
  )
}
