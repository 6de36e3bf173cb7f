import type { RefObject } from 'react'
import type { Range } from '../../../core/records/model/passages'
import { PARAGRAPH, rangeOfParagraph } from './paragraph-element'

type Edges = Pick<DOMRect, 'top' | 'bottom'>

const isInSight = (element: Element, { top, bottom }: Edges): boolean => {
  const box = element.getBoundingClientRect()
  return box.bottom > top && box.top < bottom
}

/** The marked one, unless the researcher has scrolled on: then the first that begins in sight. */
function paragraphIn(stage: HTMLElement): HTMLElement | undefined {
  const edges = stage.getBoundingClientRect()
  const marked = stage.querySelector<HTMLElement>(`${PARAGRAPH}[aria-current]`)
  if (marked && isInSight(marked, edges)) return marked
  // The browser lays out only the parts near the window, unless it is asked about others.
  const parts = [...stage.querySelectorAll('.qm-markdown')].filter((part) => isInSight(part, edges))
  const there = parts
    .flatMap((part) => [...part.querySelectorAll<HTMLElement>(PARAGRAPH)])
    .filter((paragraph) => isInSight(paragraph, edges))
  return there.find((each) => each.getBoundingClientRect().top >= edges.top) ?? there[0]
}

/**
 * The paragraph that a researcher is at: the arrows lead from one to the next, as from line to line
 * in a transcript.
 */
export function useParagraphs(
  stage: RefObject<HTMLElement | null>,
  onCursor: (paragraph: Range) => void,
) {
  return {
    now(): Range | undefined {
      const paragraph = stage.current && paragraphIn(stage.current)
      return paragraph ? rangeOfParagraph(paragraph) : undefined
    },
    /** False for any other key, and where there is nothing further on. */
    walk({ key }: KeyboardEvent): boolean {
      const way = key === 'ArrowDown' ? 1 : key === 'ArrowUp' ? -1 : 0
      const { activeElement } = document
      if (!way || !stage.current?.contains(activeElement)) return false
      const here = activeElement?.closest<HTMLElement>(PARAGRAPH)
      const edges = stage.current.getBoundingClientRect()
      const box = here?.getBoundingClientRect()
      // The rest of a long one is read first.
      if (box && (way > 0 ? box.bottom > edges.bottom : box.top < edges.top)) return false
      const all = [...stage.current.querySelectorAll<HTMLElement>(PARAGRAPH)]
      const next = here ? all[all.indexOf(here) + way] : paragraphIn(stage.current)
      if (!next) return false
      onCursor(rangeOfParagraph(next))
      next.focus()
      return true
    },
  }
}
