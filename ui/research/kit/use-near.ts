import { type RefObject, useEffect, useState } from 'react'

const waiting = new Map<Element, () => void>()

const observer = new IntersectionObserver(
  (entries) => {
    for (const { target, isIntersecting } of entries) if (isIntersecting) waiting.get(target)?.()
    // A screen's worth, so that nobody sees things appear.
  },
  { scrollMargin: '900px 0px' },
)

/**
 * Whether an element has come near the visible part of what scrolls around it.
 * Drawing a row of a long list only then lets the list open at once.
 */
export function useNear(element: RefObject<Element | null>): boolean {
  const [near, setNear] = useState(false)
  useEffect(() => {
    const watched = element.current
    if (near || !watched) return
    waiting.set(watched, () => setNear(true))
    observer.observe(watched)
    return () => {
      waiting.delete(watched)
      observer.unobserve(watched)
    }
  }, [near, element])
  return near
}
