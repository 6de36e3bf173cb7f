/*
 * Draws a tab with a select and a close button for each open terminal. It holds no state: the list
 * and the front id come in as props, and clicks go out through `onSelect` and `onClose`. For a tab
 * with an `agentId`, `tabState` weighs the tab's own flags against the one followed `status` to
 * pick the dot and its title.
 */
import type { AgentStatus } from '../../../app/bridge/channels'
import { Icon } from '../../kit/icons/Icon'
import { StateDot } from '../../kit/states'
import { TabRow } from '../../kit/TabRow'
import type { OpenTerminals, TerminalTab } from './open-terminals'

/** An agent's tab says how it is. Only one agent at a time is followed: of others less is known. */
function tabState({ id, agentUp, agentStopped }: TerminalTab, status: AgentStatus) {
  // Comes first because a shell goes on under the same id: a status that still names this terminal
  // could otherwise show an ended agent as working.
  if (agentStopped) return { dot: 'off', text: 'Stopped' } as const
  if (status.terminalId !== id)
    return agentUp
      ? ({ dot: 'ok', text: 'Running' } as const)
      : ({ dot: 'off', text: 'Starting…' } as const)
  return status.state === 'busy'
    ? ({ dot: 'busy', text: 'Working' } as const)
    : ({ dot: 'ok', text: 'Waiting for you' } as const)
}

/**
 * Only the front tab gets `tabIndex` 0, so with `front` null none does. A middle click closes a
 * tab as its close button would.
 */
export const TerminalTabs = ({
  tabs: { open, front },
  status,
  onSelect,
  onClose,
}: {
  tabs: OpenTerminals
  status: AgentStatus
  onSelect(id: number): void
  onClose(id: number): void
}) => (
  <TabRow label="Terminals" front={front} className="qm-terminal-tabs">
    {open.map((tab) => {
      const { id, title: name, exited, agentId } = tab
      const state = agentId === null ? null : tabState(tab, status)
      return (
        <div key={id} className={id === front ? 'qm-terminal-tab qm-front' : 'qm-terminal-tab'}>
          <button
            type="button"
            role="tab"
            aria-selected={id === front}
            tabIndex={id === front ? 0 : -1}
            onClick={() => onSelect(id)}
            onAuxClick={({ button }) => button === 1 && onClose(id)}
          >
            {state && <StateDot state={state.dot} title={state.text} />}
            <span className="qm-mono">{name}</span>
            {exited && <span className="qm-quiet-text">exited</span>}
          </button>
          <button
            type="button"
            aria-label={`Close ${name}`}
            tabIndex={-1}
            title="Close"
            onClick={() => onClose(id)}
          >
            <Icon name="close" size={10} />
          </button>
        </div>
      )
    })}
  </TabRow>
)
