import { type RefObject, useLayoutEffect } from 'react'

/** Where somebody reads: the first line in sight, and how far below the upper edge it begins. */
export interface LinesPlace {
  line: number
  offset: number
}

const topOf = (element: Element) => element.getBoundingClientRect().top

function placeIn(box: HTMLElement): LinesPlace | null {
  const top = topOf(box)
  for (const row of box.querySelectorAll<HTMLElement>('[data-line]')) {
    const { top: start, bottom } = row.getBoundingClientRect()
    if (bottom > top) return { line: Number(row.dataset.line), offset: start - top }
  }
  return null
}

function scrollTo(box: HTMLElement, { line, offset }: LinesPlace): void {
  const row = box.querySelector(`[data-line="${line}"]`)
  if (row) box.scrollBy({ top: topOf(row) - topOf(box) - offset, behavior: 'instant' })
}

/** Words run on differently where there is more room or less; the line being read stays in sight. */
function stayWhileResized(box: HTMLElement): () => void {
  let place = placeIn(box)
  let width = box.clientWidth
  const keep = () => {
    place = placeIn(box)
  }
  const observer = new ResizeObserver(() => {
    // A tab behind others has none.
    if (box.clientWidth === 0 || box.clientWidth === width) return
    width = box.clientWidth
    if (place) scrollTo(box, place)
  })
  observer.observe(box)
  box.addEventListener('scrollend', keep)
  return () => {
    observer.disconnect()
    box.removeEventListener('scrollend', keep)
  }
}

/**
 * Reading and correcting the lines go on at the same place, and so does either when it comes back.
 * `place` is what both share; each line is an element with `data-line` in the scrolled box.
 */
export function useLinesPlace(
  box: RefObject<HTMLElement | null>,
  place: RefObject<LinesPlace | null>,
): void {
  useLayoutEffect(() => {
    const lines = box.current
    if (!lines) return
    if (place.current) scrollTo(lines, place.current)
    const stop = stayWhileResized(lines)
    return () => {
      stop()
      place.current = placeIn(lines)
    }
  }, [box, place])
}
