/*
 * Resolves a path to an Analysis's folder, reads the record there and adds what is out of date
 * about it. Running and describing go through that read first, so both start from a checked folder
 * and a current record. A path that fits no Analysis and a folder without a script both end in an
 * AnalysisError.
 */
import { relative, sep } from 'node:path'
import type { Workspace } from '../../kernel/model/workspace'
import { readRecord, SCRIPT_FILE } from '../../records/files/analysis-record'
import { withStaleness } from '../../records/files/staleness'
import { AnalysisError } from '../../records/model/errors'
import { pathForm } from '../../records/model/paths'
import type { AnalysisRecord, RunOutcome } from '../model/analysis-records'

const ANALYSIS_FOLDER = pathForm('studies/*/analyses/*')

/** The folder that a path names, by itself or by a file in it. */
function analysisFolder({ root }: Workspace, ref: string): string {
  const path = ref.trim().replaceAll('\\', '/')
  // A path from the disk's top is taken from the root on: with the root `/w`,
  // `/w/studies/a/analyses/fees` becomes `studies/a/analyses/fees`.
  const inside = path.startsWith('/') ? relative(root, path).split(sep).join('/') : path
  const folder = inside
    .replace(/^\.\//, '')
    .replace(/\/+$/, '')
    .replace(/\/analysis\.(?:R|yaml)$/, '')
  if (!ANALYSIS_FOLDER.test(folder))
    throw new AnalysisError(
      `${ref} isn't an Analysis: an Analysis is a folder studies/<study>/analyses/<name>/ with an analysis.R.`,
    )
  return folder
}

/** An Analysis as its last run left it. */
export async function readAnalysis(workspace: Workspace, ref: string): Promise<AnalysisRecord> {
  const folder = analysisFolder(workspace, ref)
  // Asked before the record is read, so a folder that holds only `analysis.yaml` is refused.
  if (!(await workspace.exists(`${folder}/${SCRIPT_FILE}`)))
    throw new AnalysisError(`${folder} has no ${SCRIPT_FILE}.`)
  return withStaleness(workspace, await readRecord(workspace, folder))
}

/** Tells each line that R prints to `onOutput`. */
export async function runAnalysis(
  workspace: Workspace,
  ref: string,
  _options: { onOutput?(line: string): void } = {},
): Promise<RunOutcome> {
  const { folder } = await readAnalysis(workspace, ref)
  throw new AnalysisError(`${folder} can’t run: running R isn’t part of this version yet.`)
}

/** Records what an output shows, for the output as it is now. */
export async function describeOutput(
  workspace: Workspace,
  ref: string,
  id: string,
  _description: string,
): Promise<AnalysisRecord> {
  const { folder, outputs } = await readAnalysis(workspace, ref)
  // The id must match exactly one that the record has now; an id from an earlier run may be gone.
  if (!outputs.some((output) => output.id === id))
    throw new AnalysisError(
      `${folder} has no output ${id}. Run the Analysis again if its outputs changed.`,
    )
  throw new AnalysisError(`${id} can’t be described: that isn’t part of this version yet.`)
}
