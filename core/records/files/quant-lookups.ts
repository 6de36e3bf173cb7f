/*
 * Lists a Study's Datasets and Analyses, and finds a single result by its id across all Studies.
 * The lists read one record per subfolder and sort by name. The lookup goes through an index of
 * every Analysis's outputs, shared under one key, and works out staleness only for the Analysis it
 * hits.
 */
import { basename, compareTitles } from '../../base/text'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { sharedInPass } from '../../kernel/parsed-files'
import type { AnalysisRecord, QuantResult } from '../../quant/model/analysis-records'
import { studyFolders } from '../studies/study-file'
import { readRecord, SCRIPT_FILE } from './analysis-record'
import { readMappingFile } from './parsed-text'
import { withStaleness } from './staleness'
import { subfolders } from './subfolders'

/** Reads what `core/quant/` will write, as far as research records show it. */

export const DATASET_AREA = 'surveys'
export const ANALYSIS_AREA = 'analyses'

export interface DatasetView {
  /** Empty when its file has none. */
  id: string
  name: string
  folder: string
}

/**
 * A Dataset comes back even when `dataset.yaml` is missing or broken, so callers must expect an
 * empty id. A blank name gives way to the folder's, while any other is kept untrimmed.
 */
export async function datasetAt(
  workspace: ReadOnlyWorkspace,
  folder: string,
): Promise<DatasetView> {
  const { id, name } = await readMappingFile(workspace, `${folder}/dataset.yaml`)
  return {
    id: typeof id === 'string' ? id : '',
    name: typeof name === 'string' && name.trim() ? name : basename(folder),
    folder,
  }
}

/** A Study's Datasets by name. */
export async function listDatasets(
  workspace: ReadOnlyWorkspace,
  study: string,
): Promise<DatasetView[]> {
  const folders = await subfolders(workspace, `${study}/${DATASET_AREA}`)
  const datasets = await Promise.all(folders.map((folder) => datasetAt(workspace, folder)))
  return datasets.sort((a, b) => compareTitles(a.name, b.name))
}

/** A Study's Analyses by name; a folder without a script is none. */
export async function listAnalyses(
  workspace: ReadOnlyWorkspace,
  study: string,
): Promise<AnalysisRecord[]> {
  const folders = await subfolders(workspace, `${study}/${ANALYSIS_AREA}`)
  // The script is looked for first, so a folder without one costs no reading of its record. Each
  // folder gives a list of one or none, which `flat` then joins.
  const analyses = await Promise.all(
    folders.map(async (folder) =>
      (await workspace.exists(`${folder}/${SCRIPT_FILE}`))
        ? [await withStaleness(workspace, await readRecord(workspace, folder))]
        : [],
    ),
  )
  return analyses.flat().sort((a, b) => compareTitles(a.name, b.name))
}

type FoundResult = { result: QuantResult; analysis: AnalysisRecord }

/**
 * The analyses in this index still have an empty `stale`; take results from `findQuantResult`,
 * which fills it in.
 */
const quantResults = (workspace: ReadOnlyWorkspace): Promise<Map<string, FoundResult>> =>
  sharedInPass(workspace, 'quant-results', async () => {
    const found = new Map<string, FoundResult>()
    for (const study of await studyFolders(workspace)) {
      for (const folder of await subfolders(workspace, `${study}/${ANALYSIS_AREA}`)) {
        const analysis = await readRecord(workspace, folder)
        // The first folder keeps an id that occurs twice: if `a` and then `b` hold `t1`, it
        // resolves to `a`. Reading the folders in turn keeps that independent of which file loads
        // faster.
        for (const result of analysis.outputs)
          if (!found.has(result.id)) found.set(result.id, { result, analysis })
      }
    }
    return found
  })

/** Also of an Analysis whose script is gone. */
export const findQuantResult = async (
  workspace: ReadOnlyWorkspace,
  id: string,
): Promise<FoundResult | null> => {
  // The spread makes a new object, so the shared entry isn't changed by the lookup.
  const found = (await quantResults(workspace)).get(id)
  return found ? { ...found, analysis: await withStaleness(workspace, found.analysis) } : null
}
