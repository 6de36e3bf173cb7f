/*
 * Draws a small button and the menu it opens, with the current agent checked. It keeps only
 * whether the menu is open; a choice goes out through onSwitch.
 */
import { useState } from 'react'
import { IconButton } from '../../kit/Button'
import { Icon } from '../../kit/icons/Icon'
import { Popover } from '../../kit/Popover'
import type { Agents } from '../agents/agent-desk'

/** The menu of installed agents. */
export function SwitchAgent({
  agents: { installed, status },
  disabled,
  onSwitch,
}: {
  agents: Agents
  disabled: boolean
  onSwitch(agent: string): void
}) {
  const [open, setOpen] = useState(false)
  // Stands after useState because hooks must run in the same order on each render.
  if (installed.length === 0) return null
  // Without an agent in the status the first installed one counts: with `a` and `b` installed, `a`
  // gets the check.
  const current = status.agentId ?? installed[0]?.id
  return (
    <Popover
      open={open}
      onClose={() => setOpen(false)}
      label="Switch agent"
      role="menu"
      trigger={
        <IconButton
          icon="chevron-down"
          size={14}
          label="Switch agent"
          aria-haspopup="menu"
          aria-expanded={open}
          disabled={disabled}
          onClick={() => setOpen(!open)}
        />
      }
    >
      <p className="qm-menu-heading">Switch agent</p>
      {installed.map(({ id, name }) => (
        <button
          key={id}
          type="button"
          role="menuitemradio"
          aria-checked={id === current}
          className="qm-menu-item"
          onClick={() => {
            // Choosing the agent that is already checked is reported as well.
            setOpen(false)
            onSwitch(id)
          }}
        >
          {name}
          {id === current && <Icon name="check" size={14} />}
        </button>
      ))}
    </Popover>
  )
}
