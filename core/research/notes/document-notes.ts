import { setKey } from '../../base/yaml'
import { readSource, readSourceMarkdown } from '../../documents/sources/list-sources'
import type { Workspace } from '../../kernel/model/workspace'
import { readPass } from '../../kernel/parsed-files'
import { serially } from '../../kernel/serially'
import { flowNode } from '../../records/files/yaml-edits'
import type { SourceNotes } from '../../records/model/note-records'
import { Passages } from '../../records/model/passages'
import { studyOfPath } from '../../records/model/paths'
import type { Note, SourceAnchor } from '../../records/model/records'
import { codesFor, readDimensions } from '../codebook/codebook-file'
import { byTime } from './anchors'
import { keepFittingText, NotedParagraphs } from './noted-paragraphs'
import { NotesDocument, notesFileOf, notesInFile } from './notes-file'

export interface PlacedNotes {
  /** In the order of the text. */
  notes: Note[]
  /** Ids of Notes whose quote or paragraph is gone; they keep their old range. */
  unplaced: string[]
  /** Notes that stand elsewhere than their file says, or whose paragraph says something else. */
  moved: { id: string; anchor: SourceAnchor; passage: string | undefined }[]
}

interface Placing {
  text: string
  placed: PlacedNotes
  /** The last text in which they all stood where their file says. */
  fitting: string | undefined
}

/** Placing reads the whole Document, so it is done again only when a file changed. */
const placedBefore = new WeakMap<readonly Note[], Placing>()

/** A Document's Notes where their quotes and paragraphs now stand in its text. */
export async function placeNotes(workspace: Workspace, folder: string): Promise<PlacedNotes> {
  const stored = await notesInFile(workspace, notesFileOf(folder))
  if (stored.length === 0) return { notes: [], unplaced: [], moved: [] }
  const text = await readSourceMarkdown(workspace, folder)
  const before = placedBefore.get(stored)
  if (before?.text === text) return before.placed
  const passages = new Passages(text)
  const paragraphs = new NotedParagraphs(passages, workspace, folder, before?.fitting)
  const placed = await placeAll(byTime(stored), passages, paragraphs)
  const fitting = placed.moved.length > 0 ? before?.fitting : text
  placedBefore.set(stored, { text, placed, fitting })
  return placed
}

async function placeAll(
  stored: Note[],
  passages: Passages,
  paragraphs: NotedParagraphs,
): Promise<PlacedNotes> {
  const unplaced: string[] = []
  const moved: PlacedNotes['moved'] = []
  const notes: Note[] = []
  for (const note of stored) {
    notes.push(note)
    const { id, anchor, quote, passage } = note
    if (anchor.kind !== 'source') continue
    const isNoted = passage !== undefined && !quote.trim()
    const paragraph = isNoted ? await paragraphs.find(anchor.start, passage) : null
    const range = isNoted ? paragraph : passages.place(anchor, quote)
    if (!range) {
      unplaced.push(id)
      continue
    }
    const { start, end } = range
    const words = paragraph?.words
    if (start === anchor.start && end === anchor.end && words === passage) continue
    const placed = { ...anchor, start, end }
    moved.push({ id, anchor: placed, passage: words })
    const { passage: _, ...others } = note
    notes[notes.length - 1] = { ...others, anchor: placed, ...(words && { passage: words }) }
  }
  return { notes: byTime(notes), unplaced, moved }
}

/** Anchors that moved with the text are written back on the way. */
export const readSourceNotes = (workspace: Workspace, ref: string): Promise<SourceNotes> =>
  readPass(workspace, async () => {
    const source = await readSource(workspace, ref)
    const { notes, unplaced, moved } = await placeNotes(workspace, source.folder)
    if (moved.length > 0) await reanchor(workspace, source.folder)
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

const reanchor = (workspace: Workspace, folder: string): Promise<void> =>
  workspace.history.action(MOVING, () =>
    serially(workspace, async () => {
      // Nobody asked for this write: when the file can't be changed now, a later read tries again.
      const document = await NotesDocument.open(workspace, notesFileOf(folder)).catch(() => null)
      if (!document) return
      // Placed anew: somebody may have moved one to another place a moment ago.
      const { moved } = await placeNotes(workspace, folder)
      let changed = false
      for (const { id, anchor, passage } of moved) {
        const entry = document.entry(id)
        if (!entry) continue
        entry.set('anchor', flowNode(document.yaml, anchor))
        setKey(document.yaml, entry, 'passage', passage)
        changed = true
      }
      if (!changed) return
      if (moved.some(({ passage }) => passage)) await keepFittingText(workspace, folder)
      await document.write()
    }),
  )
