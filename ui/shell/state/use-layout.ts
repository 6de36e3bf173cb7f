import { useCallback, useMemo, useState } from 'react'
import type { SectionId } from '../../../app/bridge/channels/commands'
import { readPref, writePref } from '../../kit/preferences'
import { isSection, isSidebar, type SidebarId } from '../sections'

export interface Layout {
  section: SectionId
  /** The pane that the sidebar shows, also while Home is in front of it. */
  sidebar: SidebarId
  sidebarHidden: boolean
  hideSidebar(hidden: boolean): void
  goTo(section: SectionId): void
  terminalAt: 'right' | 'bottom'
  terminalFolded: boolean
  toggleDock(): void
  foldTerminal(folded: boolean): void
}

/** Which parts of the window show. Sections and the sidebar outlive a restart. */
export function useLayout(): Layout {
  const [{ section, sidebar }, setSections] = useState(() => {
    const stored = readPref('layout.section')
    const section = isSection(stored) ? stored : 'studies'
    const last = readPref('layout.sidebar')
    return {
      section,
      sidebar: section !== 'home' ? section : isSidebar(last) ? last : ('studies' as const),
    }
  })
  const [sidebarHidden, setHidden] = useState(() => readPref('layout.explorer.hidden') === '1')
  const [terminalAt, setDock] = useState<'right' | 'bottom'>('right')
  const [terminalFolded, foldTerminal] = useState(false)

  const hideSidebar = useCallback((hidden: boolean) => {
    setHidden(hidden)
    writePref('layout.explorer.hidden', hidden ? '1' : null)
  }, [])
  const goTo = useCallback((next: SectionId) => {
    writePref('layout.section', next)
    if (next !== 'home') writePref('layout.sidebar', next)
    setSections((last) => ({ section: next, sidebar: next === 'home' ? last.sidebar : next }))
  }, [])
  const toggleDock = useCallback(() => {
    setDock((now) => (now === 'right' ? 'bottom' : 'right'))
  }, [])

  return useMemo(
    () => ({
      section,
      sidebar,
      sidebarHidden,
      hideSidebar,
      goTo,
      terminalAt,
      terminalFolded,
      toggleDock,
      foldTerminal,
    }),
    [section, sidebar, sidebarHidden, hideSidebar, goTo, terminalAt, terminalFolded, toggleDock],
  )
}
