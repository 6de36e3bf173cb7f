/*
 * Exports the menu components and ties the window-wide listeners and the bridge's context menus to
 * the one open menu.
 */
import { listenToKeys } from './keyboard'
import { closeDrawing, onContextMenu } from './link'
import { openContextMenu } from './open-menu'
import { lastPress, listenToPresses } from './presses'
import { listenToFocus } from './terminal-focus'
import { listenForTextMenu } from './text-menu'

export { Desktop } from './Desktop'
export { withKeys } from './keys'
export { MenuBar } from './MenuBar'

/** Before the page's own listeners, which an open menu must keep out. */
export function startDesktop(): void {
  listenToKeys()
  listenToPresses()
  listenToFocus()
  listenForTextMenu()
  // The drawing closes with the chosen item's id, or with null when the menu is dismissed.
  onContextMenu((id, items) =>
    openContextMenu(items, lastPress(), (chosen) => closeDrawing(id, chosen)),
  )
}
