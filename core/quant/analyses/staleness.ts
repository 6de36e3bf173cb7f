import { basename, dirname } from '../../base/text'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { type Parser, parsedFile, sharedInPass } from '../../kernel/parsed-files'
import { subfolders } from '../../records/files/subfolders'
import { studyFolders } from '../../records/studies/list-studies'
import { shortHash } from '../../system/hash'
import { datasetName } from '../datasets/dataset-record'
import { type AnalysisRecord, type DataRead, SCRIPT_FILE } from '../model/analysis-records'
import { DATASET_AREA } from '../model/dataset-records'
import { chartBrand, lookOf } from './chart-brand'

const hashed: Parser<string> = { name: 'hash', parse: shortHash }

/** Null when the file can't be read. */
export const hashNow = (workspace: ReadOnlyWorkspace, path: string): Promise<string | null> =>
  parsedFile(workspace, path, hashed)

const datasetFolders = (workspace: ReadOnlyWorkspace): Promise<Map<string, string>> =>
  sharedInPass(workspace, 'dataset-folders', async () => {
    const areas = (await studyFolders(workspace)).map((study) => `${study}/${DATASET_AREA}`)
    const folders = await Promise.all(areas.map((area) => subfolders(workspace, area)))
    const datasets = await Promise.all(folders.flat().map((each) => datasetName(workspace, each)))
    return new Map(datasets.reverse().map(({ id, folder }) => [id, folder]))
  })

/** The file where it is now: a Dataset's folder, or its Study's, may have got another name since the run. */
async function followed(workspace: ReadOnlyWorkspace, read: DataRead): Promise<DataRead> {
  const { dataset, file } = read
  if (!dataset || (await datasetName(workspace, dirname(file))).id === dataset) return read
  const folder = (await datasetFolders(workspace)).get(dataset)
  return folder ? { ...read, file: `${folder}/${basename(file)}` } : read
}

/**
 * Why an Analysis's outputs are out of date. The texts complete a sentence, and
 * the page tells reasons apart by how they begin.
 */
async function staleness(workspace: ReadOnlyWorkspace, record: AnalysisRecord): Promise<string[]> {
  const { folder, script, data } = record
  if (!script) return []
  const files = [
    { file: `${folder}/${SCRIPT_FILE}`, shown: SCRIPT_FILE, hash: script },
    ...data.map(({ file, hash }) => ({ file, shown: file, hash })),
  ]
  const reasons = await Promise.all(
    files.map(async ({ file, shown, hash }) => {
      const now = await hashNow(workspace, file)
      if (now === null) return [`${shown} is gone`]
      return now === hash ? [] : [`${shown} changed since the last run`]
    }),
  )
  return [...reasons.flat(), ...(await brandReasons(workspace, record))]
}

async function brandReasons(
  workspace: ReadOnlyWorkspace,
  { folder, brand, outputs }: AnalysisRecord,
): Promise<string[]> {
  if (!outputs.some(({ kind }) => kind === 'chart')) return []
  if (!brand)
    return ['the charts were drawn before they followed the report brand and a slide’s size']
  const now = await chartBrand(workspace, folder)
  if (now.id !== brand.id)
    return [
      `the charts are in the ${brand.id} brand, and the Study’s latest report uses ${now.name}`,
    ]
  return lookOf(now) === brand.look ? [] : [`the ${now.name} brand changed since the last run`]
}

/** The record with its `stale` filled in and its data where that is now, looked up once in a pass. */
export const withStaleness = async (
  workspace: ReadOnlyWorkspace,
  record: AnalysisRecord,
): Promise<AnalysisRecord> => ({
  ...record,
  ...(await sharedInPass(workspace, `staleness\0${record.folder}`, async () => {
    const data = await Promise.all(record.data.map((each) => followed(workspace, each)))
    return { data, stale: await staleness(workspace, { ...record, data }) }
  })),
})
