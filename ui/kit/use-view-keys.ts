import { useEffect } from 'react'
import { useLatest } from './use-latest'

/** A slider isn't typed in: whoever has dragged one goes on with the view's keys. */
const TYPED_IN =
  'input:not([type=range]), textarea, select, [contenteditable]:not([contenteditable="false"]), .qm-terminal, .xterm'

export const isTypedIn = (target: Element | null): boolean => Boolean(target?.closest(TYPED_IN))

const isLetter = (key: string): boolean => key.length === 1 && key !== ' '

/**
 * In the sidebar, the tabs or a bar letters mean nothing to the view: words that somebody dictates
 * there would become a Note. With the keyboard nowhere, as after a click, they do.
 */
const isBesideView = (target: Element | null): boolean =>
  target !== null && target !== document.body && !target.closest('.qm-views-stage')

/**
 * Whether a key press is free to be a view's own single-key shortcut: nobody
 * took it, it is no menu shortcut, and it isn't typed into anything.
 */
function isFreeKey(event: KeyboardEvent): boolean {
  if (event.metaKey || event.ctrlKey || event.altKey || event.defaultPrevented) return false
  // More words, or fewer, are selected so.
  if (event.shiftKey && event.key.startsWith('Arrow')) return false
  const target = event.target instanceof Element ? event.target : null
  if (isTypedIn(target)) return false
  if (isLetter(event.key) && isBesideView(target)) return false
  // Dialogs and open menus keep their keys to themselves.
  if (document.querySelector('dialog:modal')) return false
  return !((event.key === ' ' || event.key === 'Enter') && target?.closest('button, [role=button]'))
}

/** A button pressed with the mouse would keep Space and Enter from the view's own keys. */
function letGo({ detail, target }: MouseEvent): void {
  const button = target instanceof Element && target.closest('.qm-view button')
  if (detail > 0 && button instanceof HTMLElement && button === document.activeElement)
    button.blur()
}

let listening = 0

/** The view in front has single-key shortcuts now. */
export const viewHasKeys = (): boolean => listening > 0

/** Single-key shortcuts of the view in front; a press they act on should be `preventDefault`ed. */
export function useViewKeys(visible: boolean, onKey: (event: KeyboardEvent) => void): void {
  const latest = useLatest(onKey)
  useEffect(() => {
    if (!visible) return
    const listen = (event: KeyboardEvent) => {
      if (isFreeKey(event)) latest.current(event)
    }
    listening++
    window.addEventListener('keydown', listen)
    window.addEventListener('click', letGo)
    return () => {
      listening--
      window.removeEventListener('keydown', listen)
      window.removeEventListener('click', letGo)
    }
  }, [visible, latest])
}
