/*
 * Reads the Dataset's record first, because `surveyWork` needs its variables to summarise
 * `data.csv`; the fields of that summary are then spread beside `dataset` in one page.
 */
import type { Workspace } from '../../kernel/model/workspace'
import type { DatasetPage } from '../model/dataset-page'
import { DATA_FILE } from '../model/dataset-records'
import { readDataset } from './dataset-record'
import { surveyWork } from './survey-work'

/** What the respondents answered, question by question. */
export async function datasetPage(workspace: Workspace, folder: string): Promise<DatasetPage> {
  const dataset = await readDataset(workspace, folder)
  const file = await workspace.absolutePath(`${folder}/${DATA_FILE}`)
  return { dataset, ...(await surveyWork('summariseFile', file, dataset.variables)) }
}
