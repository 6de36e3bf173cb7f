import { lstat } from 'node:fs/promises'
import { freeName, slugify } from '../../base/text'
import { removeIfEmpty } from '../../kernel/empty-folders'
import { entriesInside } from '../../kernel/inside'
import type { Workspace } from '../../kernel/model/workspace'
import { type StudyName, studyRef } from '../model/records'
import { findStudy } from './list-studies'

/**
 * Makes the folder of a Session, Document or Dataset to come, in that area of its
 * Study. Part of a step in the Workspace's write queue.
 */
export async function newImportFolder(
  workspace: Workspace,
  study: StudyName,
  area: string,
  name: string,
  /** What the folder is called when the name has no Latin letter or digit. */
  otherwise = area.replace(/s$/, ''),
): Promise<string> {
  // It may have been renamed while the file was looked at.
  const { path } = await findStudy(workspace, studyRef(study))
  const taken = await entriesInside(workspace.root, `${path}/${area}`).catch(() => [])
  const folder = `${path}/${area}/${freeName(
    slugify(name) || otherwise,
    taken.map((entry) => entry.name),
  )}`
  await workspace.createFolder(folder)
  return folder
}

/** A file of the Workspace on its way into such a folder. */
export interface Move {
  from: string
  to: string
}

/**
 * Takes back an import that failed. While a recording is copied for minutes, somebody may put a second
 * sound track or Notes beside it: only what the import itself has `written` goes. History keeps no
 * version of a recording, so a folder that still holds the moved one stays.
 */
export async function abandonImport(
  workspace: Workspace,
  folder: string,
  /** Names of files in the folder. */
  written: readonly string[],
  moved?: Move,
): Promise<void> {
  if (moved && (await mayHold(workspace, moved.to))) {
    await workspace.rename(moved.to, moved.from).catch(() => undefined)
    if (await mayHold(workspace, moved.to)) return
  }
  for (const name of written) await workspace.remove(`${folder}/${name}`).catch(() => undefined)
  await removeIfEmpty(workspace.root, folder)
}

/** Only a clear "no such file" counts as gone. */
const mayHold = (workspace: Workspace, path: string): Promise<boolean> =>
  workspace
    .absolutePath(path)
    .then(lstat)
    .then(
      () => true,
      (problem: NodeJS.ErrnoException) => problem.code !== 'ENOENT',
    )
