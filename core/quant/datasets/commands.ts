/*
 * Binds the Dataset functions to the names they are called by, as in `runResearch(workspace,
 * 'readDataset', folder)`. The keys are shorthand for the imports, so renaming a function here
 * renames its command too.
 */
import type { CommandsOf } from '../../kernel/model/module'
import type { DatasetCommands } from '../model/dataset-commands'
import { datasetPage } from './dataset-page'
import { readDataset } from './dataset-record'
import { importDataset, readDatasetFile } from './import-dataset'
import { listDatasets } from './list-datasets'
import { restorePersonalData } from './restore-personal-data'

export const datasetCommands: CommandsOf<DatasetCommands> = {
  listDatasets,
  readDataset,
  datasetPage,
  readDatasetFile,
  importDataset,
  restorePersonalData,
}
