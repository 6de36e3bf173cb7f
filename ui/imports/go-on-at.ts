import { isTypedIn } from '../kit/use-view-keys'

/**
 * The file has been read: the keyboard goes to what comes next, and typing replaces a name that was only
 * suggested. Whoever fills in another field by then goes on there.
 */
export function goOnAt(next: HTMLElement | null): void {
  const { activeElement } = document
  if (activeElement !== next && isTypedIn(activeElement)) return
  next?.focus()
  if (next instanceof HTMLInputElement) next.select()
}
