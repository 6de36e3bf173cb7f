import type { ReadOnlyWorkspace } from '../kernel/model/workspace'
import { findGit } from './git/git'
import { guardIn } from './git/guard/git-guard'
import { leftSessions } from './git/left-sessions'
import { Repository } from './git/repository'
import { sessionFoldersIn } from './lost-folders'
import type { LeftSession } from './model/left-recordings'
import { isSharedByGit } from './sharing'

/**
 * Which of the folders are no Session any more: a teammate deleted it. Nobody says so in a drive: a
 * `session.yaml` that isn't there may come in a moment, so the folder stays a Session.
 */
export async function leftIn(
  { root, dataRoot }: Pick<ReadOnlyWorkspace, 'root' | 'dataRoot'>,
  folders: readonly string[],
): Promise<LeftSession[]> {
  const git = (await isSharedByGit(root)) && (await findGit())
  if (!git) return []
  const repo = new Repository(git, root, guardIn(dataRoot))
  return leftSessions(repo, folders).catch(() => []) // then it shows as it always did
}

/** All of them in the Workspace. */
export const allLeft = async (
  workspace: Pick<ReadOnlyWorkspace, 'root' | 'dataRoot'>,
): Promise<LeftSession[]> => leftIn(workspace, await sessionFoldersIn(workspace.root))
