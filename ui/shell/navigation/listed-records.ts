import { isWithin } from '../../../core/base/moved-path'
import type { ExplorerItem, ExplorerSection } from '../../../core/kernel/model/explorer'
import type { HistoryEntry } from '../../../core/kernel/model/history'
import type { View } from '../../../core/kernel/model/navigation'

export interface ListedRecord {
  view: View
  path?: string | undefined
}

/** What the sidebar leads to, by the reference that all pages of a record share. */
export type ListedRecords = ReadonlyMap<string, ListedRecord>

/** Without what lies at the path `left`, or below it. */
export function listedRecords(sections: readonly ExplorerSection[], left?: string): ListedRecords {
  const found = new Map<string, ListedRecord>()
  const look = (rows: readonly ExplorerItem[]) => {
    for (const { path, view, children = [] } of rows) {
      if (left !== undefined && path !== undefined && isWithin(left, path)) continue
      if (view && !found.has(view.ref)) found.set(view.ref, { view, path })
      look(children)
    }
  }
  for (const { items } of sections) look(items)
  return found
}

/** Those that one list has and the other hasn't. */
export const missingIn = (after: ListedRecords, before: ListedRecords): ListedRecord[] =>
  [...before].flatMap(([ref, record]) => (after.has(ref) ? [] : [record]))

/**
 * The records that are gone with an undo, and what the only one had been made from, as a Session from a
 * Document. What else came meanwhile is an agent's or a teammate's.
 */
export function takenBack(
  before: ListedRecords,
  after: ListedRecords,
  { files, moves }: Pick<HistoryEntry, 'files' | 'moves'>,
): { gone: View[]; from?: View | undefined } {
  const isBack = ({ path }: ListedRecord) =>
    path !== undefined && files.some((file) => file.kind === 'added' && isWithin(path, file.path))
  // A folder that only has its old name again takes its pages along.
  const isMoved = ({ view }: ListedRecord) => moves.some(({ from }) => isWithin(from, view.ref))
  const back = missingIn(before, after).filter(isBack)
  const gone = missingIn(after, before).flatMap((each) => (isMoved(each) ? [] : [each.view]))
  return { gone, from: gone.length === 1 && back.length === 1 ? back[0]?.view : undefined }
}
