/*
 * Draws the terminal pane either folded to a bar or in full, with its header, messages, tabs and
 * screens. It holds no state of its own: presses go out through callbacks, and new props decide
 * what shows. The screens are kept by `screens`, and a TerminalView only lends one of them a box,
 * so folding and unfolding can drop and make these views freely.
 */
import { type ReactNode, useEffect, useRef } from 'react'
import { IconButton } from '../../kit/Button'
import { Icon } from '../../kit/icons/Icon'
import { AgentFailed } from '../agents/AgentFailed'
import { AgentStatusView } from '../agents/AgentStatusView'
import type { Agents, PanePlace } from '../agents/agent-desk'
import { type AgentBar, NoAgentBar } from '../agents/NoAgentBar'
import { SwitchAgent } from './SwitchAgent'
import { attach, cameForward } from './screens'
import { TerminalTabs } from './TerminalTabs'
import './terminal.css'
import type { OpenTerminals } from './open-terminals'

interface TerminalPanelProps {
  place: PanePlace
  tabs: OpenTerminals
  agents: Agents
  /** A Workspace is open. */
  open: boolean
  /** The first terminal is on its way. */
  starting: boolean
  /** The introduction to working with the agent, while it shows. */
  introduction: ReactNode
  /** Name of an agent that didn't start. */
  failed: string | null
  /**
   * Null when there is nothing to say about the agent; a failure takes its place while `failed` is
   * set.
   */
  bar: AgentBar | null
  onSelect(id: number): void
  onClose(id: number): void
  onNew(): void
  onSetup(): void
  onDismissFailure(): void
  onGoOn(): void
  onRestart(tab: number): void
  onStart(agent: string): void
  onSwitch(agent: string): void
}

/** Where the agent and the researcher's shells run. */
export function TerminalPanel(props: TerminalPanelProps) {
  const { place, tabs, agents, open, failed, bar, onSetup } = props
  const { dock, folded, onToggleDock, onFold } = place
  // The introduction ends with the way to an agent: once is enough.
  const introduced = Boolean(props.introduction) && !folded
  // Without onConnect the status offers no second way to set-up beside the introduction's own.
  const status = (
    <AgentStatusView agents={agents} compact {...(!introduced && { onConnect: onSetup })} />
  )
  const fold = (
    <IconButton
      icon={dock === 'right' && !folded ? 'chevron-right' : 'chevron-down'}
      className={folded ? 'qm-upside-down' : ''}
      label={folded ? 'Expand terminal' : 'Collapse terminal'}
      title={folded ? 'Show the terminal' : 'Fold the terminal to this bar'}
      onClick={() => onFold(!folded)}
    />
  )

  // Returning here unmounts the views, so each runs the cleanup it got from `attach`, and
  // unfolding attaches again. With no tabs the count is `false`, which React leaves out, so no 0
  // stands beside the icon.
  if (folded) {
    return (
      <section className="qm-terminal qm-terminal-header" aria-label="Terminal">
        {status}
        <button
          type="button"
          className="qm-terminal-count"
          title="Show the terminal"
          onClick={() => onFold(false)}
        >
          <Icon name="terminal" size={14} />
          {tabs.open.length > 0 && tabs.open.length}
        </button>
        {fold}
      </section>
    )
  }

  // One message at most shows above the tabs, and a failure goes first. While the introduction
  // shows, a bar comes through only if its kind is `stopped` or `waits`; other kinds would repeat
  // the way to an agent.
  return (
    <section className={`qm-terminal qm-terminal-${dock}`} aria-label="Terminal">
      <header className="qm-terminal-header">
        {status}
        <SwitchAgent agents={agents} disabled={!open} onSwitch={props.onSwitch} />
        <span className="qm-terminal-actions">
          <IconButton icon="plus" label="New terminal" disabled={!open} onClick={props.onNew} />
          <IconButton
            icon="dock-bottom"
            className={dock === 'right' ? '' : 'qm-on-its-side'}
            label={dock === 'right' ? 'Dock terminal at the bottom' : 'Dock terminal on the right'}
            onClick={onToggleDock}
          />
          {fold}
        </span>
      </header>
      {props.introduction}
      {failed !== null ? (
        <AgentFailed
          name={failed}
          onSetup={() => {
            // Set-up also ends the failure, which would otherwise keep the agent bar away for as
            // long as it is set.
            props.onDismissFailure()
            onSetup()
          }}
          onDismiss={props.onDismissFailure}
        />
      ) : (
        bar &&
        open &&
        (!introduced || bar.kind === 'stopped' || bar.kind === 'waits') && (
          <NoAgentBar
            bar={bar}
            nameOf={(agent) => agents.all?.find(({ id }) => id === agent)?.name ?? agent}
            onGoOn={props.onGoOn}
            onRestart={props.onRestart}
            onStart={props.onStart}
            onSetup={onSetup}
          />
        )
      )}
      {tabs.open.length > 0 ? (
        <>
          <TerminalTabs
            tabs={tabs}
            status={agents.status}
            onSelect={props.onSelect}
            onClose={props.onClose}
          />
          <div className="qm-terminal-views">
            {tabs.open.map(({ id }) => (
              <TerminalView key={id} id={id} visible={id === tabs.front} />
            ))}
          </div>
        </>
      ) : (
        !props.starting && (
          <p className="qm-terminal-empty">
            {open ? 'No terminal open.' : 'Open a folder to start a terminal in it.'}
          </p>
        )
      )}
    </section>
  )
}

/** Shows one terminal's screen, which stays as it is when this goes. */
function TerminalView({ id, visible }: { id: number; visible: boolean }) {
  const box = useRef<HTMLDivElement>(null)
  // React fills the ref before effects run, so the box is there on mount. What `attach` returns
  // becomes the cleanup, run when the id changes or the view goes.
  useEffect(() => (box.current ? attach(id, box.current) : undefined), [id])
  // Comes after the effect above, and effects run in order: a terminal that starts out visible is
  // attached before it is told that it came forward.
  useEffect(() => {
    if (visible) cameForward(id)
  }, [id, visible])
  // A tab in the back is hidden, not unmounted, so changing tabs detaches nothing.
  return <div ref={box} className="qm-terminal-view" hidden={!visible} />
}
