import { basename, compareTitles } from '../../base/text'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { readMappingFile } from '../../records/files/parsed-text'
import { writtenText } from '../../records/files/record-fields'
import { subfolders } from '../../records/files/subfolders'
import { DATASET_AREA, DATASET_FILE } from '../model/dataset-records'

/** What lists show of a Dataset; its answers stay unread. */
export interface DatasetName {
  /** Empty when its file has none. */
  id: string
  name: string
  folder: string
}

/** Never fails: without its file, a Dataset goes by its folder's name. */
export async function datasetName(
  workspace: ReadOnlyWorkspace,
  folder: string,
): Promise<DatasetName> {
  const { id, name } = await readMappingFile(workspace, `${folder}/${DATASET_FILE}`)
  return { id: writtenText(id) ?? '', name: writtenText(name) ?? basename(folder), folder }
}

/** A Study's Datasets by name. */
export async function datasetNames(
  workspace: ReadOnlyWorkspace,
  study: string,
): Promise<DatasetName[]> {
  const folders = await subfolders(workspace, `${study}/${DATASET_AREA}`)
  const datasets = await Promise.all(folders.map((folder) => datasetName(workspace, folder)))
  return datasets.sort((a, b) => compareTitles(a.name, b.name))
}
