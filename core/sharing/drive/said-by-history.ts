import type { History, HistoryEvent } from '../../kernel/model/history'
import type { Said } from '../merge/origins'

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
  return saidIn(await history.events(id), merged, copies)
}

function saidIn(
  events: readonly HistoryEvent[],
  merged: ReadonlyMap<string, string | null>,
  copies: ReadonlySet<string>,
): Said[] {
  const last = new Map<string, string | null>()
  const said: Said[] = []
  for (const event of events) {
    if ('before' in event) last.set(event.path, merged.get(event.path) ?? event.before)
    if (!('after' in event)) continue
    const { path, after } = event
    const before = last.get(path)
    last.set(path, after)
    const at = Date.parse(event.at ?? '')
    // A copy that is back comes from itself: so the others know that its merge was taken back.
    if (after && (after !== before || copies.has(path)) && at)
      said.push({ hash: after, from: before ? [before] : [], at })
  }
  return said
}
