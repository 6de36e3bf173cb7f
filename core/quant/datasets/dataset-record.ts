import { basename, compareTitles } from '../../base/text'
import { asMapping, readMapping, readYamlAsText } from '../../base/yaml'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { type Parser, parsedFile } from '../../kernel/parsed-files'
import { readMappingFile } from '../../records/files/parsed-text'
import { DATASET_AREA } from '../../records/files/quant-lookups'
import { subfolders } from '../../records/files/subfolders'
import { studyOfPath } from '../../records/model/paths'
import type { StudyName } from '../../records/model/records'
import { findStudy } from '../../records/studies/study-file'
import {
  DATA_FILE,
  DATASET_FILE,
  type DatasetRecord,
  type DatasetVariable,
  SCHEMA_FILE,
  type StudyDatasets,
} from '../model/dataset-records'
import { KEPT, variableOf } from './dataset-files'
import { respondentCount } from './respondents'

const filled = (value: unknown): string | null =>
  typeof value === 'string' && value.trim() ? value : null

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
export async function datasetAt(
  workspace: ReadOnlyWorkspace,
  { id, name, path }: StudyName,
  folder: string,
): Promise<DatasetRecord> {
  const [facts, variables, respondents] = await Promise.all([
    readMappingFile(workspace, `${folder}/${DATASET_FILE}`),
    variablesOf(workspace, folder),
    parsedFile(workspace, `${folder}/${DATA_FILE}`, respondentCount),
  ])
  return {
    id: filled(facts.id) ?? '',
    name: filled(facts.name) ?? basename(folder),
    folder,
    study: { id, name, path },
    original: filled(facts.file),
    imported: filled(facts.imported),
    respondents: respondents ?? 0,
    variables,
    rawKept: facts.raw === KEPT,
  }
}

/** A Study's Datasets by name. */
export async function listDatasets(
  workspace: ReadOnlyWorkspace,
  ref: string,
): Promise<StudyDatasets> {
  const { id, name, path } = await findStudy(workspace, ref)
  const study = { id, name, path }
  const folders = await subfolders(workspace, `${path}/${DATASET_AREA}`)
  const datasets = await Promise.all(folders.map((each) => datasetAt(workspace, study, each)))
  return { study, datasets: datasets.sort((a, b) => compareTitles(a.name, b.name)) }
}

export const readDataset = async (
  workspace: ReadOnlyWorkspace,
  folder: string,
): Promise<DatasetRecord> =>
  datasetAt(workspace, await findStudy(workspace, studyOfPath(folder)), folder)
