import { readSettledText } from '../system/settled-text'
import { listFolder } from './file-tree'
import { lookInside, pathInside } from './inside'
import type { ReadOnlyWorkspace } from './model/workspace'
import { placeOf } from './workspace-path'

/** Reads a Workspace's files. Whoever does no more needs nothing opened, nor loaded. */
export const readingOnly = (
  root: string,
): Pick<ReadOnlyWorkspace, 'exists' | 'list' | 'readFile'> => ({
  exists: async (path) => (await lookInside(root, path)) !== null,
  list: async (folder) => listFolder(root, placeOf(root, folder).path),
  readFile: async (path) => readSettledText(await pathInside(root, path)),
})
