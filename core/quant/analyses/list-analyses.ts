/*
 * Finds Analyses by walking folders and reading their records: listAnalyses for one Study,
 * findQuantResult for an output's id across the Studies. The latter looks in a map that
 * sharedInPass shares between lookups. The map's records carry no staleness, which is worked out
 * only for the Analysis that is found.
 */
import { compareTitles } from '../../base/text'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { sharedInPass } from '../../kernel/parsed-files'
import { subfolders } from '../../records/files/subfolders'
import { studyFolders } from '../../records/studies/list-studies'
import {
  ANALYSIS_AREA,
  type AnalysisRecord,
  type QuantResult,
  SCRIPT_FILE,
} from '../model/analysis-records'
import { readRecord } from './analysis-record'
import { withStaleness } from './staleness'

/** A Study's Analyses by name; a folder without a script is none. */
export async function listAnalyses(
  workspace: ReadOnlyWorkspace,
  study: string,
): Promise<AnalysisRecord[]> {
  const folders = await subfolders(workspace, `${study}/${ANALYSIS_AREA}`)
  // Each folder gives a list of one record or none, so that flat() below drops those without a
  // script.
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

const quantResults = (workspace: ReadOnlyWorkspace): Promise<Map<string, FoundResult>> =>
  sharedInPass(workspace, 'quant-results', async () => {
    // When two outputs carry the same id, the first one found stays. The loops wait for each
    // folder in turn, so the order of the folders decides this and not which read ends first.
    const found = new Map<string, FoundResult>()
    for (const study of await studyFolders(workspace)) {
      for (const folder of await subfolders(workspace, `${study}/${ANALYSIS_AREA}`)) {
        const analysis = await readRecord(workspace, folder)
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
  const found = (await quantResults(workspace)).get(id)
  // Staleness goes on a copy, because the entry in the map is shared with other lookups.
  return found ? { ...found, analysis: await withStaleness(workspace, found.analysis) } : null
}
