import { Button, IconButton } from '../../kit/Button'
import type { Agents } from './agent-desk'
import { AGENT_INTRO, AGENT_INTRO_TITLE } from './introduction'

/** On a Workspace's first opening: what the agent is for. */
export function MeetAgent({
  agents: { all, installed },
  onHello,
  onSetup,
  onClose,
}: {
  agents: Agents
  onHello(): void
  onSetup(): void
  onClose(): void
}) {
  const missing = all !== null && installed.length === 0
  return (
    <section className="qm-meet-agent" aria-label={AGENT_INTRO_TITLE}>
      <header>
        <h2>{AGENT_INTRO_TITLE}</h2>
        <IconButton icon="close" size={14} label="Close" onClick={onClose} />
      </header>
      <ol>
        {AGENT_INTRO.map(({ title, text }) => (
          <li key={title}>
            <strong>{title}</strong> {text}
          </li>
        ))}
      </ol>
      <Button kind="primary" disabled={all === null} onClick={missing ? onSetup : onHello}>
        {missing ? 'Set up an agent' : 'Say hello'}
      </Button>
    </section>
  )
}
