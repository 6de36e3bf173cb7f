/*
 * Turns a survey export into a Dataset folder inside a Study, with personal answers and the raw
 * file going to the private store instead. importDataset reads the export into a temporary folder,
 * lets a job write everything, then takes the original or notes it as imported. Within the job the
 * order matters: data with respondent IDs first, then the data dictionary, then private records,
 * and the Dataset's own document last. A failure or cancellation on the way removes the folder and
 * the private namespace again. Both halves of the data share one list of respondent IDs, which is
 * what links them.
 */
import { rm } from 'node:fs/promises'
import { basename, figure, withoutExtension } from '../../base/text'
import { now } from '../../base/time'
import { writeYaml } from '../../base/yaml'
import { insideWorkspace, takeOriginal } from '../../kernel/import-source'
import { PrivateStoreUnavailableError } from '../../kernel/model/errors'
import type { JobContext } from '../../kernel/model/jobs'
import type { PrivateStore, Workspace } from '../../kernel/model/workspace'
import { serially } from '../../kernel/serially'
import { isInside } from '../../kernel/workspace-path'
import { DatasetError } from '../../records/model/errors'
import type { Study } from '../../records/model/records'
import { abandonImport, newImportFolder } from '../../records/studies/import-folder'
import { findStudy } from '../../records/studies/list-studies'
import { jobFailure } from '../../sessions/model/disk-full'
import { fileState } from '../../system/file-state'
import { temporaryFolderFor } from '../../system/temporary-folders'
import type { AsideKind, DatasetImportRequest, DatasetPreview } from '../model/dataset-import'
import {
  DATA_FILE,
  DATASET_AREA,
  DATASET_FILE,
  type DatasetRecord,
  type DatasetVariable,
  RESPONDENT_COLUMN,
  SCHEMA_FILE,
} from '../model/dataset-records'
import type { NewVariable } from './build-variables'
import {
  csvLine,
  DATASET_HEADER,
  KEPT,
  NOT_KEPT,
  SCHEMA_HEADER,
  schemaEntry,
} from './dataset-files'
import { readDataset } from './dataset-record'
import { noteImported } from './imported-tables'
import type { PreparedImport } from './prepare-import'
import { respondentIds, usedRespondentIds } from './respondents'
import { joinRowTexts } from './row-texts'
import { surveyWork } from './survey-work'

/** What a survey export holds, before anything is written. */
export const readDatasetFile = async (
  _: Workspace,
  file: string,
  asAnswers?: readonly AsideKind[],
): Promise<DatasetPreview> => {
  const preview = await surveyWork('previewOf', file, asAnswers)
  // Runs of underscores become one blank, so `customer__survey_2` is offered as "customer survey
  // 2". A name with nothing else in it falls back to "Dataset".
  const name = withoutExtension(file).replace(/_+/g, ' ').trim() || 'Dataset'
  return { file, name, ...preview }
}

/**
 * Both functions below use this prefix, so one undoes the other: `d1` becomes
 * `research.dataset.d1` and comes back as `d1`. With a changed prefix, records stored earlier
 * would no longer be found.
 */
const NAMESPACE = 'research.dataset.'

/** Where a Dataset's personal data lies in the private store. */
export const privateNamespace = (id: string): string => `${NAMESPACE}${id}`

/** The other way round; null for what isn't a Dataset's. */
export const datasetIdIn = (namespace: string): string | null =>
  namespace.startsWith(NAMESPACE) ? namespace.slice(NAMESPACE.length) : null

/** The Dataset's document there. Sharing looks for these answers in what it is about to send. */
interface PrivateDatasetRecord {
  dataset: string
  variables: { id: string; header: string; question: string }[]
  /** By respondent, in the order of `variables`. */
  respondents: Record<string, string[]>
}

/** Its JSON text, put together from the respondents' as they were read. */
export function privateRecord(
  { id, personal }: Pick<NewDataset, 'id' | 'personal'>,
  variables: readonly Pick<NewVariable & DatasetVariable, 'id' | 'header' | 'question'>[],
  respondents: readonly string[],
): Promise<Uint8Array> {
  // `respondents` must stay the last field and empty here, as the next step cuts the text open at
  // its end.
  const record: PrivateDatasetRecord = {
    dataset: id,
    variables: variables.map(({ id, header, question }) => ({ id, header, question })),
    respondents: {},
  }
  // The text ends in `"respondents":{}}`. Cutting two characters leaves `"respondents":{`, and the
  // added quote opens the first respondent's key. `between` opens each further key the same way,
  // and `tail` puts the two braces back. So the rows are never parsed or held as objects here.
  const head = `${JSON.stringify(record).slice(0, -2)}\n"`
  return joinRowTexts(respondents, personal, { head, between: ',\n"', tail: '}}\n' })
}

/**
 * What the job needs to write a Dataset. `variables` holds kept and personal ones alike, already
 * with their ids.
 */
interface NewDataset extends Pick<PreparedImport, 'adapter' | 'lines' | 'personal'> {
  id: string
  name: string
  study: Study
  source: string
  variables: (NewVariable & DatasetVariable)[]
  keepRaw: boolean
  /** Null when nothing is kept privately. */
  store: PrivateStore | null
}

/** Makes a Dataset of a survey export. Personal columns stay outside the Workspace. */
export async function importDataset(
  workspace: Workspace,
  request: DatasetImportRequest,
): Promise<DatasetRecord> {
  const { source, move = false } = request
  const study = await findStudy(workspace, request.study)
  // The result isn't used: if this throws, it does so before anything is read or written.
  if (move) insideWorkspace(workspace, source)
  // Taken before the export is read, so that takeOriginal gets the state the import started from
  // and not a later one.
  const read = fileState(source)
  const answers = await temporaryFolderFor('import')
  let imported: Awaited<ReturnType<typeof importInto>>
  try {
    imported = await importInto(workspace, study, request, answers)
  } finally {
    // The row texts are needed until the job has written them, and importInto waits for its
    // result. `force` keeps a folder that is already gone from raising an error.
    await rm(answers, { recursive: true, force: true })
  }
  // With further sheets the original stays where it is, even if a move was asked for, and is noted
  // as imported instead.
  const { folder, hasFurtherSheets } = imported
  // What isn't in the Dataset is nowhere else.
  if (move && !hasFurtherSheets) await takeOriginal(workspace, source, read)
  else if (isInside(workspace.root, source))
    await noteImported(workspace, source).catch(() => undefined) // a Sync asks, then
  return readDataset(workspace, folder)
}

/** Gives the Dataset's folder, and whether the file holds more. Until it is written, `answers` holds what was read. */
async function importInto(
  workspace: Workspace,
  study: Study,
  { source, name, columns, asAnswers, keepRaw = false }: DatasetImportRequest,
  answers: string,
): Promise<{ folder: string; hasFurtherSheets?: boolean }> {
  const { variables, ...prepared } = await surveyWork(
    'prepareImport',
    source,
    answers,
    columns,
    asAnswers,
  )
  // Decides whether a private store is needed at all. It is opened before the job starts, so an
  // unavailable store stops the import while the Study is still untouched.
  const isPrivate = keepRaw || variables.some(({ pii }) => pii)
  const dataset: NewDataset = {
    ...prepared,
    name: name?.trim() || withoutExtension(source),
    study,
    source,
    keepRaw,
    store: isPrivate ? await privateStoreOf(workspace) : null,
    id: workspace.newId('research.dataset'),
    variables: variables.map((variable) => ({
      ...variable,
      id: workspace.newId('research.variable'),
    })),
  }
  const job = workspace.jobs.start(
    { kind: 'research.dataset', title: `Importing ${dataset.name}` },
    (context) =>
      importInJob(workspace, context, dataset).catch((problem) => {
        // By now importInJob has cleaned up after itself; only the error is left to pass on.
        throw jobFailure(context, problem)
      }),
  )
  return { folder: await job.result, hasFurtherSheets: prepared.hasFurtherSheets }
}

const privateStoreOf = (workspace: Workspace): Promise<PrivateStore> =>
  workspace.privateStore().catch((problem: unknown) => {
    // Other failures pass unchanged, as the message below would be wrong for them.
    if (!(problem instanceof PrivateStoreUnavailableError)) throw problem
    throw new DatasetError(
      'Personal data and raw exports can only be kept in the app: they are stored outside the Workspace folder.',
    )
  })

async function importInJob(
  workspace: Workspace,
  context: JobContext,
  dataset: NewDataset,
): Promise<string> {
  const { id, name, variables, source, store, keepRaw } = dataset
  // Filtering keeps the order of the columns. The CSV header and the private record both rely on
  // it, since their rows come as finished texts without names.
  const kept = variables.filter(({ pii }) => !pii)
  const personal = variables.filter(({ pii }) => pii)
  const namespace = privateNamespace(id)
  context.progress(null, 'Giving respondents IDs')
  // Stands outside the `try` because writeData removes its own folder when it fails. Once it
  // returns, the `catch` below is responsible.
  const { folder, respondents } = await writeData(workspace, dataset, kept)
  try {
    context.checkCancelled()
    context.progress(0.5, 'Writing the data dictionary')
    // Personal variables are described here too, though the data file has no column for them.
    const schema = { variables: variables.map(schemaEntry) }
    await workspace.writeFile(`${folder}/${SCHEMA_FILE}`, writeYaml(schema, SCHEMA_HEADER, 0))
    if (personal.length > 0) {
      context.progress(0.7, 'Keeping personal data on this computer')
      // `store` is set whenever there are personal variables or the raw file is kept, so `?.`
      // skips nothing here.
      await store?.set(namespace, await privateRecord(dataset, personal, respondents))
    }
    if (keepRaw) await store?.keepFile(namespace, source)
    context.checkCancelled()
    const facts = {
      id,
      name,
      file: basename(source),
      adapter: dataset.adapter,
      imported: now(),
      raw: keepRaw ? KEPT : NOT_KEPT,
      source: 'manual',
      author: await workspace.researcher(),
    }
    // Comes after all other writes, so a folder with this document also has its data, dictionary
    // and private records. Cancelling right after it still undoes everything.
    await workspace.writeFile(`${folder}/${DATASET_FILE}`, writeYaml(facts, DATASET_HEADER, 0))
    context.checkCancelled()
    const hidden = personal.length > 0 ? `, ${personal.length} kept privately` : ''
    context.log(
      `${name}: ${figure(respondents.length)} respondents, ${kept.length} variables in ${folder}${hidden}`,
    )
    return folder
  } catch (problem) {
    // Some of these files may not have been written yet. A failing removal from the store is
    // swallowed, so that the caller sees the first problem.
    await abandonImport(workspace, folder, [DATA_FILE, SCHEMA_FILE, DATASET_FILE])
    await store?.remove(namespace).catch(() => undefined)
    throw problem
  }
}

/** One step, so that two imports at once never give out the same folder or the same ids. */
const writeData = (
  workspace: Workspace,
  { study, name, lines }: NewDataset,
  kept: readonly DatasetVariable[],
): Promise<{ folder: string; respondents: string[] }> =>
  serially(workspace, async () => {
    const folder = await newImportFolder(workspace, study, DATASET_AREA, name, 'dataset')
    try {
      // The IDs in use are read in the same step that writes the new ones, so the next import
      // finds them taken. One ID is made for each row.
      const respondents = respondentIds(await usedRespondentIds(workspace), lines.ends.length)
      const header = csvLine([RESPONDENT_COLUMN, ...kept.map((variable) => variable.name ?? '')])
      // Row and ID are matched by position. privateRecord gets the same list, so the same ID
      // stands for the same person in both places.
      const data = await joinRowTexts(respondents, lines, { head: `${header}\n` })
      await workspace.writeFile(`${folder}/${DATA_FILE}`, data)
      return { folder, respondents }
    } catch (problem) {
      await abandonImport(workspace, folder, [DATA_FILE])
      throw problem
    }
  })
