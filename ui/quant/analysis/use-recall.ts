import { useRef } from 'react'

const MOST_ENTRIES = 100

/** What was typed before, to be had again with the arrow keys. */
export function useRecall(): {
  keep(entry: string): void
  /** 1 is older, -1 newer; null when there is nothing there. `typed` is what stands in the field. */
  step(by: 1 | -1, typed: string): string | null
} {
  const entries = useRef<string[]>([])
  const place = useRef(-1)
  /** Typed but not sent: newer than the newest entry. */
  const draft = useRef('')
  return {
    keep(entry) {
      entries.current = [entry, ...entries.current.filter((each) => each !== entry)].slice(
        0,
        MOST_ENTRIES,
      )
      place.current = -1
    },
    step(by, typed) {
      const next = place.current + by
      if (next < -1 || next >= entries.current.length) return null
      if (place.current === -1) draft.current = typed
      place.current = next
      return entries.current[next] ?? draft.current
    },
  }
}
