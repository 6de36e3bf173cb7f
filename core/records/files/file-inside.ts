import { pathInside, seenInside } from '../../kernel/inside'
import { WorkspacePathError } from '../../kernel/model/errors'
import { isInside } from '../../kernel/workspace-path'

/** A file that a record names, and that mustn't lie outside a folder of the Workspace. */
export async function fileInside(
  root: string,
  folder: string,
  path: string,
): Promise<{ real: string; bytes: number } | 'missing' | 'outside'> {
  try {
    const home = await pathInside(root, folder)
    const { file, found } = await seenInside(root, path)
    if (!isInside(home, file)) return 'outside'
    return found?.isFile() ? { real: file, bytes: found.size } : 'missing'
  } catch (problem) {
    return problem instanceof WorkspacePathError ? 'outside' : 'missing'
  }
}
