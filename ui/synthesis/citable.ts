/*
 * Flattens a Study's notes and analysis outputs into one list of items that a Finding can cite.
 * Transcript notes come first, then source notes, then results, each with a reference made for its
 * kind, a clipped label and the group it belongs to.
 */
import { clip } from '../../core/base/text'
import {
  type EvidenceRef,
  quantResultRef,
  sourceNoteRef,
  transcriptNoteRef,
} from '../../core/kernel/model/evidence'
import type { StudyAnalyses } from '../../core/quant/model/analysis-commands'
import { baseText } from '../../core/quant/model/number-text'
import type { NotesOfStudy } from '../../core/records/model/note-records'
import type { Note } from '../../core/records/model/records'

/** Something that a Finding can cite. */
export interface CitableItem {
  ref: EvidenceRef
  label: string
  /** What it comes from. */
  group: string
}

const LABEL_LENGTH = 70

/** The Notes and Quant Results of a Study, in the order in which they are offered. */
export function citableItems(
  notes: NotesOfStudy | null,
  analyses: StudyAnalyses | null,
): CitableItem[] {
  const itemOf = (
    { id, text, quote }: Note,
    refTo: (id: string) => EvidenceRef,
    group: string,
  ): CitableItem => ({ ref: refTo(id), label: clip(text || quote || id, LABEL_LENGTH), group })
  // Null notes leave this undefined, and the return below turns that into no items, so either
  // argument can be missing without losing the other's.
  const sessions = notes?.sessions.flatMap(({ session, notes }) => {
    const { id, name, stakeholder } = session
    const group = id && !stakeholder ? `${id} · ${name}` : name
    return notes.map((note) => itemOf(note, transcriptNoteRef, group))
  })
  const sources = notes?.sources.flatMap(({ source, notes }) =>
    notes.map((note) => itemOf(note, sourceNoteRef, source.title)),
  )
  const results = analyses?.analyses.flatMap(({ name, outputs }) =>
    outputs.map(({ id, title, kind, n }): CitableItem => {
      // Compared with null and undefined, not by truthiness, so a base of 0 still appears in the
      // label.
      const base = n === null || n === undefined ? kind : `${kind}, ${baseText(n)}`
      return {
        ref: quantResultRef(id),
        label: clip(`${title} (${base})`, LABEL_LENGTH),
        group: `Analysis · ${name}`,
      }
    }),
  )
  return [...(sessions ?? []), ...(sources ?? []), ...(results ?? [])]
}
