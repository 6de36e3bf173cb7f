import type { HistoryEntry } from '../../../core/kernel/model/history'

/**
 * The researcher's changes that aren't undone, the newest first. What the app did by itself it would
 * do again at once, and Undo would never reach a real edit; a merge of what a teammate wrote takes
 * along what was written here. What was undone and then done again is the latest change, too.
 */
export function latestOwnFirst(newestFirst: readonly HistoryEntry[]): HistoryEntry[] {
  const known = new Map(newestFirst.map((entry) => [entry.id, entry]))
  /** The change that an entry made, or made again; undefined for one that took something back. */
  const changeOf = (entry: HistoryEntry): HistoryEntry | undefined => {
    if (entry.undoes === undefined) return entry
    const made = known.get(entry.undoes)?.undoes
    if (made === undefined) return undefined
    const before = known.get(made)
    // A full History drops its oldest change as soon as that is done again.
    return before ? changeOf(before) : entry
  }
  return newestFirst.filter((entry) => {
    const { undoneBy, files, moves } = entry
    const change = undoneBy || files.length + moves.length === 0 ? undefined : changeOf(entry)
    return change?.actor === 'you' && !change.owner
  })
}
