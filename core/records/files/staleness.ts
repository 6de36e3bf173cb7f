import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { type Parser, parsedFile, sharedInPass } from '../../kernel/parsed-files'
import type { AnalysisRecord } from '../../quant/model/analysis-records'
import { shortHash } from '../../system/hash'
import { SCRIPT_FILE } from './analysis-record'

const hashed: Parser<string> = { name: 'hash', parse: shortHash }

/** Null when the file can't be read. */
export const hashOfFile = (workspace: ReadOnlyWorkspace, path: string): Promise<string | null> =>
  parsedFile(workspace, path, hashed)

/**
 * Why an Analysis's outputs are out of date. The texts complete a sentence, and
 * the page tells reasons apart by how they begin.
 */
export async function staleness(
  workspace: ReadOnlyWorkspace,
  { folder, script, data }: AnalysisRecord,
): Promise<string[]> {
  if (!script) return []
  const files = [
    { file: `${folder}/${SCRIPT_FILE}`, shown: SCRIPT_FILE, hash: script },
    ...data.map(({ file, hash }) => ({ file, shown: file, hash })),
  ]
  const reasons = await Promise.all(
    files.map(async ({ file, shown, hash }) => {
      const now = await hashOfFile(workspace, file)
      if (now === null) return [`${shown} is gone`]
      return now === hash ? [] : [`${shown} changed since the last run`]
    }),
  )
  return reasons.flat()
}

/** The record with its `stale` filled in, looked up once in a pass. */
export const withStaleness = (
  workspace: ReadOnlyWorkspace,
  record: AnalysisRecord,
): Promise<AnalysisRecord> =>
  sharedInPass(workspace, `staleness\0${record.folder}`, async () => ({
    ...record,
    stale: await staleness(workspace, record),
  }))
