/*
 * Lists the known agents, each with a way to launch it or, when it has no path, the steps to
 * install it. Launching and typing the install command are left to the caller; the dialog itself
 * can look for agents again and open an install guide. A new look changes `agents` outside, and
 * the list follows from the props.
 */
import { useState } from 'react'
import type { KnownAgent } from '../../../app/bridge/channels'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { Dialog, DialogButtons } from '../../kit/Dialog'
import type { Agents } from './agent-desk'

interface AgentSetupProps {
  agents: Agents
  /** A Workspace is open, so there can be terminals. */
  canRun: boolean
  /**
   * Gets the agent's id, not the name on show.
   */
  onLaunch(agent: string): void
  onInstall(command: string): void
  onClose(): void
}

/** Starts an agent that is installed, or leads through installing one. */
export function AgentSetupDialog(props: AgentSetupProps) {
  const { agents, onClose } = props
  const [checking, setChecking] = useState(false)
  // The button is off while a look is under way, so a second one can't start from here.
  const check = async () => {
    setChecking(true)
    // A failed look is swallowed on purpose of the next line: without the catch, `checking` would
    // stay true and the button disabled. The list then stays as it was.
    await agents.recheck().catch(() => {})
    setChecking(false)
  }
  return (
    <Dialog label="Connect an agent" wide onClose={onClose}>
      <p>
        Quillmoor runs the CLI agent you already use in its terminal, in this Workspace folder.
        Everything works without one; an agent adds notes, coding and analysis on request, marked as
        the agent's so you can check them.
      </p>
      <ul className="qm-agent-choices">
        {agents.all?.map((agent) => (
          <li key={agent.id}>
            <AgentChoice {...props} agent={agent} />
          </li>
        ))}
      </ul>
      <DialogButtons>
        <Button disabled={checking} onClick={check}>
          {checking ? 'Checking…' : 'Check again'}
        </Button>
        <Button kind="primary" data-autofocus onClick={onClose}>
          Done
        </Button>
      </DialogButtons>
    </Dialog>
  )
}

/**
 * `path` decides between the two forms: with one, the agent can be launched and the path is shown;
 * without, the steps appear in order, ending with the check that would find it. `canRun` turns off
 * both buttons that need a terminal, while the install guide works without a Workspace. The note
 * on the first run shows in either form when there is one.
 */
const AgentChoice = ({
  agent: { id, name, path, install, signIn, firstRun },
  canRun,
  onLaunch,
  onInstall,
}: { agent: KnownAgent } & Pick<AgentSetupProps, 'canRun' | 'onLaunch' | 'onInstall'>) => (
  <>
    <div className="qm-agent-head">
      <strong>{name}</strong>
      {id === 'claude' && <span className="qm-quiet-text"> · recommended</span>}
      {path ? (
        <Button small kind="primary" disabled={!canRun} onClick={() => onLaunch(id)}>
          Launch here
        </Button>
      ) : (
        <span className="qm-quiet-text">Not installed</span>
      )}
    </div>
    {path ? (
      <>
        <p className="qm-mono qm-quiet-text qm-selectable">{path}</p>
        {firstRun && <p className="qm-quiet-text">{firstRun}</p>}
      </>
    ) : (
      <>
        <ol className="qm-selectable">
          <li>
            Install: <code>{install}</code>
          </li>
          <li>Sign in: {signIn}</li>
          {firstRun && <li>{firstRun}</li>}
          <li>Then check again below.</li>
        </ol>
        <div className="qm-agent-ways">
          <Button small disabled={!canRun} onClick={() => onInstall(install)}>
            Type install command in terminal
          </Button>
          <Button small kind="quiet" onClick={() => quillmoor.agents.openDocs(id)}>
            Install guide
          </Button>
        </div>
      </>
    )}
  </>
)
