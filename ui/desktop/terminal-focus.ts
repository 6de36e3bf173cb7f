let terminal = false
const watchers = new Set<() => void>()

/** A terminal has the keyboard, or gets it back from the dialog that is open. */
export const keysGoToTerminal = (): boolean => terminal

export function watchTerminalFocus(watcher: () => void): () => void {
  watchers.add(watcher)
  return () => void watchers.delete(watcher)
}

function change(next: boolean): void {
  if (next === terminal || document.querySelector('dialog:modal')) return
  terminal = next
  for (const watcher of watchers) watcher()
}

/** Starts listening. */
export function listenToFocus(): void {
  addEventListener('focusin', ({ target }) =>
    change(target instanceof Element && target.closest('.xterm') !== null),
  )
  addEventListener('focusout', ({ relatedTarget }) => {
    // In a window that is left everything stays where it is.
    if (!relatedTarget && document.hasFocus()) change(false)
  })
}
