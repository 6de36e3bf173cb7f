import type { HistoryEntry } from '../../../core/kernel/model/history'

/**
 * The researcher's changes that aren't undone, the newest first. What the app did by itself it would
 * do again at once, and Undo would never reach a real edit; a merge of what a teammate wrote takes
 * along what was written here.
 */
export const latestOwnFirst = (newestFirst: readonly HistoryEntry[]): HistoryEntry[] =>
  newestFirst.filter(
    ({ actor, owner, undoneBy, undoes, files, moves }) =>
      actor === 'you' && !undoneBy && !undoes && files.length + moves.length > 0 && !owner,
  )
