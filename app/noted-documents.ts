import { SOURCE_TEXT } from '../core/documents/model/source'
import { lookInside } from '../core/kernel/inside'
import type { Workspace } from '../core/kernel/model/workspace'
import { NOTES_FILE } from '../core/records/model/paths'
import { runResearch } from '../core/records/run-research'
import { afterPauses } from './after-pauses'
import type { App } from './app'

const DOCUMENT_TEXT = /^(studies\/[^/]+\/sources\/[^/]+)\/source\.md$/i

/**
 * Notes keep what their paragraphs say: a name that was taken out of a Document is gone there, too,
 * though nobody looks at the Document.
 */
export function keepNotesAtTheirWords(app: App, workspace: Workspace): void {
  const follow = async (folder: string) => {
    // A folder that is only being looked at stays as it is.
    if (await workspace.manifest()) await runResearch(workspace, 'readSourceNotes', folder)
  }
  const followQuietly = async (folders: string[]) => {
    for (const folder of folders)
      if (app.workspace === workspace) await follow(folder).catch(() => undefined)
  }
  void changedWhileClosed(workspace)
    .then(followQuietly)
    .catch(() => undefined)
  afterPauses(app, workspace, (path) => DOCUMENT_TEXT.exec(path)?.[1], followQuietly)
}

/** The Documents whose text is newer than their Notes. */
async function changedWhileClosed(workspace: Workspace): Promise<string[]> {
  const changed: string[] = []
  const inside = (folder: string) => workspace.list(folder).catch(() => [])
  for (const study of await inside('studies'))
    for (const { path } of await inside(`${study.path}/sources`)) {
      const [notes, text] = await Promise.all(
        [NOTES_FILE, SOURCE_TEXT].map((name) => lookInside(workspace.root, `${path}/${name}`)),
      )
      if (notes && text && text.mtimeMs >= notes.mtimeMs) changed.push(path)
    }
  return changed
}
