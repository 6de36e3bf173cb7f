import { lookInside } from '../../kernel/inside'
import type { Workspace } from '../../kernel/model/workspace'
import { shortHash } from '../../system/hash'
import type { DataRead } from '../model/analysis-records'
import { DATA_FILE, SCHEMA_FILE } from '../model/dataset-records'
import { hashNow } from './staleness'

/** What tells whether a file changed, by its path. */
export type Stamps = ReadonlyMap<string, string>

/** As the Datasets' files are before R reads them. */
export async function stampsOf(
  workspace: Workspace,
  datasets: readonly { folder: string }[],
): Promise<Stamps> {
  const files = datasets.flatMap(({ folder }) => [`${folder}/${DATA_FILE}`, schemaOf(folder)])
  return new Map(
    await Promise.all(files.map(async (file) => [file, await stampOf(workspace, file)] as const)),
  )
}

const schemaOf = (folder: string): string => `${folder}/${SCHEMA_FILE}`

async function stampOf(workspace: Workspace, file: string): Promise<string> {
  const found = await lookInside(workspace.root, file)
  return `${found?.size} ${found?.mtimeMs}`
}

/**
 * What a run's outputs rest on: a Dataset's answers, and its dictionary, which says what
 * counts as missing. A file that changed while R worked gets no hash: R may have read it
 * as it was before.
 */
export async function dataRead(
  workspace: Workspace,
  { dataset, folder }: { dataset: string; folder: string },
  before: Stamps,
): Promise<DataRead[]> {
  const entry = async (file: string, hash: string): Promise<DataRead> => {
    const isSame = (await stampOf(workspace, file)) === before.get(file)
    return { dataset, file, hash: isSame ? hash : '' }
  }
  const data = `${folder}/${DATA_FILE}`
  const schema = await hashNow(workspace, schemaOf(folder))
  return [
    await entry(data, (await hashNow(workspace, data)) ?? shortHash('')),
    ...(schema === null ? [] : [await entry(schemaOf(folder), schema)]),
  ]
}
