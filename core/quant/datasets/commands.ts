import type { CommandsOf } from '../../kernel/model/module'
import type { DatasetCommands } from '../model/dataset-records'
import { listDatasets, readDataset } from './dataset-record'

export const datasetCommands: CommandsOf<DatasetCommands> = {
  listDatasets,
  readDataset,
}
