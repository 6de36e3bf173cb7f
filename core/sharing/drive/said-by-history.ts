import { basename } from '../../base/text'
import type { History, HistoryEvent } from '../../kernel/model/history'
import { conflictCopyName } from '../../records/model/copy-names'
import { mergeKind } from '../merge/merge-kind'
import type { Said } from '../merge/origins'
import { fileMark, NO_TEXT, shortOf } from './origin-lines'

const NUMBERING = ['Google Drive', 'iCloud Drive', 'OneDrive']

/** What an entry of the History tells of the versions in it: what each was written over. */
export async function saidByHistory(history: History, id: string): Promise<Said[]> {
  const entry = await history.entry(id)
  // Who merges a copy says that at once.
  if (!entry || entry.owner === 'teammate') return []
  const merges = entry.undoes ? await history.listWithMerges() : []
  const merge = merges.find((each) => each.id === entry.undoes && each.owner === 'teammate')
  // Ana takes back a merge of Ben's copy: what is left never had his words.
  const merged = new Map(merge?.files.map(({ path, before }) => [path, before]))
  const copies = new Set(merge?.files.flatMap(({ path, after }) => (after === null ? path : [])))
  const said = saidIn(await history.events(id), merged, copies)
  // What is back after an undo may be a drive's copy.
  return said.flatMap(({ path, ...each }) =>
    !entry.undoes && tellsPlace(path, each)
      ? [each, { hash: fileMark(path, each.hash), from: [], at: each.at }]
      : [each],
  )
}

/** Ana's `guide 2.md` is no drive's copy, and Ben's new plan may become one: else nobody could tell. */
const tellsPlace = (path: string, { from }: Said): boolean =>
  mergeKind(path) !== null &&
  (from.every((hash) => shortOf(hash) === NO_TEXT) ||
    NUMBERING.some((drive) => conflictCopyName(basename(path), () => true, '', drive)))

function saidIn(
  events: readonly HistoryEvent[],
  merged: ReadonlyMap<string, string | null>,
  copies: ReadonlySet<string>,
): (Said & { path: string })[] {
  const last = new Map<string, string | null>()
  const said: (Said & { path: string })[] = []
  for (const event of events) {
    if ('before' in event) last.set(event.path, merged.get(event.path) ?? event.before)
    if (!('after' in event)) continue
    const { path, after } = event
    const before = last.get(path)
    last.set(path, after)
    const at = Date.parse(event.at ?? '')
    // A copy that is back comes from itself: so the others know that its merge was taken back.
    if (after && (after !== before || copies.has(path)) && at)
      said.push({ path, hash: after, from: before ? [before] : [], at })
  }
  return said
}
