import { type Dirent, lstatSync, readdirSync, type Stats, statSync } from 'node:fs'
import { lstat, readdir, stat } from 'node:fs/promises'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { inFarTurn, isFar } from './far-disks'

/** A list of files is gone through this long before the window gets its turn. */
const TURN_MS = 10
let turnBegan: number | undefined

async function letOthersIn(): Promise<void> {
  const now = performance.now()
  if (turnBegan === undefined) {
    turnBegan = now
    setImmediate(() => {
      turnBegan = undefined
    })
  }
  if (now - turnBegan > TURN_MS) await nextTurn()
}

/**
 * Opening a Workspace and most of its screens look at every file, and on a disk
 * of this machine a look is over before a promise is made. A slow drive must not
 * hold up the window: there only one look in many is made at once, to see
 * whether it is still slow, and none on a disk that may not answer at all.
 */
export function whileQuick(slowMs: number) {
  /** What it takes, on average over the last few. */
  let usualMs = 0
  return async <T>(path: string, now: () => T, later: () => Promise<T>): Promise<T> => {
    if (isFar(path)) return inFarTurn(later)
    if (usualMs > slowMs) {
      usualMs *= 0.999
      return later()
    }
    await letOthersIn()
    const start = performance.now()
    try {
      return now()
    } finally {
      // A busy machine may stop this program at any point, for longer than any disk takes.
      const took = Math.min(performance.now() - start, slowMs * 10)
      usualMs += (took - usualMs) / 20
    }
  }
}

const look = whileQuick(0.3)
const read = whileQuick(1)

/** Null when nothing can be reached there. */
export const quickStat = (file: string): Promise<Stats | null> =>
  look(
    file,
    () => statSync(file, { throwIfNoEntry: false }) ?? null,
    () => stat(file),
  ).catch(() => null)

/** The same for a link itself, not what it leads to. */
export const quickLstat = (file: string): Promise<Stats | null> =>
  look(
    file,
    () => lstatSync(file, { throwIfNoEntry: false }) ?? null,
    () => lstat(file),
  ).catch(() => null)

export const quickEntries = (folder: string): Promise<Dirent[]> =>
  read(
    folder,
    () => readdirSync(folder, { withFileTypes: true }),
    () => readdir(folder, { withFileTypes: true }),
  )
