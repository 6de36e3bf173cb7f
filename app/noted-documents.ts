import type { Workspace } from '../core/kernel/model/workspace'
import { runResearch } from '../core/records/run-research'
import { afterPauses } from './after-pauses'
import type { App } from './app'

const DOCUMENT_TEXT = /^(studies\/[^/]+\/sources\/[^/]+)\/source\.md$/i

/**
 * Notes keep what their paragraphs say: a name that was taken out of a Document is gone there, too,
 * though nobody looks at the Document.
 */
export const keepNotesAtTheirWords = (app: App, workspace: Workspace): void =>
  afterPauses(
    app,
    workspace,
    (path) => DOCUMENT_TEXT.exec(path)?.[1],
    (folder) => runResearch(workspace, 'readSourceNotes', folder).catch(() => undefined),
  )
