import type { YAMLMap } from 'yaml'
import { basename } from '../../base/text'
import { asMapping } from '../../base/yaml'
import { readInside } from '../../kernel/inside'
import type { ReadOnlyWorkspace, Workspace } from '../../kernel/model/workspace'
import { type BytesParser, parsedFile, sharedInPass } from '../../kernel/parsed-files'
import { frontFile } from '../../records/files/parsed-text'
import { referenceFiles } from '../../records/files/record-files'
import { StudyError } from '../../records/model/errors'
import { NOTE_ID } from '../../records/model/ids'
import { FINDINGS_AREA, NOTES_FILE } from '../../records/model/paths'
import type { Note } from '../../records/model/records'
import { duplicateSessions } from '../../sessions/list-sessions'
import { NotesDocument, notesInFile } from './notes-file'

const ID_START = 'note-'
const isIdSign = (byte = 0): boolean =>
  (byte >= 0x30 && byte <= 0x39) || (byte >= 0x61 && byte <= 0x7a)

/**
 * Ids that a file mentions, so that looking for one Note doesn't parse them all. Making texts of
 * hundreds of files would take longer than this.
 */
const mentionedNotes: BytesParser<ReadonlySet<string>> = {
  name: 'mentioned-notes',
  parseBytes(bytes) {
    const file = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length)
    const ids = new Set<string>()
    for (let end = 0; ; ) {
      const start = file.indexOf(ID_START, end)
      if (start < 0) return ids
      end = start + ID_START.length
      while (isIdSign(file[end])) end++
      ids.add(file.toString('latin1', start, end))
    }
  },
}

/**
 * How far a notes file is from the one that everybody reads: a drive's conflict
 * copy (`notes 2.yaml`) and, further, a copied Session hold the same Notes, and
 * both sort before the original.
 */
export const copyRanks = (workspace: ReadOnlyWorkspace): Promise<(file: string) => number> =>
  sharedInPass(workspace, 'copy-ranks', async () => {
    const copied = [...(await duplicateSessions(workspace)).keys()]
    return (file) => {
      if (copied.some((folder) => file.startsWith(`${folder}/`))) return 2
      return basename(file) === NOTES_FILE ? 0 : 1
    }
  })

/** Every notes file, originals first: whoever looks for a Note means the one there. */
const notesFiles = (workspace: ReadOnlyWorkspace): Promise<string[]> =>
  sharedInPass(workspace, 'notes-files', async () => {
    const [files, rankOf] = await Promise.all([referenceFiles(workspace), copyRanks(workspace)])
    return files.toSorted((a, b) => rankOf(a) - rankOf(b))
  })

/** For each Note id the notes files that mention it. */
export type Mentions = ReadonlyMap<string, readonly string[]>

async function mentionsBy(
  workspace: ReadOnlyWorkspace,
  idsIn: (file: string) => Promise<ReadonlySet<string> | null>,
): Promise<Mentions> {
  const files = await referenceFiles(workspace)
  const mentioned = await Promise.all(files.map(idsIn))
  const mentions = new Map<string, string[]>()
  for (const [index, ids] of mentioned.entries())
    for (const id of ids ?? []) {
      const others = mentions.get(id)
      if (others) others.push(files[index]!)
      else mentions.set(id, [files[index]!])
    }
  return mentions
}

/** Asked at every edit, so the app keeps what it read of each file. */
export const noteMentions = (workspace: ReadOnlyWorkspace): Promise<Mentions> =>
  sharedInPass(workspace, 'note-mentions', () =>
    mentionsBy(workspace, (file) => parsedFile(workspace, file, mentionedNotes)),
  )

/** For the tool, which ends at once: an agent waits while it goes through hundreds of files. */
export const mentionsReadOnce = (workspace: ReadOnlyWorkspace): Promise<Mentions> =>
  sharedInPass(workspace, 'note-mentions-once', () =>
    mentionsBy(workspace, (file) =>
      readInside(workspace.root, file).then(mentionedNotes.parseBytes, () => null),
    ),
  )

/** The notes files that mention a Note's id, in the order to look through them. */
export async function filesMentioning(
  workspace: ReadOnlyWorkspace,
  id: string,
  mentions = noteMentions,
): Promise<readonly string[]> {
  const files = (await mentions(workspace)).get(id) ?? []
  if (files.length < 2) return files
  const rankOf = await copyRanks(workspace) // which reads every Session's file
  return files.toSorted((a, b) => rankOf(a) - rankOf(b))
}

/** The first file that holds the Note, and the Note. */
export async function findNote(
  workspace: ReadOnlyWorkspace,
  id: string,
): Promise<{ file: string; note: Note } | null> {
  for (const file of await filesMentioning(workspace, id)) {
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
  const files = await (NOTE_ID.test(id) ? filesMentioning(workspace, id) : notesFiles(workspace))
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
