import { type RefObject, useEffect, useMemo, useState } from 'react'
import { showQuietly } from '../terminal/screens'
import type { Layout } from './use-layout'

/** There the docks would leave the page less than they take themselves, as with the text at 200 %. */
const TIGHT = {
  sidebar: '(max-width: 760px)',
  right: '(max-width: 1000px)',
  bottom: '(max-height: 520px)',
}

/** Whether a dock stands back; one that is worked in stays, and what is opened again then too. */
function useStandsBack(query: string, dock: string, isNeeded?: RefObject<boolean>) {
  const [standsBack, setStandsBack] = useState(() => matchMedia(query).matches)
  useEffect(() => {
    const list = matchMedia(query)
    const look = () => {
      const isWorkedIn = Boolean(document.activeElement?.closest(dock))
      showQuietly(() => setStandsBack(list.matches && !isNeeded?.current && !isWorkedIn))
    }
    if (!list.matches) setStandsBack(false)
    // Only then: nothing folds later under somebody's hands.
    list.addEventListener('change', look)
    return () => list.removeEventListener('change', look)
  }, [query, dock, isNeeded])
  const [bring] = useState(() => () => setStandsBack(false))
  return [standsBack, bring] as const
}

/**
 * The layout as the window has room for it: where that gets narrow, the docks fold, and they come
 * back with the room. None of it is stored.
 */
export function useRoom(layout: Layout, agentWaits: RefObject<boolean>): Layout {
  const { sidebarHidden, terminalFolded, terminalAt, hideSidebar, foldTerminal } = layout
  const [noSidebar, bringSidebar] = useStandsBack(TIGHT.sidebar, '.qm-dock-explorer')
  const [noTerminal, bringTerminal] = useStandsBack(
    TIGHT[terminalAt],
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
    }),
    [
      layout,
      sidebarHidden,
      noSidebar,
      terminalFolded,
      noTerminal,
      hideSidebar,
      foldTerminal,
      bringSidebar,
      bringTerminal,
    ],
  )
}
