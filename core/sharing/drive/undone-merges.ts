import type { History, HistoryEntry } from '../../kernel/model/history'
import type { ConflictHost } from './conflict-host'

/** The latest merge of a copy that was taken back here and before which a file held a text. */
export async function undoneMerge(
  history: History,
  path: string,
  hash: string,
): Promise<HistoryEntry | undefined> {
  const entries = await history.listWithMerges()
  // While an undo is under way, the file is back already and the entry not yet marked.
  const undone = new Set(entries.map(({ undoes }) => undoes))
  return entries.find(
    ({ id, owner, undoneBy, files }) =>
      (undoneBy || undone.has(id)) &&
      owner === 'teammate' &&
      files.some((file) => file.path === path && file.before === hash),
  )
}

/**
 * Ana took back a merge, but Ben, who hadn't got that yet, went on from it, and the drive put aside what
 * her undo had left. Then nothing is left to merge, or to decide.
 */
export async function standsAgain(
  { history, origins }: Pick<ConflictHost, 'history' | 'origins'>,
  { undoneBy, files }: HistoryEntry,
  original: string,
  text: string,
): Promise<boolean> {
  const merged = files.find(({ path }) => path === original)?.after
  // Her undo isn't done yet: the merged text is about to go.
  if (!undoneBy || !merged) return false
  const before = await history.blob(merged).then(String, () => null)
  return before !== null && before !== text && (await origins.comesFrom(text, before)) === true
}
