import type { SectionId } from '../../../app/bridge/channels/commands'
import { whenShown } from '../../kit/when-shown'
import { enterTree } from '../explorer/use-tree-keys'
import type { Shell } from './shell'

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
  if (!shows || inside) shell.showSection(section)
  const view = MARKED[section]
  // The palette gives the focus back to where it was before.
  requestAnimationFrame(() => {
    if (!view) return enterTree()
    whenShown(`${view} [data-autofocus]`, (element) => element.focus({ focusVisible: true }))
  })
}
