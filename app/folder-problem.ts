/*
 * Turns the system's error codes for a folder into sentences that say what to do next. A problem
 * with another code, or none, comes back unchanged; nothing is thrown here, so that is left to the
 * caller.
 */
import { ReadableError } from '../core/base/errors'

const REASONS: Record<string, (folder: string) => string> = {
  ENOENT: (folder) =>
    `There is no folder ${folder}. If it lies on a drive, connect that; if it was moved, open it at its new place.`,
  EACCES: (folder) =>
    `Quillmoor isn’t allowed to use ${folder}. Change the folder’s permissions, or copy it to a place of your own and open the copy.`,
  EROFS: (folder) =>
    `${folder} is on a drive that can only be read. Copy it to a place of your own and open the copy.`,
  ENOSPC: (folder) =>
    `There is no space left on the disk for ${folder}. Free some, then try again.`,
  EEXIST: (folder) => `${folder} is a file. Pick another name.`,
}
// These codes share the sentence of another, so they have to be set after the table exists.
REASONS.EPERM = REASONS.EACCES!
REASONS.ENOTDIR = REASONS.EEXIST!

/** What keeps a folder from being a Workspace, with what the researcher can do about it. */
export function folderProblem(problem: unknown, folder: string): unknown {
  const { code = '' } = problem as NodeJS.ErrnoException
  // Looks at own keys only, so that a code such as `constructor` finds no inherited function.
  const reason = Object.hasOwn(REASONS, code) ? REASONS[code] : undefined
  return reason ? new ReadableError(reason(folder), { cause: problem }) : problem
}
