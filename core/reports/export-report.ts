/*
 * Renders a report and either sums it up or writes it as an Office file. Rendering gives a `view`
 * for the reader and a `model` for the writers; exporting changes that model, so what is told
 * about the result is gathered only after writing.
 */
import type { Workspace } from '../kernel/model/workspace'
import { type ClipsTarget, exportClips } from './clips/export-clips'
import type { ReportOptions } from './model/commands'
import type { ReportModel } from './model/report-model'
import type { OfficeExport, OfficeFormat, ReportSummary } from './model/report-summary'
import type { ToPng } from './office/office-image'
import { reportOffice } from './office/report-office'
import { renderReport } from './render/render-report'
import { setReportOptions } from './set-report-options'
import { slideWarnings } from './slides/slide-warnings'

/** A report as the app renders it, with what PowerPoint would cut off. */
export async function checkReport(workspace: Workspace, ref: string): Promise<ReportSummary> {
  const { view, model } = await renderReport(workspace, ref)
  return { ...view, warnings: [...view.warnings, ...slideWarnings(model)] }
}

export async function setCheckedReportOptions(
  workspace: Workspace,
  ref: string,
  options: ReportOptions,
): Promise<ReportSummary> {
  // Must finish before the check, which renders the report anew and so shows the options just
  // stored.
  await setReportOptions(workspace, ref, options)
  return checkReport(workspace, ref)
}

interface OfficeOptions {
  /** Only the app has it. */
  toPng?: ToPng
  /** Without them all quotes are only read. */
  clips?: ClipsTarget
}

/** What it shows otherwise than on the page joins the report's problems. */
export async function writeOffice(
  model: ReportModel,
  format: OfficeFormat,
  { toPng, clips: target }: OfficeOptions,
): Promise<{ data: Uint8Array; clips: number }> {
  // Has to come before `reportOffice`: it takes the clip off each quote that couldn't be cut and
  // adds the reason to `model.problems`.
  const clips = target ? await exportClips(model, target) : new Map()
  return { data: await reportOffice(model, format, { toPng, clips }), clips: clips.size }
}

export async function exportReport(
  workspace: Workspace,
  ref: string,
  format: OfficeFormat,
  options: OfficeOptions = {},
): Promise<OfficeExport> {
  const { view, model } = await renderReport(workspace, ref)
  const { data, clips } = await writeOffice(model, format, options)
  // Read after writing, so that failed clips are among them.
  const { problems } = model
  const cutOff = format === 'pptx' ? slideWarnings(model) : []
  const warnings = [...view.warnings, ...cutOff]
  // The view's own `clips` and `problems` date from before the export and are replaced: with three
  // clips of which one fails, it now says 2.
  return { view: { ...view, warnings, problems, clips }, data, problems }
}
