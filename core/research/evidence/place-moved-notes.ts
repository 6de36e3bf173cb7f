import { dirname } from '../../base/text'
import { movedNotes } from '../../documents/sources/move-notes'
import type { Workspace } from '../../kernel/model/workspace'
import { readPass } from '../../kernel/parsed-files'
import { serially } from '../../kernel/serially'
import { referenceFiles } from '../../records/files/record-files'
import { readTranscript } from '../../sessions/transcript/transcript-file'
import { notesInFile } from '../notes/notes-file'

const SESSION_NOTES = /\/sessions\/[^/]+\/notes\.yaml$/

/**
 * A teammate may have written Notes on a Document while it was made a Session here. A Sync puts them among
 * that Session's own, with their places in the Document: they get those in the transcript.
 */
export async function placeMovedNotes(workspace: Workspace): Promise<void> {
  const files = await readPass(workspace, async () => {
    const found: string[] = []
    for (const file of await referenceFiles(workspace)) {
      if (!SESSION_NOTES.test(file)) continue
      const notes = await notesInFile(workspace, file).catch(() => [])
      if (notes.some(({ anchor }) => anchor.kind === 'source')) found.push(file)
    }
    return found
  })
  for (const file of files)
    await serially(workspace, async () => {
      const text = await workspace.readFile(file)
      const segments = (await readTranscript(workspace, dirname(file)))?.segments ?? []
      if (segments.length === 0) return
      // As long as the Document was, nearly.
      const said = segments.map(({ speaker, text }) => `${speaker ?? ''}: ${text}`).join('\n\n')
      const moved = movedNotes({ file, text }, said, segments)
      if (moved) await workspace.writeFile(file, moved.text, { over: text })
    })
}
