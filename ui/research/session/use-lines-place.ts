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
    const { line, offset } = place.current ?? {}
    const row = lines?.querySelector(`[data-line="${line}"]`)
    if (lines && row && offset !== undefined)
      lines.scrollBy({ top: topOf(row) - topOf(lines) - offset, behavior: 'instant' })
    return () => {
      place.current = lines && placeIn(lines)
    }
  }, [box, place])
}
