import { isWithin } from '../../../core/base/moved-path'
import type { ExplorerItem, ExplorerSection } from '../../../core/kernel/model/explorer'
import type { View } from '../../../core/kernel/model/navigation'

/** What the sidebar leads to, by the reference that all pages of a record share. */
export type ListedRecords = ReadonlyMap<string, View>

/** Without what lies at the path `left`, or below it. */
export function listedRecords(sections: readonly ExplorerSection[], left?: string): ListedRecords {
  const found = new Map<string, View>()
  const look = (rows: readonly ExplorerItem[]) => {
    for (const { path, view, children = [] } of rows) {
      if (left !== undefined && path !== undefined && isWithin(left, path)) continue
      if (view && !found.has(view.ref)) found.set(view.ref, view)
      look(children)
    }
  }
  for (const { items } of sections) look(items)
  return found
}

/** Those that one list has and the other hasn't. */
export const missingIn = (after: ListedRecords, before: ListedRecords): View[] =>
  [...before].flatMap(([ref, view]) => (after.has(ref) ? [] : [view]))
