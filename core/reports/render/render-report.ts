import { basename, dirname, slugify } from '../../base/text'
import type { Workspace } from '../../kernel/model/workspace'
import { readPass } from '../../kernel/parsed-files'
import { reportPath } from '../../records/files/report-lookups'
import { ReportError } from '../../records/model/errors'
import { studyOfPath } from '../../records/model/paths'
import { findStudy } from '../../records/studies/study-file'
import { parseReport } from '../file/parse-report'
import { reportHtml } from '../html/report-html'
import { reportClips } from '../model/report-clips'
import type { ReportModel, ReportPart } from '../model/report-model'
import type { ReportSummary } from '../model/report-summary'
import { type RenderOptions, reportModel } from './report-model'

/** What all outputs of a report are made from. */
export const renderModel = async (
  workspace: Workspace,
  ref: string,
  options?: RenderOptions,
): Promise<ReportModel> => (await render(workspace, ref, options)).model

const render = (workspace: Workspace, ref: string, options?: RenderOptions) =>
  readPass(workspace, async () => {
    const path = reportPath(ref)
    const text = await workspace.readFile(path).catch(() => {
      throw new ReportError(`No report at ${path}.`)
    })
    const study = await findStudy(workspace, studyOfPath(path))
    const folder = dirname(path)
    const model = await reportModel(workspace, study, folder, parseReport(text), options)
    return { path, study, folder, model }
  })

/** `ref` is a report's folder or file. Fails only when there is no such report. */
export async function renderReport(
  workspace: Workspace,
  ref: string,
  options?: RenderOptions,
): Promise<{ view: ReportSummary; model: ReportModel }> {
  const { path, study, folder, model } = await render(workspace, ref, options)
  const { title, form, look, sections, problems, warnings, questionsLeftOut } = model
  const count = (kind: ReportPart['kind']) =>
    sections.flat().filter((part) => part.kind === kind).length
  const view: ReportSummary = {
    path,
    folder,
    study: { id: study.id, name: study.name, path: study.path },
    title,
    form,
    brand: { id: look.id, name: look.name },
    sections: sections.length,
    // Exports go on adding to the model's.
    problems: [...problems],
    warnings: [...warnings],
    questionsLeftOut,
    outputs: count('output'),
    chapters: count('question'),
    clips: reportClips(model).length,
    images: count('image'),
    html: reportHtml(model),
    name: slugify(title) || `${slugify(study.name) || 'study'}-${basename(folder)}`,
  }
  return { view, model }
}
