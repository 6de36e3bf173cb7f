import { useEffect, useRef } from 'react'
import { say } from './say'
import { useLatest } from './use-latest'

/** Nobody wants to hear the number after each letter. */
const TYPED_MS = 700

/**
 * Says how much a page shows after the researcher's own search or filter, and not when an agent or a
 * teammate changes what is there.
 */
export function useSaidFigures(search: unknown, figures: string): void {
  const latest = useLatest(figures)
  const said = useRef(search)
  useEffect(() => {
    if (search === said.current) return
    const timer = setTimeout(() => {
      said.current = search
      say(latest.current)
    }, TYPED_MS)
    return () => clearTimeout(timer)
  }, [search, latest])
}
