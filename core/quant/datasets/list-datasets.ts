/*
 * Finds the Datasets of a Study and sorts them by name. listDatasets resolves the Study first,
 * takes the order from datasetNames, and then reads each Dataset by its folder.
 */
import { compareTitles } from '../../base/text'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { tellOfLinksOut } from '../../records/files/links-out'
import { subfolders } from '../../records/files/subfolders'
import { findStudy } from '../../records/studies/list-studies'
import { DATASET_AREA, type StudyDatasets } from '../model/dataset-records'
import { type DatasetName, datasetAt, datasetName } from './dataset-record'

/** A Study's Datasets by name. */
export async function datasetNames(
  workspace: ReadOnlyWorkspace,
  study: string,
): Promise<DatasetName[]> {
  const folders = await subfolders(workspace, `${study}/${DATASET_AREA}`)
  // Folders are read at once, and one that fails makes the whole list fail.
  const datasets = await Promise.all(folders.map((folder) => datasetName(workspace, folder)))
  return datasets.sort((a, b) => compareTitles(a.name, b.name))
}

/** A Study's Datasets by name, with what they hold. */
export async function listDatasets(
  workspace: ReadOnlyWorkspace,
  ref: string,
): Promise<StudyDatasets> {
  const { id, name, path } = await findStudy(workspace, ref)
  const study = { id, name, path }
  await tellOfLinksOut(workspace, `${path}/${DATASET_AREA}`)
  const names = await datasetNames(workspace, path)
  const datasets = names.map(({ folder }) => datasetAt(workspace, study, folder))
  // Promise.all gives results in the order of `names`, whichever is read first, so no second sort
  // is needed.
  return { study, datasets: await Promise.all(datasets) }
}
