import { plainName } from '../../base/text'
import type { Workspace } from '../../kernel/model/workspace'
import type { SynthesisFiles } from '../../records/model/synthesis-records'
import { synthesisFragment, synthesisHtml } from './export-html'
import { synthesisMarkdown } from './export-markdown'
import { exportModel } from './export-model'

/** Without an ending. */
export const fileName = (study: string): string => `${plainName(study) || 'study'}-synthesis`

/** A Study's synthesis as a document for stakeholders; nothing is written. */
export async function exportSynthesis(workspace: Workspace, ref: string): Promise<SynthesisFiles> {
  const model = await exportModel(workspace, ref)
  return {
    name: fileName(model.study),
    markdown: synthesisMarkdown(model),
    html: synthesisHtml(model),
    fragment: synthesisFragment(model),
  }
}
