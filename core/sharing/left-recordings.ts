import { homedir } from 'node:os'
import { isTakenInside } from '../kernel/inside'
import type { ReadOnlyWorkspace } from '../kernel/model/workspace'
import { stateDirFor } from '../kernel/state-folder'
import { SESSION_FILE } from '../sessions/model/session'
import { driveOf, teamDrive } from './drive/drives'
import { GONE, SeenVersions } from './drive/seen-versions'
import { deletedByTeam } from './git/deleted-sessions'
import { findGit, repoOf } from './git/git'
import { guardIn } from './git/guard/git-guard'
import { Repository } from './git/repository'
import { type DeletedSession, type DeletedSessions, leftSessions } from './left-sessions'
import { sessionFoldersIn } from './lost-folders'
import type { LeftSession } from './model/left-recordings'

/** Which of the folders are no Session any more: somebody else deleted it. */
export async function leftIn(
  { root, dataRoot }: Pick<ReadOnlyWorkspace, 'root' | 'dataRoot'>,
  folders: readonly string[],
): Promise<LeftSession[]> {
  return leftSessions(root, folders, async (held) => {
    if (driveOf(root) ?? teamDrive(root)) return goneFromDrive(root, dataRoot, held)
    const git = (await repoOf(root, homedir())) && (await findGit())
    return git ? deletedByTeam(new Repository(git, root, guardIn(dataRoot)), held) : new Map()
  }).catch(() => []) // then it shows as it always did
}

/** All of them in the Workspace. */
export const allLeft = async (
  workspace: Pick<ReadOnlyWorkspace, 'root' | 'dataRoot'>,
): Promise<LeftSession[]> => leftIn(workspace, await sessionFoldersIn(workspace.root))

/** A drive doesn't say who deleted a file, but this machine knows that it was there. */
async function goneFromDrive(
  root: string,
  dataRoot: string,
  folders: readonly string[],
): Promise<DeletedSessions> {
  const seen = new SeenVersions(() => stateDirFor(root, dataRoot))
  const deleted = new Map<string, DeletedSession>()
  for (const folder of folders) {
    const file = `${folder}/${SESSION_FILE}`
    if (await isTakenInside(root, `${folder}/.${SESSION_FILE}.icloud`)) continue // in the cloud only
    const last = (await seen.list(file)).findLast(({ hash }) => hash !== GONE)
    if (last) deleted.set(folder, { by: null, text: (await seen.text(file, last.hash)) ?? '' })
  }
  return deleted
}
