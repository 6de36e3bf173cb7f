import { inGroups } from '../../base/in-groups'
import { beganAt } from '../../kernel/history/entry-id'
import type { History, HistoryEntry, HistoryEvent } from '../../kernel/model/history'
import { isInside } from '../../kernel/workspace-path'
import { whileNobodyWrites } from '../../kernel/writing-lock'
import type { HeldText } from '../merge/pasts'
import type { ConflictHost } from './conflict-host'
import type { SeenVersions } from './seen-versions'

/** An hour of typing is as many versions as saves. */
const MOST_TEXTS = 100
/** Of long texts, the last few tell enough. */
const MOST_SIGNS = 10_000_000
/** What is older has been with everybody, whoever wrote it. */
export const MONTH_MS = 30 * 24 * 60 * 60_000

interface Held {
  hash: string
  at: number
  by: HeldText['by']
  /** There was no such file before. */
  isFirst?: boolean
}

type Host = Pick<ConflictHost, 'history' | 'stateDir' | 'teammates'>

/** What a file held on this machine, the oldest first, and what is known of who made it. */
export async function heldTexts(
  { history, stateDir, teammates }: Host,
  seen: SeenVersions,
  path: string,
): Promise<HeldText[]> {
  // Seen before History knows of it, what was just written here would pass for somebody else's.
  await whileNobodyWrites(await stateDir(), path, async () => undefined)
  const versions = (await seen.list(path)).map(({ hash, at, isBrought }): Held => {
    const isOld = at < Date.now() - MONTH_MS
    return { hash, at, by: isBrought || isOld ? 'drive' : 'unknown' }
  })
  const { steps, takenBack } = await stepsOf(history, path).catch(() => NOTHING)
  // Who takes back the merge of a copy writes a text from here, but into that copy.
  const marks = (await teammates()).flatMap(({ changes }) =>
    changes.flatMap((mark) => (mark.path === path ? mark.hash : [])),
  )
  const theirs = new Set([...marks, ...(await seen.brought(path))])
  // What was written here is there already.
  const own = new Set(steps.flatMap(({ hash, by }) => (by === 'here' ? hash : [])))
  const brought = versions.filter(
    ({ hash, by }) => !takenBack.has(hash) && (by === 'drive' || !own.has(hash)),
  )
  const all = [...brought, ...steps].sort((a, b) => a.at - b.at)
  const changes = all.filter(
    ({ hash, by }, place) => by === 'copy' || hash !== all[place - 1]?.hash,
  )
  const held: HeldText[] = []
  // Without the text before, nobody knows what was new in one.
  const cut = () => {
    if (held[0]?.by === 'here') held[0].by = 'unknown'
  }
  let size = 0
  for (const { hash, by, at, isFirst } of changes.reverse()) {
    const text = await history.blob(hash).then(String, () => seen.text(path, hash))
    size += text?.length ?? 0
    if (held.length >= MOST_TEXTS || (size > MOST_SIGNS && held.length > 1)) break
    if (text === null) cut()
    else held.unshift({ text, by: by === 'unknown' && theirs.has(hash) ? 'drive' : by, at })
    if (isFirst) return held
  }
  cut()
  return held
}

/** The same from before the file's folder was last moved here. */
export async function heldBefore(
  host: Host,
  seen: SeenVersions,
  path: string,
): Promise<HeldText[]> {
  for (const { id, undoneBy, moves } of await host.history.list()) {
    const move = !undoneBy && moves.find(({ to }) => isInside(to, path))
    if (!move) continue
    const held = await heldTexts(host, seen, move.from + path.slice(move.to.length))
    // Another file may have its old name by now.
    return held.filter(({ at = 0 }) => at <= beganAt(id))
  }
  return []
}

interface Steps {
  steps: Held[]
  /** What merges made of the file that somebody took back: nobody deleted what was in it. */
  takenBack: ReadonlySet<string>
}

const NOTHING: Steps = { steps: [], takenBack: new Set() }

/** What the History knows of a file. */
async function stepsOf(history: History, path: string): Promise<Steps> {
  const entries = await history.listWithMerges()
  const undone = new Set(entries.map(({ undoes }) => undoes))
  const isTakenBack = (id?: string) => {
    const entry = entries.find((each) => each.id === id)
    return entry?.owner === 'teammate' && (entry.undoneBy !== undefined || undone.has(id))
  }
  const ofFile = entries.filter(({ files }) => files.some((file) => file.path === path))
  const touching = ofFile.filter(({ id, undoes }) => !isTakenBack(id) && !isTakenBack(undoes))
  const merges = ofFile.filter(({ id }) => isTakenBack(id)).flatMap(({ files }) => files)
  const steps = await inGroups(touching, async (entry) =>
    stepsIn(entry, await history.events(entry.id), path),
  )
  return {
    steps: steps.flat(),
    takenBack: new Set(merges.flatMap((file) => (file.path === path && file.after) || [])),
  }
}

function stepsIn({ id, actor, owner }: HistoryEntry, events: HistoryEvent[], path: string): Held[] {
  const steps: Held[] = []
  let isFirst = false
  const isCopy = (event: HistoryEvent) =>
    'path' in event && event.path !== path && 'before' in event && event.before !== null
  // What was taken out again of a drive's text is still that, and so is a merge of a copy that
  // another machine took away first: nobody can tell any more which of its words are from here.
  const isBrought = owner === 'teammate' && !events.some(isCopy)
  for (const event of events) {
    if (!('path' in event)) continue
    const hash = 'after' in event ? event.after : event.before
    const at = Date.parse(event.at ?? '') || beganAt(id)
    // A drive may also have taken the file away in the middle of a change.
    if (event.path === path && ('before' in event || hash === null)) isFirst = hash === null
    if (!hash) continue
    // A drive may change a file while an agent does.
    const isOwn = 'after' in event && actor === 'you' && !isBrought
    if (event.path === path) {
      steps.push({ hash, at, by: isOwn ? 'here' : 'unknown', isFirst })
      isFirst = false
      // It was there before what it was merged into.
    } else if (owner === 'teammate')
      steps.splice(1, 0, { hash, at: steps[0]?.at ?? at, by: 'copy' })
  }
  return steps
}
