import { asMapping } from '../../base/yaml'
import { type NoteCitation, recited } from '../../documents/sources/recite-notes'
import type { Workspace } from '../../kernel/model/workspace'
import { parsedFile } from '../../kernel/parsed-files'
import { serially } from '../../kernel/serially'
import { frontFile } from '../../records/files/parsed-text'
import { findingFiles, insightFiles } from '../../records/files/record-files'
import { filesMentioning, findNote, type Mentions, noteMentions } from '../notes/note-lookup'
import { placeMovedNotes } from './place-moved-notes'

/** What a Note is cited as, by what it was taken on. */
const CITED_AS: Readonly<Record<string, NoteCitation>> = {
  transcript: 'transcript-note',
  source: 'source-note',
}
/** The notes files of Sessions hold the one kind, those of Documents the other. */
const PLACES: Readonly<Record<string, RegExp>> = {
  'transcript-note': /^studies\/[^/]+\/sessions\//,
  'source-note': /^studies\/[^/]+\/sources\//,
}

/**
 * A teammate may have cited a Document's Notes while it was made a Session here, or that Session's while
 * this was undone. Once both are in one Workspace, the citations say where the Notes are now.
 */
export async function reciteMovedNotes(workspace: Workspace, files?: string[]): Promise<void> {
  if (!files) await placeMovedNotes(workspace)
  const all =
    files ?? (await Promise.all([findingFiles(workspace), insightFiles(workspace)])).flat()
  // Once for all: others may go on changing files, and each change would have it read again.
  const mentions = await noteMentions(workspace)
  for (const path of all) {
    const moved = await movedNotesIn(workspace, path, mentions)
    if (moved.size === 0) continue
    await serially(workspace, async () => {
      const text = await workspace.readFile(path)
      const changed = [...moved].reduce(
        (now, [id, type]) => recited(now, new Set([id]), type),
        text,
      )
      if (changed !== text) await workspace.writeFile(path, changed, { over: text })
    })
  }
}

/** Notes that are cited as what they aren't, and what they are. */
async function movedNotesIn(
  workspace: Workspace,
  path: string,
  mentions: Mentions,
): Promise<Map<string, NoteCitation>> {
  const moved = new Map<string, NoteCitation>()
  const evidence = (await parsedFile(workspace, path, frontFile))?.map.evidence
  for (const item of Array.isArray(evidence) ? evidence : []) {
    const { type, id } = asMapping(item) ?? {}
    const place = typeof type === 'string' && PLACES[type]
    if (!place || typeof id !== 'string') continue
    const files = await filesMentioning(workspace, id, async () => mentions)
    if (files.every((file) => place.test(file))) continue
    const citation = CITED_AS[(await findNote(workspace, id))?.note.anchor.kind ?? '']
    if (citation && citation !== type) moved.set(id, citation)
  }
  return moved
}
