import type { Workspace } from '../core/kernel/model/workspace'
import { runResearch } from '../core/records/run-research'
import type { App } from './app'

/** Long enough for the researcher to have gone on from the question they are writing. */
const QUESTION_IDS_MS = 4000
const PLAN_DOCUMENT = /^(studies\/[^/]+)\/plan(\/[^/]+)?\.md$/i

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
  const timers = new Map<string, NodeJS.Timeout>()
  void giveQuestionIdsQuietly(workspace)
  workspace.onChange((batch) => {
    for (const { kind, path } of batch) {
      const study = PLAN_DOCUMENT.exec(path)?.[1]
      if (!study || kind === 'removed') continue
      clearTimeout(timers.get(study))
      const due = () => {
        timers.delete(study)
        if (app.workspace === workspace) void giveQuestionIdsQuietly(workspace, study)
      }
      timers.set(study, setTimeout(due, QUESTION_IDS_MS).unref())
    }
  })
}
