/*
 * Gathers the plan documents of one Study, with null for a guide or survey that isn't there.
 */
import { planDocPaths, planFile } from '../../documents/plan/research-questions'
import type { Workspace } from '../../kernel/model/workspace'
import type { PlanContent } from '../../records/model/overview-records'
import { findStudy } from '../../records/studies/list-studies'

export async function planView(workspace: Workspace, ref: string): Promise<PlanContent> {
  const { id, name, path } = await findStudy(workspace, ref)
  const file = await planFile(workspace, path)
  const ifThere = async (place: string) =>
    (await workspace.exists(`${path}/${place}`)) ? `${path}/${place}` : null
  // Only the plan file itself is taken out of `others`; whatever else planDocPaths lists stays in,
  // in its order.
  return {
    study: { id, name, path },
    file,
    guide: await ifThere('plan/discussion-guide.md'),
    survey: await ifThere('plan/survey.md'),
    others: (await planDocPaths(workspace, path)).filter((doc) => doc !== file),
  }
}
