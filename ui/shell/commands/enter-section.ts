import type { SectionId } from '../../../app/bridge/channels/commands'
import { whenShown } from '../../kit/when-shown'
import { enterTree } from '../explorer/use-tree-keys'
import type { Shell } from './shell'

const focusOn = (selector: string) => () =>
  whenShown(selector, (element) => element.focus({ focusVisible: true }))

/** Where the keyboard goes in a section; most list their rows in a tree. */
const ENTRIES: Partial<Record<SectionId, () => void>> = {
  home: focusOn('.qm-home button'),
  skills: focusOn('.qm-skills select'),
}

/**
 * Shows a section and takes the keyboard there: no other key leads out of a terminal. Only from
 * within its sidebar the same key hides that, as the button does.
 */
export function enterSection(shell: Shell, section: SectionId): void {
  const { layout } = shell
  const shows = section === layout.section && section !== 'home' && !layout.sidebarHidden
  const inside = document.activeElement?.closest('.qm-explorer')
  if (!shows || inside) shell.showSection(section)
  // The palette gives the focus back to where it was before.
  requestAnimationFrame(ENTRIES[section] ?? enterTree)
}
