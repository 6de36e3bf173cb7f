import { removeEmptyFolders } from '../../kernel/empty-folders'
import type { Workspace } from '../../kernel/model/workspace'
import { serially } from '../../kernel/serially'
import { allLeft } from '../../sharing/left-recordings'
import type { LeftSession } from '../../sharing/model/left-recordings'

/** What is still here of Sessions that teammates deleted. */
export const leftRecordings = (workspace: Workspace): Promise<LeftSession[]> => allLeft(workspace)

/** Undoing it brings them back. */
export const deleteLeftRecordings = (
  workspace: Workspace,
  folders: readonly string[],
): Promise<void> =>
  serially(workspace, async () => {
    // A teammate may have brought the Session back since it was told.
    const left = (await allLeft(workspace)).filter(({ folder }) => folders.includes(folder))
    for (const { folder, recordings } of left) {
      for (const path of recordings) await workspace.remove(path, { keep: true })
      await removeEmptyFolders(workspace.root, folder)
    }
  })
