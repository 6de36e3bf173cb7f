import { type RefObject, useEffect, useState } from 'react'

const waiting = new Map<Element, () => void>()

const observer = new IntersectionObserver(
  (entries) => {
    for (const { target, isIntersecting } of entries) if (isIntersecting) waiting.get(target)?.()
  },
  // A screen's worth, so that nobody sees things appear.
  { scrollMargin: '900px 0px' },
)

/** Ctrl+F is the browser's own search, which finds only what the page holds. */
const onSearch = ({ key, ctrlKey, metaKey }: KeyboardEvent) => {
  if (!(ctrlKey || metaKey) || !/^[fg]$/i.test(key)) return
  for (const [element, tell] of [...waiting]) if (element.checkVisibility()) tell()
}
addEventListener('keydown', onSearch, { capture: true })

/**
 * Tells when an element comes near the visible part of what scrolls around it.
 * Watching thousands costs more than drawing them: one in many will do.
 */
export function whenNear(element: Element, tell: () => void): () => void {
  waiting.set(element, tell)
  observer.observe(element)
  return () => {
    waiting.delete(element)
    observer.unobserve(element)
  }
}

/**
 * Whether an element has come near the window. Drawing a part of something long
 * only then lets it open at once.
 */
export function useNear(element: RefObject<Element | null>): boolean {
  const [near, setNear] = useState(false)
  useEffect(() => {
    if (!near && element.current) return whenNear(element.current, () => setNear(true))
  }, [near, element])
  return near
}
