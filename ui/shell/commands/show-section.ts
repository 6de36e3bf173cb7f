import type { SectionId } from '../../../app/bridge/channels/commands'
import { whenShown } from '../../kit/when-shown'
import { enterTree } from '../explorer/use-tree-keys'
import { INSIGHT_BOARD, MACHINE_ROOM } from '../fixed-views'
import type { Shell } from './shell'

/** Shows a section, with the view that belongs to it; the one that shows already hides its sidebar. */
export function showSection({ ready, layout, tabs }: Shell, next: SectionId): void {
  if (next === 'home') {
    tabs.leave()
    layout.goTo('home')
  } else if (next === layout.section) layout.hideSidebar(!layout.sidebarHidden)
  else {
    layout.goTo(next)
    layout.hideSidebar(false)
    if (ready && next === 'insights') tabs.openView(INSIGHT_BOARD)
    if (ready && next === 'library') tabs.openView(MACHINE_ROOM)
  }
}

/** They mark with `data-autofocus` where the keyboard goes; all others list their rows in a tree. */
const MARKED: Partial<Record<SectionId, string>> = { home: '.qm-home', skills: '.qm-skills' }

/**
 * Shows a section and takes the keyboard there: no other key leads out of a terminal. Only from
 * within its sidebar the same key hides that, as the button does.
 */
export function enterSection(shell: Shell, section: SectionId): void {
  const { layout } = shell
  const shows = section === layout.section && section !== 'home' && !layout.sidebarHidden
  const inside = document.activeElement?.closest('.qm-explorer')
  if (!shows || inside) showSection(shell, section)
  const view = MARKED[section]
  // The palette gives the focus back to where it was before.
  requestAnimationFrame(() => {
    if (!view) return enterTree()
    whenShown(`${view} [data-autofocus]`, (element) => element.focus({ focusVisible: true }))
  })
}
