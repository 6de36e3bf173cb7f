import { mkdir } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { WorkspacePathError } from '../kernel/model/errors'
import { isThere, landingOf } from '../kernel/workspace-path'
import { writeFileAtomic } from '../system/atomic-file'
import { readFile } from '../system/read-file'
import { utf8OrNull } from '../system/text-file'

// Setting up writes past History: none of it is the researcher's to undo.

/**
 * Whether a write to the path stays in the Workspace. A link in a teammate's
 * commit must not lead the app's lines into other files of this machine.
 */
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
export async function writeInside(root: string, path: string, text: string): Promise<boolean> {
  if (!(await staysInside(root, path))) return false
  await mkdir(dirname(join(root, path)), { recursive: true })
  await writeFileAtomic(join(root, path), text)
  return true
}

/** Writes a file where nothing stands; whatever is there stays. True when it wrote. */
export const ensureFile = async (root: string, path: string, text: string): Promise<boolean> =>
  !(await isThere(join(root, path))) && writeInside(root, path, text)

/** Null for what can't be read, text of another encoding too: written back, it would lose letters. */
export const readOrNull = (root: string, path: string): Promise<string | null> =>
  readFile(join(root, path)).then(utf8OrNull, () => null)
