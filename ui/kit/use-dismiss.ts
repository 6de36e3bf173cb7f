import { type RefObject, useEffect } from 'react'
import { useLatest } from './use-latest'

/** Closes a menu or popover on a press outside `inside`, or on Escape anywhere. */
export function useDismiss(
  open: boolean,
  inside: RefObject<Element | null>,
  onDismiss: () => void,
): void {
  const latest = useLatest(onDismiss)
  useEffect(() => {
    if (!open) return
    const press = (event: PointerEvent) => {
      if (!inside.current?.contains(event.target as Node)) latest.current()
    }
    const key = (event: KeyboardEvent) => {
      if (event.key !== 'Escape' || event.isComposing) return
      // Only the menu closes, not also the dialog or the Note behind it.
      event.preventDefault()
      event.stopPropagation()
      latest.current()
    }
    window.addEventListener('pointerdown', press, true)
    window.addEventListener('keydown', key, true)
    return () => {
      window.removeEventListener('pointerdown', press, true)
      window.removeEventListener('keydown', key, true)
    }
  }, [open, inside, latest])
}
