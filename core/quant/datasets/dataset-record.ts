import { asMapping, readMapping, readYamlAsText } from '../../base/yaml'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { type Parser, parsedFile } from '../../kernel/parsed-files'
import { tellOfLinksOut } from '../../records/files/links-out'
import { readMappingFile } from '../../records/files/parsed-text'
import { writtenText } from '../../records/files/record-fields'
import { studyOfPath } from '../../records/model/paths'
import type { StudyName } from '../../records/model/records'
import { findStudy } from '../../records/studies/study-file'
import {
  DATA_FILE,
  DATASET_AREA,
  DATASET_FILE,
  type DatasetRecord,
  type DatasetVariable,
  SCHEMA_FILE,
  type StudyDatasets,
} from '../model/dataset-records'
import { KEPT, variableOf } from './dataset-files'
import { datasetName, datasetNames } from './dataset-names'
import { respondentCount } from './respondents'

/** Numbers that YAML would give back in other words. */
const ODD_NUMBER = /[\s[,][+-]?(?:0\d|\d*\.\d*0(?!\d))/

const dataDictionary: Parser<DatasetVariable[]> = {
  name: 'dataset-variables',
  parse(text) {
    // `missing: [099]` means the answer 099, and 99 is another. Reading all as text takes longer.
    const read = ODD_NUMBER.test(text) ? asMapping(readYamlAsText(text)) : readMapping(text)
    const variables = read?.variables
    return Array.isArray(variables) ? variables.flatMap(variableOf) : []
  },
}

/** What a Dataset's `schema.yaml` lists. */
export const variablesOf = async (
  workspace: ReadOnlyWorkspace,
  folder: string,
): Promise<DatasetVariable[]> =>
  (await parsedFile(workspace, `${folder}/${SCHEMA_FILE}`, dataDictionary)) ?? []

/** Never fails: a file that is missing or damaged counts as empty. */
async function datasetAt(
  workspace: ReadOnlyWorkspace,
  { id, name, path }: StudyName,
  folder: string,
): Promise<DatasetRecord> {
  const [named, facts, variables, respondents] = await Promise.all([
    datasetName(workspace, folder),
    readMappingFile(workspace, `${folder}/${DATASET_FILE}`),
    variablesOf(workspace, folder),
    parsedFile(workspace, `${folder}/${DATA_FILE}`, respondentCount),
  ])
  return {
    ...named,
    study: { id, name, path },
    original: writtenText(facts.file),
    imported: writtenText(facts.imported),
    respondents: respondents ?? 0,
    variables,
    rawKept: facts.raw === KEPT,
  }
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
  return { study, datasets: await Promise.all(datasets) }
}

export const readDataset = async (
  workspace: ReadOnlyWorkspace,
  folder: string,
): Promise<DatasetRecord> =>
  datasetAt(workspace, await findStudy(workspace, studyOfPath(folder)), folder)
