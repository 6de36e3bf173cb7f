/*
 * Keeps in memory what came into files from outside, and makes feed lines of it on demand. A
 * change is stored with the hash of the text it led to, but not with a person: whose it is gets
 * decided when the list is asked for, so a presence record that arrives after the file still
 * counts. Without such a record, the names on the changed items decide.
 */
import { lookInside } from '../../kernel/inside'
import type { History } from '../../kernel/model/history'
import type { FeedLine, PresenceRecord } from '../../kernel/model/team'
import { APP_FOLDER } from '../../kernel/workspace-path'
import { studyOf } from '../../records/model/paths'
import { sha256 } from '../../system/hash'
import type { Delta } from '../feed/describe-change'
import { feedLines, KEEP, type TeamChange, thingsOf } from '../feed/feed-lines'
import { mergeWork } from '../merge/merge-work'
import { OwnWrites } from './own-writes'

/** Several changes may make one line. */
const SEEN_KEEP = 4 * KEEP

interface SeenChange extends Pick<FeedLine, 'path' | 'at' | 'place' | 'study'> {
  hash: string
  delta: Delta
}

interface Host {
  root: string
  history: History
  /** What the researcher is called here. */
  me(): Promise<string>
}

export interface TeamChanges {
  saw(path: string, before: string | null, after: string): Promise<void>
  list(present: PresenceRecord[]): Promise<FeedLine[]>
}

/** Remembers what a drive brought since the Workspace opened, and tells whose it is. */
export function createTeamChanges({ root, history, me }: Host): TeamChanges {
  const own = new OwnWrites(history)
  let changes: SeenChange[] = []

  return {
    async saw(path, before, after) {
      // A file with no earlier text has nothing to be compared with, so its arrival isn't told.
      if (before === null || path.startsWith(`${APP_FOLDER}/`)) return
      const hash = sha256(after)
      if (await own.has(hash)) return
      const delta = await mergeWork('describeChange', path, before, after)
      if (!delta) return
      const { placeNameOf } = await import('../feed/place-name')
      const place = await placeNameOf(root, path)
      const now = Date.now()
      // A file that is gone by now counts as changed now, and a time ahead of this clock is cut to
      // now. An older time stays: what was written at 9 and arrives at 11 is told as of 9.
      const changedAt = (await lookInside(root, path))?.mtimeMs ?? now
      changes.push({ path, hash, at: Math.min(now, changedAt), delta, place, study: studyOf(path) })
      // `feedLines` needs the oldest first, and changes can arrive out of order. With KEEP at 100,
      // the latest 400 stay. Nothing is awaited between the push and this line, so calls that
      // overlap lose no change.
      changes = changes.sort((a, b) => a.at - b.at).slice(-SEEN_KEEP)
    },
    async list(present) {
      const name = await me()
      const marks = marksOf(present)
      return feedLines(
        changes.flatMap((change) => {
          const { hash, ...seen } = change
          const mark = marks.get(`${hash} ${change.path}`)
          const people = mark ? byWriter(change.delta, name, mark) : byAuthor(change.delta, name)
          return people.map((person) => ({ ...seen, ...person }))
        }),
      )
    },
  }
}

type Person = Pick<TeamChange, 'name' | 'email' | 'agent' | 'things'>
type Writer = Pick<Person, 'name' | 'email' | 'agent'>

/** Who says that they wrote a version. */
function marksOf(present: readonly PresenceRecord[]): Map<string, Writer> {
  const marks = new Map<string, Writer>()
  for (const { name, email, changes } of present)
    for (const { hash, path, agent } of changes) {
      const key = `${hash} ${path}`
      // If two records claim the same text at the same path, the first in the list wins.
      if (!marks.has(key)) marks.set(key, { name, email, agent })
    }
  return marks
}

/** All of it is one teammate's, but for what bears this researcher's name. */
function byWriter({ items }: Delta, me: string, writer: Writer): Person[] {
  const things = thingsOf(items.filter(({ author }) => author !== me))
  // A file without items is the writer's as a whole. If there were items and all bear this
  // researcher's name, nothing is left to tell.
  return things.length > 0 || items.length === 0 ? [{ ...writer, things }] : []
}

/** Nobody says that it is theirs: it is whose name its items bear. */
function byAuthor({ items }: Delta, me: string): Person[] {
  const others = items.filter(({ author }) => author !== null && author !== me)
  const names = new Set(others.map(({ author }) => author!))
  return [...names].flatMap((name) =>
    [false, true].flatMap((agent) => {
      // Hand and agent are told apart: two notes by Ben and one by his agent give two entries.
      // Items without an author were dropped above, so a file that nobody signs gives none.
      const theirs = others.filter((item) => item.author === name && item.agent === agent)
      return theirs.length > 0 ? [{ name, email: '', agent, things: thingsOf(theirs) }] : []
    }),
  )
}
