import type { HistoryEntry } from '../../../core/kernel/model/history'

/**
 * The researcher's newest change that can still be undone. What the app did by itself it would
 * do again at once, and Undo would never reach a real edit; a merge of what a teammate wrote takes
 * along what was written here.
 */
export const latestOwn = (newestFirst: readonly HistoryEntry[]): HistoryEntry | undefined =>
  newestFirst.find(
    ({ actor, owner, undoneBy, undoes, files, moves }) =>
      actor === 'you' && !undoneBy && !undoes && files.length + moves.length > 0 && !owner,
  )
