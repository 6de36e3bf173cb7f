import { useCallback, useState } from 'react'
import { readPref, writePref } from './preferences'

const kept = new Map<string, unknown>()
let workspace = ''

/** What is kept from now on belongs to this Workspace: others have Sessions of the same numbers. */
export function keepFor(root: string): void {
  workspace = root
}

/**
 * State that is there again when its view is opened once more, also after the app was closed: for
 * what is half written and saved nowhere. `name` tells whose it is. It has to fit into JSON.
 */
export function useKept<T>(name: string, initial: T): [T, (change: (last: T) => T) => void] {
  const [key] = useState(() => `quillmoor.kept:${workspace} ${name}`)
  const [first] = useState(initial)
  const [value, setValue] = useState(() => last(key, first))
  const change = useCallback(
    (next: (last: T) => T) => {
      const value = next(last(key, first))
      kept.set(key, value)
      const text = JSON.stringify(value)
      writePref(key, text === JSON.stringify(first) ? null : text)
      setValue(value)
    },
    [key, first],
  )
  return [value, change]
}

function last<T>(key: string, first: T): T {
  if (!kept.has(key)) {
    const stored = readPref(key)
    kept.set(key, stored ? JSON.parse(stored) : first)
  }
  return kept.get(key) as T
}
