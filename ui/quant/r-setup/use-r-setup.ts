import { useCallback, useEffect, useState } from 'react'
import type { RSetup } from '../../../core/quant/model/r-setup'
import { quillmoor } from '../../bridge/quillmoor'

type Listener = (setup: RSetup) => void

/** R is asked once, and every panel shown hears of each newer answer. */
const listeners = new Set<Listener>()
let shared: Promise<RSetup> | null = null

export function recheck(): Promise<RSetup> {
  const check = quillmoor.run('research', 'rSetup')
  shared = check
  check.then(
    (setup) => {
      if (shared === check) for (const listener of listeners) listener(setup)
    },
    () => {
      // Without a Workspace nobody answers: the next panel asks again.
      if (shared === check) shared = null
    },
  )
  return check
}

/** Whether R and the packages the app needs are there. Null while nobody knows. */
export function useRSetup(): { setup: RSetup | null; check(): Promise<void> } {
  const [setup, setSetup] = useState<RSetup | null>(null)
  useEffect(() => {
    let gone = false
    listeners.add(setSetup)
    ;(shared ?? recheck()).then(
      (answer) => gone || setSetup(answer),
      () => {},
    )
    return () => {
      gone = true
      listeners.delete(setSetup)
    }
  }, [])
  const check = useCallback(async () => {
    setSetup(await recheck().catch(() => null))
  }, [])
  return { setup, check }
}

/** The same for packages that a script needs, which is nobody else's business. */
export function usePackages(packages: readonly string[]): {
  setup: RSetup | null
  check(): Promise<void>
} {
  const [setup, setSetup] = useState<RSetup | null>(null)
  const names = packages.join(' ')
  const check = useCallback(async () => {
    setSetup(await quillmoor.run('research', 'rSetup', names.split(' ')).catch(() => null))
  }, [names])
  useEffect(() => {
    check()
    // Another panel may have installed them.
    listeners.add(check)
    return () => void listeners.delete(check)
  }, [check])
  return { setup, check }
}
