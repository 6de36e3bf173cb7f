import { realpath } from 'node:fs/promises'
import { basename, dirname, isAbsolute, normalize } from 'node:path'
import { ReadableError } from '../base/errors'
import { fileState } from '../system/file-state'
import { nullIfMissing } from '../system/null-if-missing'
import { WorkspacePathError } from './model/errors'
import type { Workspace } from './model/workspace'
import { isInside, placeOf } from './workspace-path'

/** A path somebody picked outside the app, in its plain form. */
export function checkImportPath(path: string): string {
  if (typeof path !== 'string' || !isAbsolute(path)) {
    throw new WorkspacePathError(`Expected an absolute path: ${path}`)
  }
  return normalize(path)
}

/**
 * Field notes from somebody else may be a link to a private key, and what is imported goes out with
 * the next Sync.
 */
export async function refuseLinkOut(file: string): Promise<void> {
  const real = await realpath(file).catch(() => null) // whoever reads it says why it can't be read
  if (real === null || isInside(await realpath(dirname(file)), real)) return
  throw new ReadableError(`${basename(file)} is a link to ${real}. Choose that file itself.`)
}

/** The Workspace path of a file that is to move into a Study. */
export function insideWorkspace(workspace: Workspace, absolute: string): string {
  const path = isInside(workspace.root, absolute) ? placeOf(workspace.root, absolute).path : ''
  if (!path) {
    throw new WorkspacePathError(
      `Only a file in the Workspace can be moved into a Study: ${absolute}`,
    )
  }
  return path
}

/** Moves a file of the Workspace and gives the way back, which never fails. */
export async function moveIn(
  workspace: Workspace,
  from: string,
  to: string,
): Promise<() => Promise<void>> {
  await workspace.rename(from, to)
  return () => workspace.rename(to, from).catch(() => undefined)
}

/**
 * Removes a file that was taken into a Study from its old place; undoing brings
 * it back. One that is gone by now is no failure: the import has ended well. One that isn't what it was
 * when it was `read` stays: newer answers may have been saved there since.
 */
export async function takeOriginal(
  workspace: Workspace,
  absolute: string,
  read = fileState(absolute),
): Promise<void> {
  if (fileState(absolute) !== read) return
  await workspace.remove(insideWorkspace(workspace, absolute), { keep: true }).catch(nullIfMissing)
}
