/*
 * Lets the researcher pick one of the installed agents or go on without one, and shows whether R
 * was found. The agent lists come from the caller's handle, and the selection is worked out from
 * them on each render, so a new scan can change it. A click on a card only marks it here; the
 * caller hears of the choice through onUse, when one of the two buttons at the foot is pressed.
 * Scanning again refreshes the agents and R together.
 */
import { useState } from 'react'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { Icon } from '../../kit/icons/Icon'
import { StateDot } from '../../kit/states'
import { takeFocus } from '../../kit/take-focus'
import type { AgentsHandle } from '../../shell/agents/use-agents'
import { AgentChoice, shortName } from './AgentChoice'
import { Hint } from './Hint'
import { BackButton, Screen } from './Screen'
import './agent-step.css'

/**
 * Each line also serves as its React key, so no two may be the same.
 */
const AGENT_CAN = [
  'Read and write the files in this workspace',
  'Run skills like “Take session notes” or “Synthesise study”',
  'Draft notes, Findings and reports',
]

interface AgentStepProps {
  agents: AgentsHandle
  /**
   * The id the caller holds as the choice so far, or null. It need not be installed: it only
   * counts when it is found among the installed agents.
   */
  chosen: string | null
  /** Undefined until somebody has looked. */
  r: string | null | undefined
  /**
   * Run together with the agents' recheck; its answer comes back through r, not through the
   * promise.
   */
  onFindR(): Promise<unknown>
  /**
   * Gets null when the researcher goes on without an agent.
   */
  onUse(agent: string | null): void
  onBack(): void
}

/** Which agent works beside the researcher. Everything works without one. */
export function AgentStep({ agents, chosen, r, onFindR, onUse, onBack }: AgentStepProps) {
  // The card clicked during this visit. It starts as null, so the caller's choice shows until
  // something is clicked.
  const [picked, setPicked] = useState<string | null>(null)
  const [scanning, setScanning] = useState(false)
  const { installed } = agents
  // The click comes first, then the earlier choice, then the first installed agent. If "codex" was
  // clicked but a scan no longer finds it, the selection falls back to the chosen one. It is
  // undefined only when nothing is installed, and the primary button is disabled then.
  const selected =
    installed.find(({ id }) => id === picked) ??
    installed.find(({ id }) => id === chosen) ??
    installed[0]

  const scan = async () => {
    setScanning(true)
    // With allSettled a failure of one search neither stops the other nor skips the line below,
    // which would leave the button stuck at "Scanning…".
    await Promise.allSettled([agents.recheck(), onFindR()])
    setScanning(false)
  }

  // Focus goes to the use button when there is a selection and to "Continue without an agent" when
  // there is none. The keys change with it, so both buttons are mounted anew at that moment. While
  // agents.all is null the known agents are listed as being checked.
  return (
    <Screen
      side={
        <>
          <div className="qm-agent-can">
            <h2>Your agent can</h2>
            <ul>
              {AGENT_CAN.map((line) => (
                <li key={line}>
                  <Icon name="check" size={14} />
                  {line}
                </li>
              ))}
            </ul>
            <h2>How you stay in charge</h2>
            <p>Everything it writes is marked as the agent’s and can be undone in History.</p>
          </div>
          <Hint>
            Your agent’s AI provider sees what the agent reads. Use a plan your organisation
            approved for participant data.
          </Hint>
        </>
      }
      actions={
        <>
          <BackButton onPress={onBack} />
          <Button
            key={selected ? 'other' : 'only'}
            kind="quiet"
            ref={selected ? undefined : takeFocus}
            onClick={() => onUse(null)}
          >
            Continue without an agent
          </Button>
          <Button
            key={selected ? 'use' : 'none'}
            kind="primary"
            ref={selected ? takeFocus : undefined}
            disabled={!selected}
            onClick={() => selected && onUse(selected.id)}
          >
            {selected ? `Use ${shortName(selected)}` : 'Use an agent'}
          </Button>
        </>
      }
    >
      <div className="qm-setup-head">
        <h2>Your agent</h2>
        <button type="button" className="qm-link" disabled={scanning} onClick={scan}>
          {scanning ? 'Scanning…' : 'Scan again'}
        </button>
      </div>
      <div className="qm-setup-cards" role="radiogroup" aria-label="Agent">
        {(agents.all ?? agents.known).map((agent) => (
          <AgentChoice
            key={agent.id}
            agent={agent}
            detecting={agents.all === null}
            selected={agent.id === selected?.id}
            onSelect={() => setPicked(agent.id)}
          />
        ))}
      </div>
      <h2>Optional</h2>
      <div className="qm-setup-r">
        <span className="qm-setup-tile qm-mono">R</span>
        <span className="qm-agent-words">
          <strong>R — for survey stats</strong>
          <span className="qm-quiet-text">
            <StateDot state={r ? 'ok' : 'off'} />{' '}
            {r === undefined ? 'Looking…' : r ? 'Found' : 'Not found'} · Optional: the Quantitative
            Analyses run it; its packages are set up there.
          </span>
        </span>
        {r === null && (
          <button
            type="button"
            className="qm-link"
            onClick={() => quillmoor.app.openLink('cran').catch(() => {})}
          >
            Get R
          </button>
        )}
      </div>
    </Screen>
  )
}
