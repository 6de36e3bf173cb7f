import { useCallback } from 'react'
import { useLatest } from './use-latest'

/**
 * A callback that stays the same across renders and runs the newest version,
 * so that a view isn't drawn again because the window around it was.
 */
export function useStable<Args extends unknown[], Result>(
  callback: (...args: Args) => Result,
): (...args: Args) => Result {
  const latest = useLatest(callback)
  return useCallback((...args: Args) => latest.current(...args), [latest])
}
