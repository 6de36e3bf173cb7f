/*
 * Takes any spelling of a path to an Analysis and gives its folder, or its record with staleness
 * added. A read-only Workspace is enough for both.
 */
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { plainPath } from '../../kernel/workspace-path'
import { AnalysisError } from '../../records/model/errors'
import { ANALYSIS_PATH } from '../../records/model/paths'
import { type AnalysisRecord, SCRIPT_FILE } from '../model/analysis-records'
import { readRecord } from './analysis-record'
import { withStaleness } from './staleness'

/** The folder that a path names, by itself or by a file in it. */
export function analysisFolder(workspace: ReadOnlyWorkspace, ref: string): string {
  // Settles `./` and a slash at the end, so only the file name is left to cut. A path outside the
  // Workspace comes back as typed, and the pattern below has to refuse it.
  const path = plainPath(workspace, ref.trim().replaceAll('\\', '/'))
  const folder = path.replace(/\/analysis\.(?:R|yaml)$/, '')
  if (!ANALYSIS_PATH.test(folder))
    throw new AnalysisError(
      `${ref} isn't an Analysis: an Analysis is a folder studies/<study>/analyses/<name>/ with an analysis.R.`,
    )
  return folder
}

/** An Analysis as its last run left it. */
export async function readAnalysis(
  workspace: ReadOnlyWorkspace,
  ref: string,
): Promise<AnalysisRecord> {
  const folder = analysisFolder(workspace, ref)
  if (!(await workspace.exists(`${folder}/${SCRIPT_FILE}`)))
    throw new AnalysisError(`${folder} has no ${SCRIPT_FILE}.`)
  return withStaleness(workspace, await readRecord(workspace, folder))
}
