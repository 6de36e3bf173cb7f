import { useCallback, useState } from 'react'
import { workspaceNow } from '../bridge/transport'

const kept = new Map<string, unknown>()

/**
 * State that is there again when its view is opened once more, as long as the Workspace stays open:
 * for what is half written and saved nowhere. `name` tells whose it is.
 */
export function useKept<T>(name: string, initial: T): [T, (change: (last: T) => T) => void] {
  const [key] = useState(() => `${workspaceNow()} ${name}`)
  const [value, setValue] = useState(() => (kept.has(key) ? (kept.get(key) as T) : initial))
  const [first] = useState(initial)
  const change = useCallback(
    (next: (last: T) => T) => {
      const value = next(kept.has(key) ? (kept.get(key) as T) : first)
      kept.set(key, value)
      setValue(value)
    },
    [key, first],
  )
  return [value, change]
}
