import { asMapping, isMapping, type Mapping } from '../base/mapping'
import { entryKind } from '../kernel/file-tree'
import { entryTime } from '../kernel/history/entry-id'
import { entriesInside, lookInside, readInside, removeInside, writeInside } from '../kernel/inside'
import type { History } from '../kernel/model/history'
import type { FocusRecord, Target } from '../kernel/model/navigation'
import type { PresenceMark, PresenceRecord } from '../kernel/model/team'
import { PRESENCE_FOLDER } from '../kernel/workspace-path'
import { studyOf } from '../records/model/paths'
import { isTempName } from '../system/atomic-file'

const MINUTE = 60_000
/** After this long without a sign of life a teammate is shown as away. */
const PRESENCE_FADE_MS = 5 * MINUTE
const PRESENCE_GONE_MS = 30 * MINUTE
const MARK_MS = 30 * MINUTE
const MARKS = 100

const ID = /^[0-9a-f]{12}$/

const presenceFile = (id: string): string => `${PRESENCE_FOLDER}/${id}.json`

export function presenceFor(
  { id, name, email }: { id: string; name: string; email: string },
  target: Target | null,
  focus: FocusRecord | null,
  at: number,
  changes: PresenceMark[],
): PresenceRecord {
  const path = focus?.path ?? ''
  return {
    id,
    name,
    email,
    view: focus?.view ?? '',
    title: focus?.name ?? '',
    path,
    target: target && 'view' in target ? { id: target.view.id, ref: target.view.ref } : null,
    study: studyOf(path),
    at,
    changes,
  }
}

/** Gives where the record lies, for who has to remove it without a look. */
export const writePresence = (root: string, record: PresenceRecord): Promise<string> =>
  writeInside(root, presenceFile(record.id), `${JSON.stringify(record)}\n`)

export const removePresence = (root: string, id: string): Promise<void> =>
  removeInside(root, presenceFile(id))

/** Teammates, the latest sign of life first. Clears away who has been gone for long. */
export async function readPresence(
  root: string,
  self: string | null,
  now: number,
): Promise<PresenceRecord[]> {
  const entries = await entriesInside(root, PRESENCE_FOLDER).catch(() => [])
  const records = await Promise.all(
    entries.map(async (entry) => {
      const { name } = entry
      if (entryKind(entry) !== 'file' || name === `${self}.json`) return null
      const path = `${PRESENCE_FOLDER}/${name}`
      const record = recordOf(await readInside(root, path, 'utf8').catch(() => ''))
      // Anything else is somebody's own file, whatever made them put it here.
      const isOurs = isTempName(name) || (record && name.startsWith(record.id))
      if (!isOurs) return null
      const changed = (await lookInside(root, path))?.mtimeMs ?? now
      if (now - Math.max(changed, record?.at ?? 0) > PRESENCE_GONE_MS) {
        await removeInside(root, path).catch(() => undefined)
        return null
      }
      const isListed = record && name === `${record.id}.json`
      return isListed ? { ...record, stale: now - record.at > PRESENCE_FADE_MS } : null
    }),
  )
  return records.filter((record) => record !== null).sort((a, b) => b.at - a.at)
}

/** What a teammate's app wrote, as far as it can be used. */
function recordOf(text: string): PresenceRecord | null {
  let written: Mapping | null
  try {
    written = asMapping(JSON.parse(text))
  } catch {
    return null
  }
  const textAt = (key: string) => (typeof written?.[key] === 'string' ? written[key] : '')
  const { at, target, changes } = written ?? {}
  const id = textAt('id')
  const name = textAt('name').trim()
  if (!ID.test(id) || !name || !isTime(at)) return null
  const path = textAt('path')
  return {
    id,
    name,
    email: textAt('email'),
    view: textAt('view'),
    title: textAt('title'),
    path,
    target:
      isMapping(target) && typeof target.id === 'string' && typeof target.ref === 'string'
        ? { id: target.id, ref: target.ref }
        : null,
    study: studyOf(path),
    at,
    changes: Array.isArray(changes) ? changes.filter(isMark) : [],
  }
}

const isTime = (value: unknown): value is number => Number.isFinite(value)

const isMark = (value: unknown): value is PresenceMark =>
  isMapping(value) &&
  typeof value.path === 'string' &&
  typeof value.hash === 'string' &&
  typeof value.agent === 'boolean' &&
  isTime(value.at)

/** The versions written here lately, so that teammates can tell whose they are. */
export async function recentWrites(history: History, now: number): Promise<PresenceMark[]> {
  const since = now - MARK_MS
  const marks = new Map<string, PresenceMark>()
  const add = (path: string, hash: string | null | undefined, agent: boolean, at: number) => {
    const key = `${hash} ${path}`
    if (hash && !marks.has(key)) marks.set(key, { path, hash, agent, at })
  }
  const entries = await history.list(since)
  const older = entries.some(({ undoes }) => undoes) ? await history.listWithMerges() : []
  const merges = new Set(older.flatMap(({ id, owner }) => (owner === 'teammate' ? id : [])))
  for (const { id, owner, actor, undoes, files } of entries) {
    if (owner === 'teammate') continue
    for (const { path, before, after } of files) {
      // Or a drive's copy that is back would pass for somebody's own file.
      const isBack = before === null && undoes !== undefined && merges.has(undoes)
      if (!isBack) add(path, after, actor === 'agent', entryTime(id))
    }
  }
  // An agent may write for longer than that, all in the entry of one request.
  const run = await history.latestAgentRun()
  const events = run && entryTime(run.id) < since ? await history.events(run.id) : []
  for (const event of events.toReversed()) {
    const at = Date.parse(event.at ?? '')
    if ('after' in event && !event.unmade && at >= since) add(event.path, event.after, true, at)
  }
  return [...marks.values()].sort((a, b) => b.at - a.at).slice(0, MARKS)
}
