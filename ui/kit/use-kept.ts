import { useCallback, useState } from 'react'
import { keptAs } from './kept'

/**
 * State that is there again when its view is opened once more, for what is half written and saved
 * nowhere. `name` tells whose it is.
 */
export function useKept<T>(name: string, initial: T): [T, (change: (last: T) => T) => void] {
  const [store] = useState(() => keptAs<T>(name))
  const [first] = useState(initial)
  const [value, setValue] = useState(() => store.read() ?? initial)
  const change = useCallback(
    (next: (last: T) => T) => {
      const value = next(store.read() ?? first)
      if (value === first) store.forget()
      else store.keep(value)
      setValue(value)
    },
    [store, first],
  )
  return [value, change]
}
