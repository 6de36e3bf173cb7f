import { quickStat } from '../../../system/quick-stat'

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
