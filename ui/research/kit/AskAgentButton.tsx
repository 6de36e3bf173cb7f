import { AgentGlyph } from '../../kit/AgentGlyph'
import { Button } from '../../kit/Button'
import type { AgentBridge } from '../../kit/view'

interface AskAgentButtonProps {
  agent: Pick<AgentBridge, 'ready' | 'connect'>
  /** Puts a reference into the agent's input; see `shell/agents/agent-reference.ts`. */
  onAsk(): void
  /** The letter that does the same. */
  shortcut?: string
  className?: string
}

/** Asks the agent about what it stands beside, or offers to connect one. */
export function AskAgentButton({ agent, onAsk, shortcut, className }: AskAgentButtonProps) {
  const look = { kind: 'quiet', small: true, ...(className && { className }) } as const
  if (!agent.ready) {
    const title = 'Start an agent in the terminal to ask it about this'
    return (
      <Button {...look} title={title} onClick={agent.connect}>
        Connect an agent
      </Button>
    )
  }
  const key = shortcut?.toUpperCase()
  return (
    <Button
      {...look}
      {...(key && { shortcut: key })}
      title={`Put a reference to this in the agent's input${key ? ` (${key})` : ''}`}
      onClick={onAsk}
    >
      <AgentGlyph /> Ask agent
    </Button>
  )
}
