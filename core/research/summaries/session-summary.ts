/*
 * Reads a Session's summary and tells whether it still matches the Notes. The front matter stores
 * a hash of the Notes, which is compared with one computed from the Notes as they are now.
 * `summaryState` gives just the verdict, while `readSummary` builds the full record with
 * provenance, citations, dimensions and research questions. Both parse the file through the same
 * `summaryFile` parser.
 */
import { asMapping, type Mapping, readYamlAsText } from '../../base/yaml'
import { readResearchQuestions } from '../../documents/plan/research-questions'
import { type EvidenceRef, sourceNoteRef, transcriptNoteRef } from '../../kernel/model/evidence'
import type { ReadOnlyWorkspace, Workspace } from '../../kernel/model/workspace'
import { type Parser, parsedFile, readPass } from '../../kernel/parsed-files'
import { splitSummary } from '../../records/files/front-matter'
import { textOf } from '../../records/files/record-fields'
import { summaryTokens } from '../../records/model/bracket-tokens'
import { SUMMARY_FILE } from '../../records/model/paths'
import type { Note } from '../../records/model/records'
import type { SummaryRecord } from '../../records/model/summary-records'
import { readSession } from '../../sessions/list-sessions'
import { readDimensions } from '../codebook/codebook-file'
import { findNote } from '../notes/note-lookup'
import { notesFileOf, notesInFile } from '../notes/notes-file'
import { notesHash } from './notes-hash'

/** Every value as its text: a hash that happens to be all digits stays one. */
export const frontMatter = (text: string): Mapping =>
  asMapping(readYamlAsText(splitSummary(text).front ?? '')) ?? {}

const summaryFile: Parser<{ front: Mapping; body: string; cited: string[] }> = {
  name: 'session-summary',
  parse(text) {
    // Returning an empty array drops tokens of other kinds, as `flatMap` flattens it away.
    const cited = summaryTokens(text).flatMap(({ kind, id }) => (kind === 'note' ? id : []))
    // The set keeps a Note cited twice once, at its first place in the text.
    return { front: frontMatter(text), body: splitSummary(text).body, cited: [...new Set(cited)] }
  },
}

/** The Session's `summary.md`. */
export const summaryFileOf = (folder: string): string => `${folder}/${SUMMARY_FILE}`

/**
 * A missing hash, or one that isn't text, becomes null.
 */
const storedHash = ({ notesHash: hash }: Mapping): string | null =>
  typeof hash === 'string' ? hash : null

/** Whether a Session has a summary, and whether its Notes have changed since. */
export async function summaryState(
  workspace: ReadOnlyWorkspace,
  folder: string,
  notes: readonly Note[],
): Promise<'none' | 'stale' | 'current'> {
  const summary = await parsedFile(workspace, summaryFileOf(folder), summaryFile)
  if (!summary) return 'none'
  const hash = storedHash(summary.front)
  // Without a stored hash there is nothing to compare, so a summary written by hand without front
  // matter is `current` and not `stale`.
  return hash !== null && hash !== notesHash(notes) ? 'stale' : 'current'
}

export const readSummary = (workspace: Workspace, ref: string): Promise<SummaryRecord> =>
  readPass(workspace, async () => {
    const { folder, study } = await readSession(workspace, ref)
    const file = summaryFileOf(folder)
    const notes = await notesInFile(workspace, notesFileOf(folder))
    const summary = await parsedFile(workspace, file, summaryFile)
    // A Session without a summary is no error: it reads as an empty body without citations, and
    // `exists` tells the difference.
    const { front, body, cited } = summary ?? { front: {}, body: '', cited: [] }
    const hash = storedHash(front)
    // Computed even without a summary, so a caller can learn which hash a new one should carry.
    const currentHash = notesHash(notes)
    return {
      file,
      exists: summary !== null,
      body,
      provenance: {
        source: front.source === 'agent' || front.source === 'manual' ? front.source : null,
        author: textOf(front.author),
        skill: textOf(front.skill),
        written: textOf(front.written),
      },
      notesHash: hash,
      currentHash,
      stale: hash !== null && hash !== currentHash,
      notes: notes.length,
      citations: await Promise.all(cited.map((id) => citationOf(workspace, id, notes))),
      dimensions: await readDimensions(workspace, 'summaries'),
      questions: await readResearchQuestions(workspace, study.path),
    }
  })

async function citationOf(
  workspace: Workspace,
  id: string,
  notes: readonly Note[],
): Promise<EvidenceRef> {
  // The Session's own Notes are at hand and tried first; the lookup across the Workspace is only
  // for a Note cited from elsewhere.
  const note = notes.find((each) => each.id === id) ?? (await findNote(workspace, id))?.note
  // A Note that can't be found still gets a reference, as a transcript Note, so the citation isn't
  // lost from the list.
  return note?.anchor.kind === 'source' ? sourceNoteRef(id) : transcriptNoteRef(id)
}
