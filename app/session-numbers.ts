import type { Workspace } from '../core/kernel/model/workspace'
import type { RenumberedSession } from '../core/records/model/note-records'
import { pathForm } from '../core/records/model/paths'
import { runResearch } from '../core/records/run-research'
import { SESSION_FILE } from '../core/sessions/model/session'

const SESSION_PATH = pathForm(`studies/*/sessions/*/${SESSION_FILE}`)

/** Gives Sessions imported here another number where a teammate's earlier one has the same. */
export async function renumberOwnSessions(workspace: Workspace): Promise<RenumberedSession[]> {
  if (!(await workspace.manifest())) return []
  const own = (await workspace.history.list())
    .filter(({ actor, owner }) => actor === 'you' && !owner)
    .flatMap(({ files }) => files)
    .filter(({ kind, path }) => kind === 'added' && SESSION_PATH.test(path))
    .map(({ path }) => path.slice(0, -SESSION_FILE.length - 1))
  if (own.length === 0) return []
  const label = 'Give a Session its own number'
  return workspace.history.action({ actor: 'you', label, owner: 'app' }, () =>
    runResearch(workspace, 'renumberSessions', own),
  )
}
