/*
 * Offers a report to callers in two ways: as a checked summary, or as an Office file with its
 * summary. Both start from a fresh render, and the check adds the warnings about slides that
 * overflow.
 */
import type { Workspace } from '../kernel/model/workspace'
import type { ReportOptions } from './model/commands'
import type { OfficeExport, OfficeFormat, ReportSummary } from './model/report-summary'
import { reportOffice } from './office/report-office'
import { renderReport } from './render/render-report'
import { setReportOptions } from './set-report-options'
import { deckOverflow } from './slides/deck-overflow'

/** A report as the app renders it, with what PowerPoint would cut off. */
export async function checkReport(workspace: Workspace, ref: string): Promise<ReportSummary> {
  const { view, model } = await renderReport(workspace, ref)
  return { ...view, warnings: [...view.warnings, ...deckOverflow(model)] }
}

export async function setCheckedReportOptions(
  workspace: Workspace,
  ref: string,
  options: ReportOptions,
): Promise<ReportSummary> {
  // Has to finish before the render, so that the summary shows the new options; if it is refused,
  // nothing is rendered.
  await setReportOptions(workspace, ref, options)
  return checkReport(workspace, ref)
}

/** `clips` is the folder for the clips cut for it. */
export async function exportReport(
  workspace: Workspace,
  ref: string,
  format: OfficeFormat,
  _options: { clips: { dir: string } },
): Promise<OfficeExport> {
  const { view, model } = await renderReport(workspace, ref)
  const data = await reportOffice(model, format)
  // Taken from the model, since the view holds a copy made before the export could add problems of
  // its own.
  const { problems } = model
  return { view: { ...view, problems, clips: 0 }, data, problems }
}
