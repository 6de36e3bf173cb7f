import { lstatSync, type Stats, statSync } from 'node:fs'
import { lstat, stat } from 'node:fs/promises'

/** Milliseconds that a look at a file takes, on average over the last few. */
let lookMs = 0
const SLOW_LOOK_MS = 0.3

/**
 * Opening a Workspace and most of its screens look at every file, and on a disk
 * of this machine a look is over before a promise is made. A slow drive must not
 * hold up the window: there only one look in many is made at once, to see
 * whether it is still slow.
 */
async function look(
  now: () => Stats | undefined,
  later: () => Promise<Stats>,
): Promise<Stats | null> {
  if (lookMs > SLOW_LOOK_MS) {
    lookMs *= 0.999
    return later().catch(() => null)
  }
  const start = performance.now()
  try {
    return now() ?? null
  } catch {
    return null
  } finally {
    lookMs += (performance.now() - start - lookMs) / 20
  }
}

/** Null when nothing can be reached there. */
export const quickStat = (file: string): Promise<Stats | null> =>
  look(
    () => statSync(file, { throwIfNoEntry: false }),
    () => stat(file),
  )

/** The same for a link itself, not what it leads to. */
export const quickLstat = (file: string): Promise<Stats | null> =>
  look(
    () => lstatSync(file, { throwIfNoEntry: false }),
    () => lstat(file),
  )
