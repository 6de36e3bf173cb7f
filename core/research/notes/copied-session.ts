/*
 * Gives a copied Session new ids where it shares them with another. Within one serial step it
 * first replaces the ids of shared Notes in the Session's files, then carries the same
 * replacements into the summary text, and finally changes the Session's own id. The map of old to
 * new ids links the first two stages, so the Notes must be done before the summary. A Session that
 * isn't a duplicate goes straight to the last stage.
 */
import { isMap } from 'yaml'
import { asMapping, setKey } from '../../base/yaml'
import type { ReadOnlyWorkspace, Workspace } from '../../kernel/model/workspace'
import { parsedFile } from '../../kernel/parsed-files'
import { serially } from '../../kernel/serially'
import { joinFront, openFront, splitSummary } from '../../records/files/front-matter'
import { yamlFile } from '../../records/files/parsed-text'
import { textOrEmpty } from '../../records/files/read-text'
import { referenceFiles } from '../../records/files/record-files'
import { setFields } from '../../records/files/yaml-edits'
import { summaryTokens } from '../../records/model/bracket-tokens'
import { SummaryError } from '../../records/model/errors'
import { NOTE_ID } from '../../records/model/ids'
import { pathForm } from '../../records/model/paths'
import { readSession } from '../../sessions/list-sessions'
import type { SessionRecord } from '../../sessions/model/session'
import { replaceSharedId } from '../../sessions/session-details'
import { notesHash } from '../summaries/notes-hash'
import { frontMatter, summaryFileOf } from '../summaries/session-summary'
import { filesMentioning } from './note-lookup'
import { NotesDocument, notesFileOf, notesInFile } from './notes-file'

/** Kept over the tries of a change that others overtake. */
interface Renewal {
  /** Old ids of Notes with their new ones. */
  ids: Map<string, string>
  /** The summary was written from the Notes as they were. */
  isCurrent?: boolean
}

/**
 * Makes a copied Session one of its own, with the Notes it shares with another:
 * an edit there would change them in both.
 */
export function giveNewId(workspace: Workspace, ref: string): Promise<SessionRecord> {
  // Made outside the step, so a repeated run finds the ids it handed out before instead of drawing
  // others for Notes that are partly rewritten.
  const renewal: Renewal = { ids: new Map() }
  return serially(workspace, async () => {
    const { folder, duplicateOf } = await readSession(workspace, ref)
    if (duplicateOf) {
      await renewNotes(workspace, folder, renewal)
      await renewSummary(workspace, folder, renewal)
    }
    // Last, so that a copy whose Notes aren't done yet can still get its id.
    return replaceSharedId(workspace, ref)
  })
}

async function renewNotes(workspace: Workspace, folder: string, renewal: Renewal): Promise<void> {
  const summary = await textOrEmpty(workspace, summaryFileOf(folder))
  const stored = frontMatter(summary).notesHash
  // The first answer stays: on a later try the notes file may already hold new ids, and its hash
  // would no longer match the stored one.
  renewal.isCurrent ??=
    stored !== undefined && stored === notesHash(await notesInFile(workspace, notesFileOf(folder)))
  for (const file of await referenceFiles(workspace, folder)) {
    const document = await NotesDocument.open(workspace, file)
    let isChanged = false
    for (const note of document.list.items) {
      const id = isMap(note) ? note.get('id') : null
      if (!isMap(note) || typeof id !== 'string' || !NOTE_ID.test(id)) continue
      // An id already in the map skips the search, so a Note that occurs in several of the
      // folder's files gets the same new id in each.
      if (!renewal.ids.has(id) && (await isInOtherSession(workspace, id, folder)))
        renewal.ids.set(id, workspace.newId('research.note'))
      if (!renewal.ids.has(id)) continue
      setKey(document.yaml, note, 'id', renewal.ids.get(id))
      isChanged = true
    }
    if (isChanged) await document.write()
  }
}

const IN_SESSION = pathForm('studies/*/sessions/*/*')

async function isInOtherSession(
  workspace: ReadOnlyWorkspace,
  id: string,
  folder: string,
): Promise<boolean> {
  for (const file of await filesMentioning(workspace, id)) {
    // The slash keeps a folder whose name merely begins with this one's from being taken for it.
    if (!IN_SESSION.test(file) || file.startsWith(`${folder}/`)) continue
    const notes = asMapping((await parsedFile(workspace, file, yamlFile))?.value)?.notes
    // A mention isn't enough, since the id may stand in some text; an entry must have it as its
    // own id.
    if (Array.isArray(notes) && notes.some((note) => asMapping(note)?.id === id)) return true
  }
  return false
}

async function renewSummary(
  workspace: Workspace,
  folder: string,
  { ids, isCurrent }: Renewal,
): Promise<void> {
  const file = summaryFileOf(folder)
  const old = await textOrEmpty(workspace, file)
  let text = ''
  let copied = 0
  // Copies the text piece by piece. With renewed tokens at 10–20 and 30–40, the rounds add 0–10
  // and the first token, then 20–30 and the second; the rest from 40 follows after the loop. A
  // token without a new id is carried along in the next piece.
  for (const { id, start, end } of summaryTokens(old)) {
    const next = ids.get(id)
    if (!next) continue
    text += old.slice(copied, start) + old.slice(start, end).replace(id, next)
    copied = end
  }
  text += old.slice(copied)
  // The hash is renewed just for a summary that matched its Notes before. One that was already
  // behind them keeps its old hash and so still shows as behind.
  if (isCurrent && ids.size > 0) {
    const document = openFront(splitSummary(text).front, file, SummaryError)
    setFields(document, {
      notesHash: notesHash(await notesInFile(workspace, notesFileOf(folder))),
    })
    text = joinFront(text, document)
  }
  if (text !== old) await workspace.writeFile(file, text, { over: old })
}
