import { type RefObject, useEffect, useMemo, useRef, useState } from 'react'
import { useLatest } from '../../kit/use-latest'
import { showQuietly } from '../terminal/screens'
import type { Layout } from './use-layout'

/**
 * There the docks would leave the page less than they take themselves, as with the text at 200 %; the
 * terminal beside it also where the page would have under 500 px.
 */
const TIGHT = {
  sidebar: '(max-width: 760px)',
  right: '(max-width: 1175px)',
  rightAlone: '(max-width: 927px)',
  bottom: '(max-height: 520px)',
}

/** Whether a dock stands back; one that is worked in stays, and what is opened again then too. */
function useStandsBack(tight: string, dock: string, isNeeded?: RefObject<boolean>) {
  const [standsBack, setStandsBack] = useState(() => matchMedia(tight).matches)
  const latest = useLatest(tight)
  const last = useRef(standsBack)
  useEffect(() => {
    const look = () => {
      const isTight = matchMedia(latest.current).matches
      if (isTight === last.current) return
      last.current = isTight
      const isWorkedIn = Boolean(document.activeElement?.closest(dock))
      showQuietly(() => setStandsBack(isTight && !isNeeded?.current && !isWorkedIn))
    }
    // Only as the window changes: nothing folds or comes back under somebody's hands.
    const widths = Object.values(TIGHT).map((query) => matchMedia(query))
    for (const width of widths) width.addEventListener('change', look)
    return () => {
      for (const width of widths) width.removeEventListener('change', look)
    }
  }, [latest, dock, isNeeded])
  const [bring] = useState(() => () => setStandsBack(false))
  return [standsBack, bring] as const
}

/**
 * The layout as the window has room for it: where that gets narrow, the docks fold, and they come
 * back with the room. None of it is stored.
 */
export function useRoom(layout: Layout, agentWaits: RefObject<boolean>): Layout {
  const { sidebarHidden, terminalFolded, terminalAt } = layout
  const { hideSidebar, foldTerminal, toggleDock } = layout
  const [noSidebar, bringSidebar] = useStandsBack(TIGHT.sidebar, '.qm-dock-explorer')
  const [noTerminal, bringTerminal] = useStandsBack(
    TIGHT[terminalAt === 'right' && sidebarHidden ? 'rightAlone' : terminalAt],
    '.qm-dock-terminal',
    agentWaits,
  )
  return useMemo(
    () => ({
      ...layout,
      sidebarHidden: sidebarHidden || noSidebar,
      hideSidebar(hidden) {
        bringSidebar()
        hideSidebar(hidden)
      },
      terminalFolded: terminalFolded || noTerminal,
      foldTerminal(folded) {
        bringTerminal()
        foldTerminal(folded)
      },
      toggleDock() {
        bringTerminal()
        toggleDock()
      },
    }),
    [
      layout,
      sidebarHidden,
      noSidebar,
      terminalFolded,
      noTerminal,
      hideSidebar,
      foldTerminal,
      toggleDock,
      bringSidebar,
      bringTerminal,
    ],
  )
}
