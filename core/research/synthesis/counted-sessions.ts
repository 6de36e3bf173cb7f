import { compareNames } from '../../base/text'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { parsedFile, sharedInPass } from '../../kernel/parsed-files'
import { countsAsSession, SESSION_FILE } from '../../sessions/model/session'
import { NO_META, sessionParser } from '../../sessions/session-file'
import { duplicateSessions, sessionFolders } from '../../sessions/session-records'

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
        ...((await parsedFile(workspace, `${folder}/${SESSION_FILE}`, sessionParser)) ?? NO_META),
        duplicateOf: duplicates.get(folder) ?? null,
      })),
    )
    return sessions
      .filter(countsAsSession)
      .map(({ id, attributes }) => ({ id, attributes }))
      .sort((a, b) => compareNames(a.id, b.id))
  })
