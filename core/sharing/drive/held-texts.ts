import { inGroups } from '../../base/in-groups'
import { beganAt } from '../../kernel/history/entry-id'
import type { History, HistoryEntry, HistoryEvent } from '../../kernel/model/history'
import type { HeldText } from '../merge/pasts'
import type { ConflictHost } from './conflict-host'
import type { SeenVersions } from './seen-versions'

/** An hour of typing is as many versions as saves. */
const MOST_TEXTS = 100
/** What is older has been with everybody, whoever wrote it. */
export const MONTH_MS = 30 * 24 * 60 * 60_000

interface Held {
  hash: string
  at: number
  by: HeldText['by']
}

/** What a file held on this machine, the oldest first, and what is known of who made it. */
export async function heldTexts(
  { history, teammates }: Pick<ConflictHost, 'history' | 'teammates'>,
  seen: SeenVersions,
  path: string,
): Promise<HeldText[]> {
  const versions = (await seen.list(path)).map(({ hash, at, isBrought }): Held => {
    const isOld = at < Date.now() - MONTH_MS
    return { hash, at, by: isBrought || isOld ? 'drive' : 'unknown' }
  })
  const steps = await stepsOf(history, path).catch(() => [])
  const marks = new Set(
    (await teammates()).flatMap(({ changes }) => changes.map(({ hash }) => hash)),
  )
  // What was written here is there already.
  const own = new Set(steps.flatMap(({ hash, by }) => (by === 'here' ? hash : [])))
  const brought = versions.filter(({ hash, by }) => by === 'drive' || !own.has(hash))
  const all = [...brought, ...steps].sort((a, b) => a.at - b.at)
  const changes = all.filter(
    ({ hash, by }, place) => by === 'copy' || hash !== all[place - 1]?.hash,
  )
  const texts = await inGroups(changes.slice(-MOST_TEXTS), async ({ hash, by, at }) => {
    const kept = await history.blob(hash).then(String, () => seen.text(path, hash))
    const whose = by === 'unknown' && marks.has(hash) ? 'drive' : by
    return kept === null ? [] : { text: kept, by: whose, at }
  })
  return texts.flat()
}

/** What the History knows of a file, but for merges that were taken back. */
async function stepsOf(history: History, path: string): Promise<Held[]> {
  const entries = await history.list()
  const undone = new Set(entries.map(({ undoes }) => undoes))
  const isTakenBack = (id?: string) => {
    const entry = entries.find((each) => each.id === id)
    return entry?.owner === 'teammate' && (entry.undoneBy !== undefined || undone.has(id))
  }
  const touching = entries.filter(
    ({ id, undoes, files }) =>
      files.some((file) => file.path === path) && !isTakenBack(id) && !isTakenBack(undoes),
  )
  const steps = await inGroups(touching, async (entry) =>
    stepsIn(entry, await history.events(entry.id), path),
  )
  return steps.flat()
}

function stepsIn({ id, actor, owner }: HistoryEntry, events: HistoryEvent[], path: string): Held[] {
  const steps: Held[] = []
  for (const event of events) {
    if (!('path' in event)) continue
    const hash = 'after' in event ? event.after : event.before
    const at = Date.parse(event.at ?? '') || beganAt(id)
    if (!hash) continue
    // A drive may change a file while an agent does.
    const isOwn = 'after' in event && actor === 'you'
    if (event.path === path) steps.push({ hash, at, by: isOwn ? 'here' : 'unknown' })
    // It was there before what it was merged into.
    else if (owner === 'teammate') steps.splice(1, 0, { hash, at: steps[0]?.at ?? at, by: 'copy' })
  }
  return steps
}
