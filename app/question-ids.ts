import { NAMED_LINES } from '../core/base/line-id'
import type { Workspace } from '../core/kernel/model/workspace'
import { runResearch } from '../core/records/run-research'
import { afterPauses } from './after-pauses'
import type { App } from './app'

/** Of one Study, or of all. Quietly: a plan that can't be written now gets them another time. */
export async function giveQuestionIdsQuietly(
  workspace: Workspace,
  ...study: string[]
): Promise<void> {
  // A folder that is only being looked at stays as it is.
  if (!(await workspace.manifest())) return
  const label = 'Give research questions IDs'
  await workspace.history
    .action({ actor: 'you', label, owner: 'app' }, () =>
      runResearch(workspace, 'giveQuestionIds', ...study),
    )
    .catch(() => undefined)
}

/** Keeps every research question of the plan documents findable by an ID of its own. */
export function keepQuestionIds(app: App, workspace: Workspace): void {
  void giveQuestionIdsQuietly(workspace)
  afterPauses(
    app,
    workspace,
    (path) => NAMED_LINES.exec(path)?.[1],
    async (studies) => {
      for (const study of studies) await giveQuestionIdsQuietly(workspace, study)
    },
  )
}
