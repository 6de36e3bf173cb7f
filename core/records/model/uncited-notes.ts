/*
 * Lists the Notes that no Finding's evidence refers to, grouped by tag. Notes of Sessions and
 * Documents are first brought into one shape, then matched with the evidence by `evidenceKey`, and
 * what is left is grouped and sorted.
 */
import { compareTitles } from '../../base/text'
import { sourceNoteRef, transcriptNoteRef } from '../../kernel/model/evidence'
import { evidenceKey } from './finding-counts'
import type { NotesOfStudy } from './note-records'
import type { SynthesisRecord, UncitedNote, UncitedNotes } from './synthesis-records'

/** Notes that no Finding of the Study cites yet, by tag. */
export function uncitedNotes(
  { study, findings }: Pick<SynthesisRecord, 'study' | 'findings'>,
  studyNotes: NotesOfStudy,
): UncitedNotes {
  // Evidence in either role counts as cited, also when it contradicts its Finding.
  const cited = new Set(
    findings.flatMap(({ evidence }) => evidence.map((each) => evidenceKey(each.ref))),
  )
  const notes = citable(studyNotes)
  const uncited = notes.filter((note) => !cited.has(evidenceKey(note.ref)))
  return {
    study,
    total: notes.length,
    uncited: uncited.length,
    groups: byTag(uncited, studyNotes.codes),
  }
}

function citable({ sessions, sources }: NotesOfStudy): UncitedNote[] {
  // Notes of a stakeholder's Session, or of one without an id, still count in `total`; only their
  // `sessions` list stays empty.
  const said = sessions.flatMap(({ session: { id, name, stakeholder }, notes }) =>
    notes.map((note) => ({
      ref: transcriptNoteRef(note.id),
      note,
      origin: name,
      sessions: id && !stakeholder ? [id] : [],
    })),
  )
  const written = sources.flatMap(({ source, notes }) =>
    notes.map((note) => ({
      ref: sourceNoteRef(note.id),
      note,
      origin: source.title,
      sessions: [],
    })),
  )
  return [...said, ...written]
}

/** A Note stands under each of its tags, in the Codebook's order; unknown tags follow, then none. */
function byTag(notes: UncitedNote[], codes: NotesOfStudy['codes']): UncitedNotes['groups'] {
  const groups = new Map<string, UncitedNote[]>()
  for (const each of notes) {
    // A Note with two tags stands in two groups, so the group sizes can add up to more than
    // `uncited`.
    for (const tag of each.note.tags.length > 0 ? each.note.tags : ['']) {
      const group = groups.get(tag)
      if (group) group.push(each)
      else groups.set(tag, [each])
    }
  }
  const known = new Map(codes.map(({ id, name }, place) => [id, { place, name }]))
  // With 10 codes, known tags get places 0 to 9, unknown ones 10 and the untagged group 11.
  // Unknown tags thus tie and are sorted by their key. `??` keeps place 0, which `||` would throw
  // away.
  const placeOf = (key: string) => known.get(key)?.place ?? (key ? codes.length : codes.length + 1)
  return [...groups]
    .map(([key, group]) => ({
      key,
      label: known.get(key)?.name ?? (key || 'Untagged'),
      notes: group,
    }))
    .sort((a, b) => placeOf(a.key) - placeOf(b.key) || compareTitles(a.key, b.key))
}
