import type { DrawnItem, StandardItem } from '../../app/bridge/channels/desktop'
import { act } from './link'
import { openContextMenu } from './open-menu'

const EDITS: [StandardItem, string][] = [
  ['cut', 'Cut'],
  ['copy', 'Copy'],
  ['paste', 'Paste'],
  ['selectAll', 'Select All'],
]

/**
 * The menu of text, where no view has one of its own. The browser's would offer to go back, reload
 * and look at the source.
 */
export function listenForTextMenu(): void {
  addEventListener('contextmenu', (event) => {
    if (event.defaultPrevented) return
    event.preventDefault()
    const target = event.target as Element
    const field = target.closest('input, textarea, [contenteditable="true"]')
    const selected = getSelection()?.isCollapsed === false
    const offered = EDITS.filter(([edit]) =>
      // What a terminal shows can't be cut out of it.
      target.closest('.xterm')
        ? edit === 'copy' || edit === 'paste'
        : field || (selected && edit === 'copy'),
    )
    if (!offered.length) return
    const items = offered.map(([, label], id): DrawnItem => ({ kind: 'item', id, label }))
    openContextMenu(items, { x: event.clientX, y: event.clientY }, (chosen) => {
      const edit = offered[chosen ?? -1]?.[0]
      if (edit) act(edit)
    })
  })
}
