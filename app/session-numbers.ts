import { inGroups } from '../core/base/in-groups'
import type { Workspace } from '../core/kernel/model/workspace'
import type { RenumberedSession } from '../core/records/model/note-records'
import { pathForm } from '../core/records/model/paths'
import { runResearch } from '../core/records/run-research'
import { SESSION_FILE } from '../core/sessions/model/session'
import { sessionParser } from '../core/sessions/session-file'

const SESSION_PATH = pathForm(`studies/*/sessions/*/${SESSION_FILE}`)

/**
 * Gives Sessions imported here another number where a teammate's earlier one has the same. By then a
 * Sync may have put either folder elsewhere, so they are known by the moment of their import.
 */
export async function renumberOwnSessions(workspace: Workspace): Promise<RenumberedSession[]> {
  if (!(await workspace.manifest())) return []
  const made = (await workspace.history.list())
    .filter(({ actor, owner }) => actor === 'you' && !owner)
    .flatMap(({ files }) => files)
    .flatMap(({ kind, path, after }) =>
      kind === 'added' && after && SESSION_PATH.test(path) ? after : [],
    )
  if (made.length === 0) return []
  const own = await inGroups(made, async (hash) => {
    const version = await workspace.history.blob(hash).catch(() => '')
    return sessionParser.parse(Buffer.from(version).toString()).imported ?? []
  })
  const label = 'Give a Session its own number'
  return workspace.history.action({ actor: 'you', label, owner: 'app' }, () =>
    runResearch(workspace, 'renumberSessions', own.flat()),
  )
}
