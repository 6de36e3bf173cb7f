/*
 * Decides which Notes pass the filters and what each filter has to offer. `filterGroups` narrows
 * the groups for display, while `filterOptions` reads whatever groups it is given, so pass it the
 * unfiltered ones or choices vanish as filters are set. The values it offers are the ones
 * `filterGroups` compares with.
 */
import { AGENT_AUTHOR, authorOf, matchesNote } from '../../../core/records/model/matches-note'
import type { NotesOfStudy } from '../../../core/records/model/note-records'
import { NOTE_KINDS, type NoteGroup } from './note-groups'
import { found } from './note-search'

/** An empty text lets everything pass. */
export interface NoteFilters {
  search: string
  code: string
  /** Folder or id of a Session, Document or Dataset. */
  owner: string
  kind: string
  author: string
  cited: '' | 'cited' | 'uncited'
}

export const NO_NOTE_FILTERS: NoteFilters = {
  search: '',
  code: '',
  owner: '',
  kind: '',
  author: '',
  cited: '',
}

/**
 * Relies on every field being a string whose resting value is empty. A field of another type would
 * count as always filtered.
 */
export const isFiltered = (filters: NoteFilters): boolean =>
  Object.values(filters).some((value) => value !== '')

/** The groups with the Notes that pass, without those left with none. */
export function filterGroups(
  groups: readonly NoteGroup[],
  cited: ReadonlySet<string>,
  filters: NoteFilters,
): NoteGroup[] {
  // Renamed to the names `matchesNote` takes: the owner, of whatever sort, goes in as `session`.
  const { search, code: tag, owner: session, kind, author } = filters
  // A Note has to pass every filter. For citation, “cited” wants membership in the set to be true
  // and “uncited” wants it false.
  return groups.flatMap((group) => {
    if (kind && group.kind !== kind) return []
    const notes = group.notes.filter(
      (note) =>
        matchesNote(note, group.owner, { tag, author, session }) &&
        (!filters.cited || cited.has(note.id) === (filters.cited === 'cited')) &&
        found(note, search),
    )
    // What loses nothing stays as it is, and isn't drawn again.
    if (notes.length === group.notes.length && notes.length > 0) return group
    // A copy, so the group that was passed in keeps its full list.
    return notes.length > 0 ? [{ ...group, notes }] : []
  })
}

export interface Option {
  value: string
  label: string
}

/** What each filter offers, from what the Study holds. */
export function filterOptions({ codes, dimensions }: NotesOfStudy, groups: readonly NoteGroup[]) {
  const notes = groups.flatMap((group) => group.notes)
  // Codes that no Note carries aren't offered, as they would find nothing.
  const used = new Set(notes.flatMap(({ tags }) => tags))
  // Each author once, without Notes that yield an empty author, since an empty value means no
  // filter.
  const authors = [...new Set(notes.map(authorOf))].filter(Boolean).sort()
  const kinds = new Set(groups.map(({ kind }) => kind))
  const dimensionOf = new Map(dimensions.map(({ id, name }) => [id, name]))
  return {
    code: codes
      .filter(({ id }) => used.has(id))
      .map(({ id, name, dimension }): Option => {
        // A code whose dimension is absent or unknown goes by its bare name; otherwise it reads
        // like “Mood: Calm”.
        const of = dimension && dimensionOf.get(dimension)
        return { value: id, label: of ? `${of}: ${name}` : name }
      }),
    owner: groups.map(({ owner, name }): Option => ({ value: owner.folder, label: name })),
    kind: NOTE_KINDS.filter(({ value }) => kinds.has(value)) as readonly Option[],
    author: authors.map(
      (author): Option => ({ value: author, label: author === AGENT_AUTHOR ? 'Agent' : author }),
    ),
    cited:
      notes.length > 0
        ? [
            { value: 'uncited', label: 'Not cited by a Finding' },
            { value: 'cited', label: 'Cited by a Finding' },
          ]
        : [],
  }
}
