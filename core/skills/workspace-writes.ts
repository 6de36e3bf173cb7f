import { isTakenInside, readInside, writeInside } from '../kernel/inside'
import { WorkspacePathError } from '../kernel/model/errors'
import { landingOf } from '../kernel/workspace-path'
import { utf8OrNull } from '../system/text-file'

// Setting up writes past History: none of it is the researcher's to undo.

/** Whether a write to the path stays in the Workspace. Set-up passes over what a link leads away. */
export async function staysInside(root: string, path: string): Promise<boolean> {
  try {
    await landingOf(root, path)
    return true
  } catch (problem) {
    if (problem instanceof WorkspacePathError) return false
    throw problem
  }
}

/** True when it wrote. */
export async function writeOwn(root: string, path: string, text: string): Promise<boolean> {
  if (!(await staysInside(root, path))) return false
  await writeInside(root, path, text)
  return true
}

/** Writes a file where nothing stands; whatever is there stays. True when it wrote. */
export const ensureFile = async (root: string, path: string, text: string): Promise<boolean> =>
  !(await isTakenInside(root, path)) && writeOwn(root, path, text)

/** Null for what can't be read, text of another encoding too: written back, it would lose letters. */
export const readOrNull = (root: string, path: string): Promise<string | null> =>
  readInside(root, path).then(utf8OrNull, () => null)
