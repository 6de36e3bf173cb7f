import { lstat, readdir } from 'node:fs/promises'
import { freeName, slugify } from '../base/text'
import type { Workspace } from '../kernel/model/workspace'
import type { StudyName } from '../research/model/records'
import { SESSIONS } from './model/session'

/** Makes the folder of a Session to come; part of a step in the Workspace's write queue. */
export async function newSessionFolder(
  workspace: Workspace,
  study: StudyName,
  name: string,
): Promise<string> {
  const sessions = `${study.path}/${SESSIONS}`
  const taken = await readdir(workspace.absolutePath(sessions)).catch(() => [])
  const folder = `${sessions}/${freeName(slugify(name) || 'session', taken)}`
  await workspace.createFolder(folder)
  return folder
}

/** A file of the Workspace on its way into a new Session. */
export interface Move {
  from: string
  to: string
}

/**
 * Takes back a Session that couldn't be made. History keeps no version of a
 * recording, so a folder that still holds the moved one stays.
 */
export async function abandonSession(
  workspace: Workspace,
  folder: string,
  moved?: Move,
): Promise<void> {
  if (moved && (await mayHold(workspace, moved.to))) {
    await workspace.rename(moved.to, moved.from).catch(() => undefined)
    if (await mayHold(workspace, moved.to)) return
  }
  await workspace.remove(folder).catch(() => undefined)
}

/** Only a clear "no such file" counts as gone. */
const mayHold = (workspace: Workspace, path: string): Promise<boolean> =>
  lstat(workspace.absolutePath(path)).then(
    () => true,
    (problem: NodeJS.ErrnoException) => problem.code !== 'ENOENT',
  )
