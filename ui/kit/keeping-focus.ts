import { flushSync } from 'react-dom'

/**
 * Shows something that the researcher didn't ask for, as when the agent opens a file: an editor
 * that comes up takes the keyboard, and the words being written to the agent would end up in it.
 * Only when the keyboard was on what this took away, it goes to what comes instead.
 */
export function keepingFocus(show: () => void): void {
  const before = document.activeElement
  flushSync(show)
  const after = document.activeElement
  if (after === before || !before?.isConnected) return
  if (after instanceof HTMLElement) after.blur()
  if (before instanceof HTMLElement) before.focus()
}
