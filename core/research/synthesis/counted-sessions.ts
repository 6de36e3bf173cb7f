import { compareNames } from '../../base/text'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { sharedInPass } from '../../kernel/parsed-files'
import { duplicateSessions, sessionFolders, sessionMeta } from '../../sessions/list-sessions'
import { countsAsSession } from '../../sessions/model/session'

export interface CountedSession {
  id: string
  attributes: Record<string, string>
}

/**
 * The Sessions that make up the M of "n of M": without stakeholder interviews
 * and copies. Only their `session.yaml` is read, not where recordings lie.
 */
export const countedSessions = (
  workspace: ReadOnlyWorkspace,
  study: string,
): Promise<CountedSession[]> =>
  sharedInPass(workspace, `counted-sessions\0${study}`, async () => {
    const [duplicates, folders] = await Promise.all([
      duplicateSessions(workspace),
      sessionFolders(workspace, study),
    ])
    const sessions = await Promise.all(
      folders.map(async (folder) => ({
        ...(await sessionMeta(workspace, folder)),
        duplicateOf: duplicates.get(folder) ?? null,
      })),
    )
    return sessions
      .filter(countsAsSession)
      .map(({ id, attributes }) => ({ id, attributes }))
      .sort((a, b) => compareNames(a.id, b.id))
  })
