/*
 * Writes the description of one output into its Analysis's record. The whole edit happens inside
 * the function given to changeRecord, which hands it the record as just read, so what a run wrote
 * in the meantime is kept. That function may be called again, so it builds a new record and
 * changes nothing outside itself.
 */
import type { Workspace } from '../../kernel/model/workspace'
import { AnalysisError } from '../../records/model/errors'
import { joinedText } from '../../records/model/joined-fields'
import type { AnalysisRecord } from '../model/analysis-records'
import { analysisFolder } from './analysis-folder'
import { changeRecord } from './change-record'

export const noOutput = (folder: string, id: string): AnalysisError =>
  new AnalysisError(`${folder} has no output ${id}. Run the Analysis again if its outputs changed.`)

/** Records what an output shows, for the output as it is now; an empty text takes that back. */
export async function describeOutput(
  workspace: Workspace,
  ref: string,
  id: string,
  text: string,
  from?: string,
): Promise<AnalysisRecord> {
  const folder = analysisFolder(workspace, ref)
  return changeRecord(workspace, folder, (record) => {
    const now = record.outputs.find((output) => output.id === id)
    if (!now) throw noOutput(folder, id)
    // An empty text becomes null, and described then turns null with it. Otherwise described takes
    // the output's present hash, which later tells whether the description is outdated.
    const description = joinedText(from, text.trim(), now.description ?? '') || null
    return {
      ...record,
      outputs: record.outputs.map((output) =>
        output.id === id
          ? { ...output, description, described: description && output.hash }
          : output,
      ),
    }
  })
}
