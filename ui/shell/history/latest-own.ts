import type { HistoryEntry } from '../../../core/kernel/model/history'

/**
 * Changes that the app makes by itself in the researcher's name. Undone, they
 * would be made again at once, and Undo would never reach a real edit.
 */
const MADE_BY_THE_APP = new Set(['Read source notes', 'Give research questions IDs'])

/** The researcher's newest change that can still be undone. */
export const latestOwn = (newestFirst: readonly HistoryEntry[]): HistoryEntry | undefined =>
  newestFirst.find(
    ({ actor, label, undoneBy, undoes, files, moves }) =>
      actor === 'you' &&
      !undoneBy &&
      !undoes &&
      files.length + moves.length > 0 &&
      !MADE_BY_THE_APP.has(label),
  )
