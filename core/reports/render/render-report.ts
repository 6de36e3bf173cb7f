/*
 * Turns a reference to a report into its model, and the model into a summary with counts and HTML.
 * Both exports go through one inner step, which parses the file, finds its study and builds the
 * model within a single read pass. Files that could not be read on the way are told at the head of
 * the model's problems, so callers need not ask for them separately.
 */
import { dirname } from '../../base/text'
import { unreadableText } from '../../kernel/model/unreadable-files'
import type { Workspace } from '../../kernel/model/workspace'
import { parsedFile, readPass } from '../../kernel/parsed-files'
import { watchFiles } from '../../kernel/unreadable-files'
import { reportPath } from '../../records/files/list-reports'
import { ReportError } from '../../records/model/errors'
import { studyOfPath } from '../../records/model/paths'
import { findStudy } from '../../records/studies/list-studies'
import { reportParser } from '../file/parse-report'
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
    const folder = dirname(path)
    // Parsing, finding the study and building the model all run inside the watch, so that a file
    // found unreadable in any of these steps is told.
    const { result, unreadable } = await watchFiles(async () => {
      const parsed = await parsedFile(workspace, path, reportParser)
      if (!parsed) throw new ReportError(`No report at ${path}.`)
      const study = await findStudy(workspace, studyOfPath(path))
      return { study, model: await reportModel(workspace, study, folder, parsed, options) }
    })
    // Changes the model's own array, not a copy, so the texts reach whoever holds the model.
    result.model.problems.unshift(...unreadable.map(unreadableText))
    return { path, folder, ...result }
  })

/** `ref` is a report's folder or file. Fails only when there is no such report. */
export async function renderReport(
  workspace: Workspace,
  ref: string,
  options?: RenderOptions,
): Promise<{ view: ReportSummary; model: ReportModel }> {
  const { path, study, folder, model } = await render(workspace, ref, options)
  const { title, form, look, sections, problems, warnings, questionsLeftOut } = model
  // The counts are taken over the parts of all sections together: three outputs with the ids a, a
  // and b make two.
  const parts = sections.flat()
  const count = (kind: ReportPart['kind']) => parts.filter((part) => part.kind === kind).length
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
    // A long table goes on from slide to slide.
    outputs: new Set(parts.flatMap((part) => (part.kind === 'output' ? part.id : []))).size,
    chapters: count('question'),
    clips: reportClips(model).length,
    images: count('image'),
    html: reportHtml(model),
  }
  return { view, model }
}
