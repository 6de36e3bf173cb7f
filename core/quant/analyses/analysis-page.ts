/*
 * Gathers what a Study's list of Analyses and a single Analysis's page show. analysisPage first
 * settles which record to show through analysisShown, then uses that record's folder to find the
 * Study, the script's text and a view of each output. The views are read side by side, and an
 * output whose files can't be read still gets one, with a message in place of its content.
 */
import type { Workspace } from '../../kernel/model/workspace'
import { tellOfLinksOut } from '../../records/files/links-out'
import { studyOfPath } from '../../records/model/paths'
import { findStudy } from '../../records/studies/list-studies'
import { listDatasets } from '../datasets/list-datasets'
import type { AnalysisPage, OutputView, StudyAnalyses } from '../model/analysis-commands'
import {
  ANALYSIS_AREA,
  type AnalysisRecord,
  type QuantResult,
  SCRIPT_FILE,
} from '../model/analysis-records'
import { outputFormats } from '../model/output-formats'
import { analysisFolder, readAnalysis } from './analysis-folder'
import { readRecord } from './analysis-record'
import { listAnalyses } from './list-analyses'
import { outputFile, readOutput } from './read-output'
import { withStaleness } from './staleness'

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

/** What a script has saved stays in view, and citable, when the script is gone. */
export async function analysisShown(workspace: Workspace, ref: string): Promise<AnalysisRecord> {
  const record = await readRecord(workspace, analysisFolder(workspace, ref))
  // A record that is absent or doesn't parse reads as having no outputs, so it takes the
  // readAnalysis way too.
  return record.outputs.length > 0 ? withStaleness(workspace, record) : readAnalysis(workspace, ref)
}

export async function analysisPage(workspace: Workspace, ref: string): Promise<AnalysisPage> {
  const analysis = await analysisShown(workspace, ref)
  const { folder } = analysis
  const script = `${folder}/${SCRIPT_FILE}`
  const { id, name, path } = await findStudy(workspace, studyOfPath(folder))
  return {
    study: { id, name, path },
    analysis,
    script: (await workspace.exists(script)) ? await workspace.readFile(script) : null,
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
  // A description belongs to the hash it was written for. When a run changes the hash from a1 to
  // b2, described is still a1 and the view is outdated; an output without a description never is.
  const outdated = result.description !== null && result.described !== result.hash
  // A null from readOutput becomes an empty object, so content has no keys. png is split off and
  // isn't sent with the view; it only leads to the check for a drawing below.
  const { png, ...content } = (await readOutput(workspace, folder, result, VIEW_ROWS)) ?? {}
  // A drawing too large to show is there all the same: it can be saved and cited.
  const drawing = png && outputFile(result, 'svg')
  // A chart that yields only a png counts as there just when its svg file exists. Otherwise it
  // gets no formats and the message about missing files.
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
