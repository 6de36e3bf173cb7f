import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react'
import { isTypedIn } from './use-view-keys'

/**
 * For the part of a view that scrolls or has keys of its own: while the view is in front and nothing
 * in it has the keyboard yet, this part does, or what had it when the view was left. `fromLists`: also
 * when it was opened from a list, which would keep Space and the arrows; otherwise the researcher goes
 * on walking there.
 */
export function usePageFocus<Part extends HTMLElement>(
  visible: boolean,
  { fromLists = false } = {},
): RefObject<Part | null> {
  const part = useRef<Part>(null)
  const left = useRef<HTMLElement | null>(null)
  useLayoutEffect(() => {
    if (!visible) return
    return () => {
      const { activeElement } = document
      const isInside = activeElement !== part.current && part.current?.contains(activeElement)
      left.current = isInside && activeElement instanceof HTMLElement ? activeElement : null
    }
  }, [visible])
  useEffect(() => {
    if (!visible) return
    const { activeElement } = document
    // What the keyboard was on before is gone, or it came only as far as what is around the view.
    const lost = activeElement?.contains(part.current)
    if (!lost && !(fromLists && !isTypedIn(activeElement))) return
    const before = fromLists ? null : left.current
    const place = before?.checkVisibility() ? before : part.current
    place?.focus({ preventScroll: true })
  }, [visible, fromLists])
  return part
}
