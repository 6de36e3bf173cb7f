import type { YAMLMap } from 'yaml'
import { basename } from '../../base/text'
import { asMapping } from '../../base/yaml'
import type { ReadOnlyWorkspace, Workspace } from '../../kernel/model/workspace'
import { type Parser, parsedFile, sharedInPass } from '../../kernel/parsed-files'
import { frontFile } from '../../records/files/parsed-text'
import { referenceFiles } from '../../records/files/record-files'
import { StudyError } from '../../records/model/errors'
import { NOTE_ID } from '../../records/model/ids'
import { FINDINGS_AREA, NOTES_FILE } from '../../records/model/paths'
import type { Note } from '../../records/model/records'
import { duplicateSessions } from '../../sessions/session-records'
import { NotesDocument, notesInFile } from './notes-file'

/** Ids that a file mentions, so that looking for one Note doesn't parse them all. */
const mentionedNotes: Parser<ReadonlySet<string>> = {
  name: 'mentioned-notes',
  parse: (text) => new Set(text.match(/note-[0-9a-z]+/g)),
}

/**
 * How far a notes file is from the one that everybody reads: a drive's conflict
 * copy (`notes 2.yaml`) and, further, a copied Session hold the same Notes, and
 * both sort before the original.
 */
export async function copyRanks(workspace: ReadOnlyWorkspace): Promise<(file: string) => number> {
  const copied = [...(await duplicateSessions(workspace)).keys()]
  return (file) => {
    if (copied.some((folder) => file.startsWith(`${folder}/`))) return 2
    return basename(file) === NOTES_FILE ? 0 : 1
  }
}

/** Every notes file, originals first: whoever looks for a Note means the one there. */
const notesFiles = (workspace: ReadOnlyWorkspace): Promise<string[]> =>
  sharedInPass(workspace, 'notes-files', async () => {
    const [files, rankOf] = await Promise.all([referenceFiles(workspace), copyRanks(workspace)])
    return files.toSorted((a, b) => rankOf(a) - rankOf(b))
  })

/** For each Note id the notes files that mention it, in the order to look through them. */
export const noteMentions = (
  workspace: ReadOnlyWorkspace,
): Promise<ReadonlyMap<string, readonly string[]>> =>
  sharedInPass(workspace, 'note-mentions', async () => {
    const files = await notesFiles(workspace)
    const mentioned = await Promise.all(
      files.map((file) => parsedFile(workspace, file, mentionedNotes)),
    )
    const mentions = new Map<string, string[]>()
    for (const [index, ids] of mentioned.entries())
      for (const id of ids ?? []) {
        const others = mentions.get(id)
        if (others) others.push(files[index]!)
        else mentions.set(id, [files[index]!])
      }
    return mentions
  })

const filesWith = async (workspace: ReadOnlyWorkspace, id: string): Promise<readonly string[]> =>
  (await noteMentions(workspace)).get(id) ?? []

/** The first file that holds the Note, and the Note. */
export async function findNote(
  workspace: ReadOnlyWorkspace,
  id: string,
): Promise<{ file: string; note: Note } | null> {
  for (const file of await filesWith(workspace, id)) {
    const notes = await notesInFile(workspace, file).catch(() => [])
    const note = notes.find((each) => each.id === id)
    if (note) return { file, note }
  }
  return null
}

/**
 * The file that the last change was in. Notes are mostly edited one after
 * another in one Session, and looking through all of them takes longer than
 * the edit. Only ids that a copied Session shares are looked up again.
 */
const lastChanged = new WeakMap<
  Workspace,
  { file: string; mentions: Awaited<ReturnType<typeof noteMentions>> }
>()

/** Also finds an entry that doesn't read as a Note, so that it can be mended or removed. */
export async function openNote(workspace: Workspace, id: string): Promise<OpenNote> {
  const last = lastChanged.get(workspace)
  if (last && (last.mentions.get(id) ?? []).length < 2) {
    const near = await openIn(workspace, last.file, id).catch(() => null)
    if (near) return near
  }
  const files = await (NOTE_ID.test(id) ? filesWith(workspace, id) : notesFiles(workspace))
  for (const file of files) {
    const found = await openIn(workspace, file, id)
    if (!found) continue
    if (basename(file) === NOTES_FILE)
      lastChanged.set(workspace, { file, mentions: await noteMentions(workspace) })
    return found
  }
  throw new StudyError(`No Note ${id}`)
}

interface OpenNote {
  document: NotesDocument
  entry: YAMLMap
}

async function openIn(workspace: Workspace, file: string, id: string): Promise<OpenNote | null> {
  if (!(await workspace.readFile(file)).includes(id)) return null
  const document = await NotesDocument.open(workspace, file)
  const entry = document.entry(id)
  return entry && { document, entry }
}

/** Ids of the Notes that a Study's Findings cite. */
export async function citedNotes(workspace: ReadOnlyWorkspace, study: string): Promise<string[]> {
  const cited = new Set<string>()
  for (const { kind, path } of await workspace.list(`${study}/${FINDINGS_AREA}`)) {
    if (kind !== 'file' || !path.endsWith('.md')) continue
    const evidence = (await parsedFile(workspace, path, frontFile))?.map.evidence
    for (const item of Array.isArray(evidence) ? evidence : []) {
      const { type, id } = asMapping(item) ?? {}
      if (typeof id === 'string' && typeof type === 'string' && type.endsWith('-note'))
        cited.add(id)
    }
  }
  return [...cited]
}
