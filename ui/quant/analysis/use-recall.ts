import { useRef } from 'react'

const MOST_ENTRIES = 100

/** What was typed before, to be had again with the arrow keys. */
export function useRecall(): {
  keep(entry: string): void
  /** 1 is older, -1 newer; null when there is nothing there. */
  step(by: 1 | -1): string | null
} {
  const entries = useRef<string[]>([])
  const place = useRef(-1)
  return {
    keep(entry) {
      entries.current = [entry, ...entries.current.filter((each) => each !== entry)].slice(
        0,
        MOST_ENTRIES,
      )
      place.current = -1
    },
    step(by) {
      const next = place.current + by
      if (next < -1 || next >= entries.current.length) return null
      place.current = next
      return entries.current[next] ?? ''
    },
  }
}
