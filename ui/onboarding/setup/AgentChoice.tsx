/*
 * Shows one agent as a card: a radio button, its state in words and, when the agent is not found,
 * an install guide that folds out. The state is worked out from agent.path and detecting on each
 * render, while the selection belongs to the caller and changes through onSelect. Only the open
 * guide and the copied label are remembered here.
 */
import { useState } from 'react'
import type { KnownAgent } from '../../../app/bridge/channels'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { StateDot } from '../../kit/states'

/**
 * Keyed by the agent's id type, so a new id does not compile until it has initials here.
 */
const INITIALS: Record<KnownAgent['id'], string> = { claude: 'cc', codex: 'cx', gemini: 'gm' }

/**
 * Drops " CLI" only at the very end: "Gemini CLI" gives "Gemini", and a name without that ending
 * comes back as it was.
 */
export const shortName = ({ name }: Pick<KnownAgent, 'name'>): string => name.replace(/ CLI$/, '')

/** One agent: whether it is there, and how to install it if not. */
export function AgentChoice({
  agent,
  detecting,
  selected,
  onSelect,
}: {
  agent: KnownAgent
  detecting: boolean
  selected: boolean
  onSelect(): void
}) {
  const [guide, setGuide] = useState(false)
  // Set once the copy has succeeded and not reset afterwards; a failed copy leaves the button
  // reading "Copy".
  const [copied, setCopied] = useState(false)
  // A known path outweighs detecting: an agent with a path reads "Installed" and can be selected
  // even while a check is running.
  const installed = agent.path !== null
  // Waits for the check to end, so the install guide is not offered for an agent that may still
  // turn up.
  const missing = !installed && !detecting
  const state = installed ? 'ok' : detecting ? 'busy' : 'off'
  const looks = installed ? 'Installed' : detecting ? 'Checking…' : 'Not found'
  return (
    <div className="qm-agent-card" data-selected={selected} data-missing={missing}>
      <label>
        <input
          type="radio"
          name="onb-agent"
          aria-label={shortName(agent)}
          checked={selected}
          disabled={!installed}
          onChange={onSelect}
        />
        <span className="qm-setup-tile qm-mono">{INITIALS[agent.id]}</span>
        <span className="qm-agent-words">
          <strong>{shortName(agent)}</strong>
          <span className="qm-quiet-text">
            <StateDot state={state} /> {looks} · {agent.signsIn}
          </span>
        </span>
      </label>
      {missing && (
        <button
          type="button"
          className="qm-link"
          aria-expanded={guide}
          onClick={() => setGuide(!guide)}
        >
          Install guide
        </button>
      )}
      {missing && guide && (
        <div className="qm-agent-guide">
          <p className="qm-quiet-text">Run this in Terminal, then Scan again:</p>
          <div>
            <code className="qm-selectable">{agent.install}</code>
            <Button
              small
              kind="quiet"
              onClick={() =>
                quillmoor.agents.copyInstall(agent.id).then(
                  () => setCopied(true),
                  () => {},
                )
              }
            >
              {copied ? 'Copied' : 'Copy'}
            </Button>
            <Button
              small
              kind="quiet"
              onClick={() => quillmoor.agents.openDocs(agent.id).catch(() => {})}
            >
              Guide
            </Button>
          </div>
        </div>
      )}
    </div>
  )
}
