import type { Dirent } from 'node:fs'
import { basename } from 'node:path'
import { compareNames } from '../base/text'
import { isIgnored } from './ignored-paths'
import { entriesInside } from './inside'
import type { TreeNode } from './model/files'
import { tellIfOutside } from './unreadable-files'

/** Folders and files of one folder, without links, sockets and what isn't the researcher's. */
async function entriesOf(root: string, folder: string): Promise<TreeNode[]> {
  const entries = await entriesInside(root, folder)
  return entries.flatMap((entry) => {
    const kind = entryKind(entry)
    const path = folder ? `${folder}/${entry.name}` : entry.name
    return kind && !isIgnored(path) ? [{ name: entry.name, path, kind }] : []
  })
}

export const entryKind = (entry: Pick<Dirent, 'isDirectory' | 'isFile'>): 'dir' | 'file' | null =>
  entry.isDirectory() ? 'dir' : entry.isFile() ? 'file' : null

const inOrder = (nodes: TreeNode[]): TreeNode[] =>
  nodes.sort((a, b) =>
    a.kind === b.kind ? compareNames(a.name, b.name) : a.kind === 'dir' ? -1 : 1,
  )

/** One folder's entries, folders first; none when it can't be read. */
export const listFolder = async (root: string, folder: string): Promise<TreeNode[]> =>
  inOrder(
    await entriesOf(root, folder).catch((problem) => {
      tellIfOutside(problem)
      return []
    }),
  )

/** Fails when any folder below can't be read. */
export async function fileTree(root: string, folder = ''): Promise<TreeNode> {
  const entries = inOrder(await entriesOf(root, folder))
  const children = await Promise.all(
    entries.map((entry) => (entry.kind === 'dir' ? fileTree(root, entry.path) : entry)),
  )
  return { name: basename(folder || root), path: folder, kind: 'dir', children }
}

export const filesUnder = (node: TreeNode): string[] =>
  node.kind === 'file' ? [node.path] : (node.children ?? []).flatMap(filesUnder)

/** Every file that can be reached; a folder that can't be read hides only its own. */
export async function filesBelow(root: string, folder = ''): Promise<string[]> {
  const files = (await listFolder(root, folder)).map(({ path, kind }) =>
    kind === 'file' ? [path] : filesBelow(root, path),
  )
  return (await Promise.all(files)).flat()
}
