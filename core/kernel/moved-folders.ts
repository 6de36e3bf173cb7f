import { setTimeout as wait } from 'node:timers/promises'
import { isWithin, movedPath } from '../base/moved-path'
import { dirname } from '../base/text'
import type { ChangeEvent } from './model/files'

/** The system tells of a new name a moment after the folder has it. */
const NEWS_MS = 50

export interface MovedFolders {
  see(batch: readonly ChangeEvent[]): void
  /**
   * Where a file lies that a folder above may have taken along, for whoever hasn't heard of that yet:
   * writing to its old place would make a second folder.
   */
  placeOf(path: string): Promise<string>
}

export function createMovedFolders(
  exists: (path: string) => Promise<boolean>,
  news: () => Promise<void>,
): MovedFolders {
  const moves: { from: string; to: string }[] = []
  const isOld = (path: string) => moves.find(({ from }) => isWithin(from, path))
  return {
    see(batch) {
      for (const { path: to, from } of batch) if (from !== undefined) moves.unshift({ from, to })
    },
    async placeOf(path) {
      if (!dirname(path) || (await exists(path)) || (await exists(dirname(path)))) return path
      await wait(NEWS_MS)
      await news()
      const seen = new Set([path])
      for (let now = path; ; ) {
        const move = isOld(now)
        if (!move) return path
        now = movedPath(now, move)
        if (await exists(now)) return now
        if (seen.has(now)) return path
        seen.add(now)
      }
    },
  }
}
