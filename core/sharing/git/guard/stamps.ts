import { randomUUID } from 'node:crypto'
import { readdir } from 'node:fs/promises'
import { sha256 } from '../../../system/hash'
import { quickStat } from '../../../system/quick-stat'
import { readFile } from '../../../system/read-file'

/** Tells whether files are as they were. */
export interface Stamp {
  text: string
  /** When the latest of them changed. */
  newest: number
}

/** Git changes its own folder's times with every step. */
export async function stampOf(paths: readonly string[]): Promise<Stamp> {
  let newest = 0
  const stamps = await Promise.all(
    paths.map(async (path) => {
      const found = await quickStat(path)
      if (!found) return '-'
      if (found.isDirectory() && path.endsWith('/.git')) return found.ino
      newest = Math.max(newest, found.ctimeMs)
      return `${found.ino} ${found.size} ${found.ctimeMs}`
    }),
  )
  return { text: stamps.join('|'), newest }
}

/** A larger one is read anew each time. */
const MOST_BYTES = 256 * 1024

/**
 * What files hold, and which names are in folders. Right after a change that tells more than a stamp: two
 * in one moment may leave the same. Never the same where something can't be read.
 */
export async function contentsOf(paths: readonly string[]): Promise<string> {
  const held = paths.map(async (path) => {
    const found = await quickStat(path)
    if (!found) return null
    if (found.isDirectory()) return path.endsWith('/.git') ? null : readdir(path)
    if (found.size > MOST_BYTES) throw new RangeError(`${path} is large`)
    return (await readFile(path)).toString('base64')
  })
  const all = await Promise.all(held).catch(() => null)
  return all ? sha256(JSON.stringify([paths, all])) : randomUUID()
}
