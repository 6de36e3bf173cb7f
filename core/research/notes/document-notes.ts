import { readSource, readSourceMarkdown } from '../../documents/sources/list-sources'
import type { ReadOnlyWorkspace, Workspace } from '../../kernel/model/workspace'
import { readPass } from '../../kernel/parsed-files'
import { serially } from '../../kernel/serially'
import { flowNode } from '../../records/files/yaml-edits'
import type { SourceNotes } from '../../records/model/note-records'
import { Passages } from '../../records/model/passages'
import { studyOfPath } from '../../records/model/paths'
import type { Note, SourceAnchor } from '../../records/model/records'
import { codesFor, readDimensions } from '../codebook/codebook-file'
import { byTime } from './anchors'
import { NotesDocument, notesFileOf, notesInFile } from './notes-file'

export interface PlacedNotes {
  /** In the order of the text. */
  notes: Note[]
  /** Ids of Notes whose quote is gone; they keep their old range. */
  unplaced: string[]
  /** Notes that stand elsewhere than their file says. */
  moved: { id: string; anchor: SourceAnchor }[]
}

/** Placing reads the whole Document, so it is done again only when a file changed. */
const placedBefore = new WeakMap<readonly Note[], { text: string; placed: PlacedNotes }>()

/** A Document's Notes where their quotes now stand in its text. */
export async function placeNotes(
  workspace: ReadOnlyWorkspace,
  folder: string,
): Promise<PlacedNotes> {
  const stored = await notesInFile(workspace, notesFileOf(folder))
  if (stored.length === 0) return { notes: [], unplaced: [], moved: [] }
  const text = await readSourceMarkdown(workspace, folder)
  const before = placedBefore.get(stored)
  if (before?.text === text) return before.placed
  const placed = placeAll(byTime(stored), new Passages(text))
  placedBefore.set(stored, { text, placed })
  return placed
}

function placeAll(stored: Note[], passages: Passages): PlacedNotes {
  const unplaced: string[] = []
  const moved: PlacedNotes['moved'] = []
  const notes = stored.map((note) => {
    const { id, anchor, quote } = note
    if (anchor.kind !== 'source') return note
    const range = passages.place(anchor, quote)
    if (!range) unplaced.push(id)
    if (!range || (range.start === anchor.start && range.end === anchor.end)) return note
    const placed = { ...anchor, ...range }
    moved.push({ id, anchor: placed })
    return { ...note, anchor: placed }
  })
  return { notes: byTime(notes), unplaced, moved }
}

/** Anchors that moved with the text are written back on the way. */
export const readSourceNotes = (workspace: Workspace, ref: string): Promise<SourceNotes> =>
  readPass(workspace, async () => {
    const source = await readSource(workspace, ref)
    const { notes, unplaced, moved } = await placeNotes(workspace, source.folder)
    if (moved.length > 0) await reanchor(workspace, source.folder, moved)
    return {
      file: notesFileOf(source.folder),
      source,
      text: await readSourceMarkdown(workspace, source.folder),
      notes,
      unplaced,
      codes: await codesFor(workspace, studyOfPath(source.folder)),
      dimensions: await readDimensions(workspace, 'notes'),
    }
  })

const MOVING = { actor: 'you', owner: 'upkeep', label: 'Move Notes with their words' } as const

const reanchor = (
  workspace: Workspace,
  folder: string,
  moved: PlacedNotes['moved'],
): Promise<void> =>
  workspace.history.action(MOVING, () =>
    serially(workspace, async () => {
      // Nobody asked for this write: when the file can't be changed now, a later read tries again.
      const document = await NotesDocument.open(workspace, notesFileOf(folder)).catch(() => null)
      if (!document) return
      let changed = false
      for (const { id, anchor } of moved) {
        const entry = document.entry(id)
        entry?.set('anchor', flowNode(document.yaml, anchor))
        changed ||= entry !== null
      }
      if (changed) await document.write()
    }),
  )
