/*
 * Counts Notes and the distinct Sessions behind them, filtered and, on request, grouped. The query
 * is checked first; then each Study's Sessions and sources are brought into one common shape, so
 * that a single loop can tally their Notes. Each Note adds to the total, and if it passes the
 * filters also to the overall tally and to the group of each of its keys. Labels are gathered
 * separately under the same keys and joined to the groups at the end.
 */
import { compareTitles } from '../../base/text'
import type { Workspace } from '../../kernel/model/workspace'
import { readPass } from '../../kernel/parsed-files'
import { QueryError } from '../../records/model/errors'
import { AGENT_AUTHOR, authorOf, matchesNote } from '../../records/model/matches-note'
import {
  NOTE_DIMENSIONS,
  type NoteCounts,
  type NoteDimension,
  type NoteQuery,
  type NotesOfStudy,
} from '../../records/model/note-records'
import { type Note, type Study, studyRef } from '../../records/model/records'
import { findStudy, listStudies } from '../../records/studies/list-studies'
import { countsAsSession } from '../../sessions/model/session'
import { readStudyNotes } from './study-notes'

const FILTERS = ['study', 'tag', 'session', 'author'] as const

type Filters = NoteCounts['filters']

/**
 * Undefined, null and empty filters count as not given and don't appear in the result. Other
 * values that aren't text are refused, and keys outside the list are dropped silently.
 */
function cleanFilters(given: NoteQuery['filters']): Filters {
  const filters: Filters = {}
  for (const key of FILTERS) {
    const value: unknown = given?.[key]
    if (value === undefined || value === null || value === '') continue
    if (typeof value !== 'string') throw new QueryError(`The ${key} filter must be text.`)
    filters[key] = value
  }
  return filters
}

/**
 * Without a grouping the result is null, which leaves the list of groups empty.
 */
function groupingOf(by: NoteQuery['by']): NoteDimension | null {
  if (!by) return null
  if (NOTE_DIMENSIONS.includes(by)) return by
  throw new QueryError(`Can't group by “${by}”; use one of ${NOTE_DIMENSIONS.join(', ')}.`)
}

/** What a Note was taken on. */
interface Owner {
  id: string
  folder: string
  name: string
  /** The Session's id when its Notes add a Session to the counts. */
  counts: string | null
  notes: readonly Note[]
}

const ownersOf = ({ sessions, sources }: NotesOfStudy): Owner[] => [
  ...sessions.map(({ session, notes }) => ({
    id: session.duplicateOf ? '' : session.id,
    folder: session.folder,
    name: session.name,
    counts: countsAsSession(session) ? session.id : null,
    notes,
  })),
  ...sources.map(({ source, notes }) => ({
    id: source.id,
    folder: source.folder,
    name: source.title,
    counts: null,
    notes,
  })),
]

function keysOf(by: NoteDimension, note: Note, owner: Owner, study: Study): readonly string[] {
  switch (by) {
    case 'tag':
      // A Note with several tags belongs to several groups; one without tags goes under the empty
      // key, which is labelled at the end.
      return note.tags.length > 0 ? note.tags : ['']
    case 'session':
      return [owner.id || owner.folder]
    case 'author':
      return [authorOf(note)]
    case 'study':
      return [studyRef(study)]
  }
}

const EMPTY_LABEL: Record<NoteDimension, string> = {
  tag: 'Untagged',
  session: '',
  author: 'Unknown author',
  study: '',
}

/** Names of the keys that a Study's Notes can have. */
function* labelsOf(
  by: NoteDimension | null,
  study: Study,
  { codes, dimensions }: NotesOfStudy,
  owners: readonly Owner[],
): Generator<[key: string, label: string]> {
  if (by === 'tag') {
    const names = new Map(dimensions.map(({ id, name }) => [id, name]))
    // A code in a dimension shows both names: code “Calm” in dimension “Mood” becomes “Mood:
    // Calm”.
    for (const { id, name, dimension } of codes)
      yield [id, dimension ? `${names.get(dimension)}: ${name}` : name]
  }
  // The key must be built as in keysOf, or the groups won't find their names.
  if (by === 'session') for (const { id, folder, name } of owners) yield [id || folder, name]
  if (by === 'author') yield [AGENT_AUTHOR, 'Agent']
  if (by === 'study') yield [studyRef(study), study.name]
}

interface Tally {
  notes: number
  sessions: Set<string>
}

/**
 * Each call adds a Note, but a Session's id enters the set once: five Notes from one Session give
 * 5 Notes and 1 Session. Notes on a source add no Session.
 */
function count(tally: Tally, owner: Owner): void {
  tally.notes++
  if (owner.counts !== null) tally.sessions.add(owner.counts)
}

/** The counts that researchers and the agent quote: Notes, and the Sessions behind them. */
export const queryNotes = (workspace: Workspace, query?: NoteQuery): Promise<NoteCounts> =>
  readPass(workspace, async () => {
    const filters = cleanFilters(query?.filters)
    const by = groupingOf(query?.by)
    // A Study filter also limits what is read, so the total then covers that Study alone.
    const studies = filters.study
      ? [await findStudy(workspace, filters.study)]
      : await listStudies(workspace)
    const matched: Tally = { notes: 0, sessions: new Set() }
    const groups = new Map<string, Tally>()
    const labels = new Map<string, string>()
    let total = 0
    for (const study of studies) {
      const inStudy = await readStudyNotes(workspace, study.path)
      const owners = ownersOf(inStudy)
      for (const [key, label] of labelsOf(by, study, inStudy, owners)) labels.set(key, label)
      for (const owner of owners)
        for (const note of owner.notes) {
          // Counted before the filters, so that the total stays comparable with the matched
          // number.
          total++
          if (!matchesNote(note, owner, filters)) continue
          count(matched, owner)
          // A Note with two different tags adds 1 to the matched Notes and 1 to each of two
          // groups, so the groups can add up to more than the matched number.
          for (const key of by ? keysOf(by, note, owner, study) : []) {
            const group = groups.get(key) ?? { notes: 0, sessions: new Set() }
            groups.set(key, group)
            count(group, owner)
          }
        }
    }
    // A key without a known label is shown as it is. The empty key can arise just when there is a
    // grouping, which is why the dimension is taken as present there. Larger groups come first,
    // and equal ones are ordered by key.
    return {
      filters,
      by,
      total,
      matched: matched.notes,
      sessions: matched.sessions.size,
      groups: [...groups]
        .map(([key, { notes, sessions }]) => ({
          key,
          label: key ? (labels.get(key) ?? key) : EMPTY_LABEL[by!],
          notes,
          sessions: sessions.size,
        }))
        .sort((a, b) => b.notes - a.notes || compareTitles(a.key, b.key)),
    }
  })
