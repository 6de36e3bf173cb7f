import { type RefObject, useLayoutEffect, useRef } from 'react'

/** Keeps how far each part was scrolled that takes its turn in the same place. */
export function useScrollOf(part: string, scroller: RefObject<HTMLElement | null>): void {
  const places = useRef(new Map<string, number>())
  useLayoutEffect(() => {
    const element = scroller.current
    if (!element) return
    const known = places.current
    element.scrollTop = known.get(part) ?? 0
    const keep = () => known.set(part, element.scrollTop)
    element.addEventListener('scroll', keep)
    return () => element.removeEventListener('scroll', keep)
  }, [part, scroller])
}
