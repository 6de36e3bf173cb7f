import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'

/** The folders directly in a folder, in the order of the Files pane. */
export const subfolders = async (workspace: ReadOnlyWorkspace, folder: string): Promise<string[]> =>
  (await workspace.list(folder)).filter(({ kind }) => kind === 'dir').map(({ path }) => path)
