import { useEffect, useState } from 'react'
import { useLatest } from './use-latest'

/**
 * A value that the main process pushes whenever it changes, read once at
 * first. `follow` false lets go of it.
 */
export function usePushed<T>(
  first: T,
  read: () => Promise<T>,
  onChanged: (listener: (value: T) => void) => () => void,
  follow = true,
): T {
  const [value, setValue] = useState(first)
  const latest = useLatest({ first, read, onChanged })
  useEffect(() => {
    const { first, read, onChanged } = latest.current
    if (!follow) {
      setValue(first)
      return
    }
    let newer = false
    const take = (value: T) => {
      newer = true
      setValue(value)
    }
    const stop = onChanged(take)
    // Without an answer the first push will do.
    read().then(
      (value) => newer || setValue(value),
      () => {},
    )
    return () => {
      newer = true
      stop()
    }
  }, [follow, latest])
  return value
}
