/*
 * Runs a Dataset's export through the import a second time and keeps only the personal part of the
 * result. The variables in the Dataset's record decide how each column is read, and the respondent
 * ids in its data file tell how many rows to expect and whose they are. The private store is
 * written last, so an error on the way leaves the record there as it was.
 */
import { rm } from 'node:fs/promises'
import { pathInside } from '../../kernel/inside'
import type { Workspace } from '../../kernel/model/workspace'
import { DatasetError } from '../../records/model/errors'
import { temporaryFolderFor } from '../../system/temporary-folders'
import { norm } from '../model/answers'
import type { AsideKind, ColumnChoice, ColumnGuess, Keep } from '../model/dataset-import'
import { DATA_FILE } from '../model/dataset-records'
import { readDataset } from './dataset-record'
import { privateNamespace, privateRecord } from './import-dataset'
import { respondentsIn } from './respondents'
import { surveyWork } from './survey-work'

/**
 * Writes a Dataset's private record anew from its export, when the one in the private store is
 * damaged. The Dataset itself stays as it is.
 */
export async function restorePersonalData(
  workspace: Workspace,
  folder: string,
  file: string | null,
): Promise<void> {
  const store = await workspace.privateStore()
  const { id, variables } = await readDataset(workspace, folder)
  const source = file ?? (await store.keptFiles(privateNamespace(id)))[0]
  if (!source) throw new DatasetError('No export is kept with this Dataset: choose the file.')

  const known = await respondentsIn(await pathInside(workspace.root, `${folder}/${DATA_FILE}`))
  const { columns, asAnswers } = await readAsBefore(source, known.length)
  const left = [...variables]
  const ids: string[] = []
  // A matched variable leaves the list, so two columns with the same question take two variables,
  // in their order. `ids` grows in column order too, since the private columns get their ids back
  // by position below.
  const choices = columns.map(({ header, question }): Partial<ColumnChoice> => {
    const asked = [norm(question), norm(header)]
    const at = left.findIndex((variable) => asked.includes(norm(variable.question)))
    const [variable] = at < 0 ? [] : left.splice(at, 1)
    const keep: Keep = !variable ? 'skip' : variable.pii ? 'private' : 'data'
    if (variable?.pii) ids.push(variable.id)
    return { keep }
  })
  // A private variable without a column stops the restoring; one that isn't private may be
  // missing.
  const missing = left.find(({ pii }) => pii)
  if (missing)
    throw new DatasetError(
      `This file has no column “${missing.question}”. Choose the export that the Dataset was imported from.`,
    )
  const answers = await temporaryFolderFor('import')
  try {
    const prepared = await surveyWork('prepareImport', source, answers, choices, asAnswers)
    const personal = prepared.variables
      .filter(({ pii }) => pii)
      .map((column, at) => ({ ...column, id: ids[at]! }))
    const { length } = prepared.personal.ends
    // Rows that were taken out of the data since leave nobody's name with another's id.
    const respondents =
      known.length === length ? known : Array.from({ length }, (_, row) => `row ${row + 1}`)
    const record = await privateRecord({ id, personal: prepared.personal }, personal, respondents)
    await store.set(privateNamespace(id), record)
  } finally {
    await rm(answers, { recursive: true, force: true })
  }
}

/** Rows that seem to be no answers may have come in all the same: the Dataset has as many respondents. */
async function readAsBefore(
  source: string,
  respondents: number,
): Promise<{ columns: ColumnGuess[]; asAnswers?: AsideKind[] }> {
  // With set-aside kinds a and b, the tries are a alone, b alone, then both; of three kinds, no
  // pair is tried. Where no count fits, the usual reading is taken.
  const usual = await surveyWork('previewOf', source)
  if (usual.respondents === respondents) return usual
  const kinds = usual.asides?.map(({ kind }) => kind) ?? []
  for (const asAnswers of [...kinds.map((kind) => [kind]), kinds]) {
    const read = await surveyWork('previewOf', source, asAnswers)
    if (read.respondents === respondents) return { ...read, asAnswers }
  }
  return usual
}
