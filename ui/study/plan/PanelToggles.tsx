/*
 * Holds which panels of a plan page are open and draws the buttons that switch them. The state
 * begins from a stored preference, and each toggle updates both, so the page opens next time as it
 * was left.
 */
import { useState } from 'react'
import { isMapping } from '../../../core/base/mapping'
import { Button } from '../../kit/Button'
import { readPref, writePref } from '../../kit/preferences'

export interface Panels {
  side: boolean
  warnings: boolean
}

/**
 * Defaults to both panels showing. Stored values are laid over that, so `{"side":false}` hides the
 * side and still shows the warnings; a missing preference, text that isn't JSON or JSON that isn't
 * a mapping gives the defaults.
 */
function readPanels(key: string): Panels {
  const panels = { side: true, warnings: true }
  try {
    const stored: unknown = JSON.parse(readPref(key) ?? '{}')
    return isMapping(stored) ? { ...panels, ...stored } : panels
  } catch {
    return panels
  }
}

/** Which panels of a plan page show, kept on this machine. */
export function usePanels(key: string): [panels: Panels, toggle: (panel: keyof Panels) => void] {
  const [panels, setPanels] = useState(() => readPanels(key))
  return [
    panels,
    (panel) => {
      // One object goes to the state and to the preference, so the two can't differ in what they
      // hold for the other panel.
      const next = { ...panels, [panel]: !panels[panel] }
      setPanels(next)
      writePref(key, JSON.stringify(next))
    },
  ]
}

export const PanelToggles = ({
  panels,
  warnings,
  side,
  onToggle,
}: {
  panels: Panels
  /** How many there are. */
  warnings: number
  /** The side panel's name. */
  side: string
  onToggle(panel: keyof Panels): void
}) => (
  <fieldset className="qm-panel-toggles" aria-label="Panels">
    {warnings > 0 && (
      <Button
        small
        kind={panels.warnings ? 'filled' : 'quiet'}
        aria-pressed={panels.warnings}
        title={`${panels.warnings ? 'Hide' : 'Show'} the warnings`}
        onClick={() => onToggle('warnings')}
      >
        {`Warnings ${warnings}`}
      </Button>
    )}
    <Button
      small
      kind={panels.side ? 'filled' : 'quiet'}
      aria-pressed={panels.side}
      title={`${panels.side ? 'Hide' : 'Show'} the ${side.toLowerCase()}`}
      onClick={() => onToggle('side')}
    >
      {side}
    </Button>
  </fieldset>
)
