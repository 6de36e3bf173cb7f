import type { Workspace } from '../kernel/model/workspace'
import { ReportError } from '../records/model/errors'
import type { OfficeExport, OfficeFormat, ReportSummary } from './model/report-summary'
import { readReport } from './render/render-report'

/** A report as the app renders it. */
export const checkReport = (workspace: Workspace, ref: string): Promise<ReportSummary> =>
  readReport(workspace, ref)

/** `clips` is the folder for the clips cut for it. */
export async function exportReport(
  workspace: Workspace,
  ref: string,
  _format: OfficeFormat,
  _options: { clips: { dir: string } },
): Promise<OfficeExport> {
  const { path } = await readReport(workspace, ref)
  throw new ReportError(
    `${path} can’t be saved: PowerPoint and Word files aren’t part of this version yet.`,
  )
}
