import { isTakenInside, pathInside, readInside, writeInside } from '../kernel/inside'
import { WorkspacePathError } from '../kernel/model/errors'
import { landingOf } from '../kernel/workspace-path'
import { readSettledText } from '../system/settled-text'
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
  await writeInside(root, path, text, { onDiskFirst: true })
  return true
}

/** Writes a file where nothing stands, or an emptied one; all else stays. True when it wrote. */
export const ensureFile = async (root: string, path: string, text: string): Promise<boolean> =>
  (await isMissingOrEmpty(root, path)) && writeOwn(root, path, text)

/** A power cut leaves a file without a sign, or with as many zeros as it had. */
export const isEmptied = (text: string): boolean => /^\0*$/.test(text)

/** Whether there is nothing to lose: left empty, its rules would be lost to the agent for ever. */
export async function isMissingOrEmpty(root: string, path: string): Promise<boolean> {
  if (!(await isTakenInside(root, path))) return true
  // Somebody may be writing it at this moment.
  return pathInside(root, path)
    .then((file) => readSettledText(file))
    .then(isEmptied, () => false)
}

/** Null for what can't be read, text of another encoding too: written back, it would lose letters. */
export const readOrNull = (root: string, path: string): Promise<string | null> =>
  readInside(root, path).then(utf8OrNull, () => null)
