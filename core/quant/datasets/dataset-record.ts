import { basename } from '../../base/text'
import { asMapping, readMapping, readYamlAsText } from '../../base/yaml'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { type Parser, parsedFile } from '../../kernel/parsed-files'
import { readMappingFile } from '../../records/files/parsed-text'
import { writtenText } from '../../records/files/record-fields'
import { studyOfPath } from '../../records/model/paths'
import type { StudyName } from '../../records/model/records'
import { findStudy } from '../../records/studies/list-studies'
import {
  DATA_FILE,
  DATASET_FILE,
  type DatasetRecord,
  type DatasetVariable,
  SCHEMA_FILE,
} from '../model/dataset-records'
import { KEPT, variableOf } from './dataset-files'
import { respondentCount } from './respondents'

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

export const readDataset = async (
  workspace: ReadOnlyWorkspace,
  folder: string,
): Promise<DatasetRecord> =>
  datasetAt(workspace, await findStudy(workspace, studyOfPath(folder)), folder)
