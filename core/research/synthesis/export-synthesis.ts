/*
 * Builds the model once and renders it in three forms, so that the Markdown, the whole page and
 * the fragment draw on the same content.
 */
import type { Workspace } from '../../kernel/model/workspace'
import type { SynthesisFiles } from '../../records/model/synthesis-records'
import { synthesisFragment, synthesisHtml } from './export-html'
import { synthesisMarkdown } from './export-markdown'
import { exportModel } from './export-model'

/** A Study's synthesis as a document for stakeholders; nothing is written. */
export async function exportSynthesis(workspace: Workspace, ref: string): Promise<SynthesisFiles> {
  const model = await exportModel(workspace, ref)
  return {
    study: model.study,
    markdown: synthesisMarkdown(model),
    html: synthesisHtml(model),
    fragment: synthesisFragment(model),
  }
}
