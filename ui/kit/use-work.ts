import { useState } from 'react'
import { useStable } from './use-stable'

/** For a button that waits for its work: whether it runs, and how to start it. Failures are told. */
export function useWork(
  onError: (problem: unknown) => void,
  /** Follows a success and a failure alike. */
  onEnd: () => unknown = () => {},
): [busy: boolean, run: (work: () => Promise<unknown>) => Promise<void>] {
  const [busy, setBusy] = useState(false)
  const run = useStable(async (work: () => Promise<unknown>) => {
    setBusy(true)
    try {
      await work()
    } catch (problem) {
      onError(problem)
    }
    setBusy(false)
    await onEnd()
  })
  return [busy, run]
}
