/*
 * Lists the Insight board and the saved views of it. Each saved view is a file that is read for
 * its name, and its id, derived from the file, is what the row opens.
 */
import type { ExplorerItem } from '../../kernel/model/explorer'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { readMappingFile } from '../../records/files/parsed-text'
import { textOf } from '../../records/files/record-fields'
import { boardViewFiles, boardViewId } from '../insights/board-views'
import { byLabel } from './items'

/**
 * The board of all Insights has no file and so no path.
 */
const board = (key: string, ref: string, label: string, path?: string): ExplorerItem => ({
  key,
  label,
  ...(path && { path }),
  kind: 'file',
  icon: 'board',
  view: { id: 'research.insightBoard', ref, title: label },
})

/** The board of all Insights, then the saved ones. */
export async function insightItems(workspace: ReadOnlyWorkspace): Promise<ExplorerItem[]> {
  const files = await boardViewFiles(workspace)
  const saved = await Promise.all(
    files.map(async (file) => {
      const id = boardViewId(file)
      // A view without a usable name goes by its id. Only saved views are sorted, which keeps the
      // general board on top whatever they are called.
      return board(file, id, textOf((await readMappingFile(workspace, file)).name) ?? id, file)
    }),
  )
  return [board('insights:board', '', 'Insight board'), ...byLabel(saved)]
}
