import type { Workspace } from '../kernel/model/workspace'
import { reportPath } from '../records/files/report-lookups'
import { ReportError } from '../records/model/errors'
import type { OfficeExport, OfficeFormat, ReportSummary } from './model/report-summary'

/** Reports are written and listed, and not rendered yet. */
async function notRendered(workspace: Workspace, ref: string): Promise<never> {
  const path = reportPath(ref)
  if (!(await workspace.exists(path))) throw new ReportError(`No report at ${path}.`)
  throw new ReportError(
    `${path} can’t be checked: rendering reports isn’t part of this version yet.`,
  )
}

/** A report as the app renders it. */
export const checkReport = (workspace: Workspace, ref: string): Promise<ReportSummary> =>
  notRendered(workspace, ref)

/** `clips` is the folder for the clips cut for it. */
export const exportReport = (
  workspace: Workspace,
  ref: string,
  _format: OfficeFormat,
  _options: { clips: { dir: string } },
): Promise<OfficeExport> => notRendered(workspace, ref)
