import type { Workspace } from '../../kernel/model/workspace'
import { tellOfLinksOut } from '../../records/files/links-out'
import { studyOfPath } from '../../records/model/paths'
import { findStudy } from '../../records/studies/list-studies'
import { listDatasets } from '../datasets/list-datasets'
import type { AnalysisPage, OutputView, StudyAnalyses } from '../model/analysis-commands'
import { ANALYSIS_AREA, type QuantResult, SCRIPT_FILE } from '../model/analysis-records'
import { outputFormats } from '../model/output-formats'
import { readAnalysis } from './analysis-folder'
import { listAnalyses } from './list-analyses'
import { outputFile, readOutput } from './read-output'

/** Table rows that the page shows. */
const VIEW_ROWS = 200

export async function studyAnalyses(workspace: Workspace, ref: string): Promise<StudyAnalyses> {
  const { study, datasets } = await listDatasets(workspace, ref)
  await tellOfLinksOut(workspace, `${study.path}/${ANALYSIS_AREA}`)
  return {
    study,
    analyses: await listAnalyses(workspace, study.path),
    datasets: datasets.length,
  }
}

export async function analysisPage(workspace: Workspace, ref: string): Promise<AnalysisPage> {
  const analysis = await readAnalysis(workspace, ref)
  const { folder } = analysis
  const { id, name, path } = await findStudy(workspace, studyOfPath(folder))
  return {
    study: { id, name, path },
    analysis,
    script: await workspace.readFile(`${folder}/${SCRIPT_FILE}`),
    outputs: await Promise.all(
      analysis.outputs.map((output) => outputView(workspace, folder, output)),
    ),
  }
}

export const filesMissing = (folder: string): string =>
  `Its files are missing from ${folder}/outputs. Run the Analysis again.`

async function outputView(
  workspace: Workspace,
  folder: string,
  result: QuantResult,
): Promise<OutputView> {
  const outdated = result.description !== null && result.described !== result.hash
  const { png, ...content } = (await readOutput(workspace, folder, result, VIEW_ROWS)) ?? {}
  // A drawing too large to show is there all the same: it can be saved and cited.
  const drawing = png && outputFile(result, 'svg')
  const isThere =
    Object.keys(content).length > 0 ||
    (drawing !== undefined && (await workspace.exists(`${folder}/${drawing}`)))
  return {
    result,
    outdated,
    formats: isThere ? outputFormats(result) : [],
    ...content,
    ...(!isThere && { missing: filesMissing(folder) }),
  }
}
