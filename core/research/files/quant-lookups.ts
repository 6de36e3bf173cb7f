/*
 * Turns the dataset and analysis files in a Study's folders into plain views, and finds a saved
 * result by its id. Fields that are missing or of the wrong type get a fallback instead of an
 * error. The two list functions look through one Study and sort by name, while findQuantResult
 * uses a map over the Studies, built under one key of sharedInPass. Both ways read an Analysis
 * through analysisAt.
 */
import { basename, compareTitles } from '../../base/text'
import { asMapping, type Mapping, readMapping } from '../../base/yaml'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { type Parser, parsedFile, sharedInPass } from '../../kernel/parsed-files'
import { studyFolders } from '../studies/study-file'
import { readMappingFile } from './parsed-text'
import { textOf } from './record-fields'

/** Reads what `core/quant/` will write, as far as research records show it. */

export const DATASET_AREA = 'surveys'
export const ANALYSIS_AREA = 'analyses'
export const SCRIPT_FILE = 'analysis.R'

export interface DatasetView {
  /** Empty when its file has none. */
  id: string
  name: string
  folder: string
}

/** One saved output of an Analysis. */
export interface QuantResult {
  id: string
  title: string
  caption: string | null
  description: string | null
  /** The respondents it is based on. */
  n: number | null
}

interface AnalysisText {
  id: string
  outputs: QuantResult[]
  /** Its last run; the time may be empty. */
  run: { at: string } | null
}

/**
 * The name is the last part of the folder, not something the file says.
 */
export interface AnalysisView extends AnalysisText {
  name: string
  folder: string
  /** Why its outputs are out of date. */
  stale: string[]
}

const subfolders = async (workspace: ReadOnlyWorkspace, folder: string): Promise<string[]> =>
  (await workspace.list(folder)).filter(({ kind }) => kind === 'dir').map(({ path }) => path)

/**
 * A blank name counts as none: with the name '  ' the folder studies/a/surveys/wave-1 is shown as
 * 'wave-1'.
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

/**
 * A result without a title goes by its id. The base must be a real number: the text '120' gives
 * null.
 */
const resultOf = (id: string, output: Mapping): QuantResult => ({
  id,
  title: textOf(output.title) ?? id,
  caption: textOf(output.caption),
  description: textOf(output.description),
  n: typeof output.n === 'number' ? output.n : null,
})

const analysisParser: Parser<AnalysisText> = {
  name: 'analysis',
  // Outputs that aren't a list read as none, and a run that isn't a mapping counts as no run. A
  // run without a time is still a run, with an empty time.
  parse(text) {
    const { id, run, outputs } = readMapping(text)
    const ran = asMapping(run)
    return {
      id: textOf(id) ?? '',
      run: ran && { at: textOf(ran.at) ?? '' },
      outputs: (Array.isArray(outputs) ? outputs : []).flatMap((output) => {
        // An output without an id is dropped, since nothing could look it up.
        const resultId = textOf(asMapping(output)?.id)
        return resultId ? [resultOf(resultId, output)] : []
      }),
    }
  },
}

export async function analysisAt(
  workspace: ReadOnlyWorkspace,
  folder: string,
): Promise<AnalysisView> {
  // When there is no parsed text, the Analysis still comes back, with an empty id and no outputs.
  const text = await parsedFile(workspace, `${folder}/analysis.yaml`, analysisParser)
  const { id, outputs, run } = text ?? { id: '', outputs: [], run: null }
  // The stale list starts empty here: this reader doesn't work out whether outputs are out of
  // date.
  return { id, outputs, run, name: basename(folder), folder, stale: [] }
}

/** A Study's Analyses by name; a folder without a script is none. */
export async function listAnalyses(
  workspace: ReadOnlyWorkspace,
  study: string,
): Promise<AnalysisView[]> {
  const folders = await subfolders(workspace, `${study}/${ANALYSIS_AREA}`)
  // A folder gives a list of one Analysis or of none, and flat() then removes the empty ones.
  const analyses = await Promise.all(
    folders.map(async (folder) =>
      (await workspace.exists(`${folder}/${SCRIPT_FILE}`))
        ? [await analysisAt(workspace, folder)]
        : [],
    ),
  )
  return analyses.flat().sort((a, b) => compareTitles(a.name, b.name))
}

type FoundResult = { result: QuantResult; analysis: AnalysisView }

/**
 * Maps a result id to the result and its Analysis. Folders are read one after another on purpose
 * of order: if two Analyses hold the same id, the first in folder order wins, not the one that
 * happens to load first.
 */
const quantResults = (workspace: ReadOnlyWorkspace): Promise<Map<string, FoundResult>> =>
  sharedInPass(workspace, 'quant-results', async () => {
    const found = new Map<string, FoundResult>()
    for (const study of await studyFolders(workspace)) {
      for (const folder of await subfolders(workspace, `${study}/${ANALYSIS_AREA}`)) {
        const analysis = await analysisAt(workspace, folder)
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
): Promise<FoundResult | null> => (await quantResults(workspace)).get(id) ?? null
