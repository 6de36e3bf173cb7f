/*
 * Gathers ids across the Workspace, with the file or folder that carries each, so that validators
 * can find duplicates and resolve references. Most lookups walk the Study folders, read the small
 * record in each subfolder and flatten the results into one list. Lists that many checks need go
 * through sharedInPass under a key; the caller's own id and path are applied afterwards, so one
 * list serves different questions. Searches for a duplicate take the path to leave out, since a
 * record would otherwise find itself.
 */
import { asMapping } from '../base/mapping'
import { basename, dirname } from '../base/text'
import { SOURCE_AREA, SOURCE_FILE } from '../documents/model/source'
import type { ReadOnlyWorkspace } from '../kernel/model/workspace'
import { parsedFile, sharedInPass } from '../kernel/parsed-files'
import { datasetNames } from '../quant/datasets/list-datasets'
import { ANALYSIS_AREA, ANALYSIS_FILE } from '../quant/model/analysis-records'
import { frontFile, readMappingFile } from '../records/files/parsed-text'
import { trimmed, writtenText } from '../records/files/record-fields'
import { findingFiles, insightFiles } from '../records/files/record-files'
import { subfolders } from '../records/files/subfolders'
import { withoutCopies } from '../records/model/copy-names'
import { STUDY_FILE } from '../records/model/paths'
import { studyAsWritten, studyFolders } from '../records/studies/list-studies'
import { readCodebookFiles } from '../research/codebook/codebook-file'
import { sessionFolders } from '../sessions/list-sessions'
import { SESSION_FILE } from '../sessions/model/session'

/**
 * What a rule that spans files asks of the others. What can't be read there is
 * passed over: it has issues of its own.
 */

/** A record's id and the file that carries it. */
export interface Carrier {
  id: string
  file: string
}

export async function studyWithId(
  workspace: ReadOnlyWorkspace,
  id: string,
  except: string,
): Promise<string | null> {
  // Studies are read one after another, so the search ends at the first match without opening the
  // rest.
  for (const folder of await studyFolders(workspace)) {
    const file = `${folder}/${STUDY_FILE}`
    if (file !== except && (await studyAsWritten(workspace, folder)).id === id) return file
  }
  return null
}

export interface OtherCode extends Carrier {
  /** Empty for a general tag, whose name is free for codes too. */
  name: string
}

/** The codes and general tags of every codebook but one. */
export async function codesElsewhere(
  workspace: ReadOnlyWorkspace,
  except: string,
): Promise<OtherCode[]> {
  // A code whose name isn't text is listed under its id, so there is still something to compare.
  const files = await readCodebookFiles(workspace)
  return files
    .filter(({ path }) => path !== except)
    .flatMap(({ path, entries, dimensionEntries }) => [
      ...entries.map(({ id, name }) => ({
        id,
        name: typeof name === 'string' ? trimmed(name) : id,
        file: path,
      })),
      ...dimensionEntries.flatMap(({ values }) =>
        values.map(({ id }) => ({ id, name: '', file: path })),
      ),
    ])
}

async function inAllStudies<Found>(
  workspace: ReadOnlyWorkspace,
  find: (study: string) => Promise<Found[]>,
): Promise<Found[]> {
  // Studies are searched at the same time, but Promise.all keeps the order of studyFolders, so a
  // search for the first match doesn't depend on which read finishes first.
  const found = await Promise.all((await studyFolders(workspace)).map(find))
  return found.flat()
}

export interface SessionCarrier extends Carrier {
  stakeholder: boolean
}

/**
 * The Study is part of the key because the list depends on it; with a shared key, one Study would
 * get another's Sessions.
 */
export const sessionIds = (
  workspace: ReadOnlyWorkspace,
  study: string,
): Promise<SessionCarrier[]> =>
  sharedInPass(workspace, `session-ids\0${study}`, async () => {
    const folders = await sessionFolders(workspace, study)
    const sessions = await Promise.all(
      folders.map(async (folder) => {
        const file = `${folder}/${SESSION_FILE}`
        const { id, kind } = await readMappingFile(workspace, file)
        // A Session without a text id gives an empty list, which flat() drops. Any kind other than
        // `stakeholder`, even a missing one, counts as an ordinary Session.
        return typeof id === 'string' ? [{ id, file, stakeholder: kind === 'stakeholder' }] : []
      }),
    )
    return sessions.flat()
  })

/** The Session that keeps an id which copied folders carry too. */
export async function keeperOf(
  workspace: ReadOnlyWorkspace,
  id: string,
  duplicates: ReadonlyMap<string, string>,
): Promise<string | null> {
  const sessions = await inAllStudies(workspace, (study) => sessionIds(workspace, study))
  // The duplicates are keyed by folder, so a Session's file is reduced to its folder before the
  // lookup.
  const keeper = sessions.find(
    (session) => session.id === id && !duplicates.has(dirname(session.file)),
  )
  return keeper?.file ?? null
}

export const documentIds = (workspace: ReadOnlyWorkspace): Promise<Carrier[]> =>
  sharedInPass(workspace, 'document-ids', () =>
    inAllStudies(workspace, async (study) => {
      const entries = await workspace.list(`${study}/${SOURCE_AREA}`)
      const documents = await Promise.all(
        entries.map(async ({ kind, path }) => {
          const file = `${path}/${SOURCE_FILE}`
          // For a plain file this is false and nothing is read; the type test below drops it
          // together with ids that aren't text.
          const id = kind === 'dir' && (await readMappingFile(workspace, file)).id
          return typeof id === 'string' ? [{ id, file }] : []
        }),
      )
      return documents.flat()
    }),
  )

const idInFront = async (workspace: ReadOnlyWorkspace, file: string): Promise<unknown> =>
  (await parsedFile(workspace, file, frontFile))?.map.id

/** The folder of another Dataset that has this id. */
export async function datasetWithId(
  workspace: ReadOnlyWorkspace,
  id: string,
  except: string,
): Promise<string | null> {
  // The list holds every Dataset, as the key names neither the id nor the excluded folder; both
  // are applied to the result.
  const datasets = await sharedInPass(workspace, 'dataset-ids', () =>
    inAllStudies(workspace, (study) => datasetNames(workspace, study)),
  )
  return datasets.find((dataset) => dataset.id === id && dataset.folder !== except)?.folder ?? null
}

/** Every id of an Analysis or an output, with the folders whose records carry it. */
const analysisIds = (workspace: ReadOnlyWorkspace): Promise<Map<string, string[]>> =>
  sharedInPass(workspace, 'analysis-ids', async () => {
    const found = new Map<string, string[]>()
    const folders = await inAllStudies(workspace, (study) =>
      subfolders(workspace, `${study}/${ANALYSIS_AREA}`),
    )
    for (const folder of folders) {
      const { id, outputs } = await readMappingFile(workspace, `${folder}/${ANALYSIS_FILE}`)
      const results = Array.isArray(outputs) ? outputs.map((output) => asMapping(output)?.id) : []
      // The set keeps a folder from being entered twice under one id. With id `a` and outputs `a`,
      // `b`, the folder is added once to `a` and once to `b`.
      for (const each of new Set([id, ...results]))
        if (typeof each === 'string') found.set(each, [...(found.get(each) ?? []), folder])
    }
    return found
  })

/** Another Analysis that has this id, or an output with it. */
export async function analysisWithId(
  workspace: ReadOnlyWorkspace,
  id: string,
  except: string,
): Promise<string | null> {
  const folders = (await analysisIds(workspace)).get(id) ?? []
  // The last other carrier in listing order is named: with folders [x, y, z] and z excluded, the
  // answer is y.
  return folders.findLast((folder) => folder !== except) ?? null
}

/** By the id in its file, else by the file's name. */
export const findingIds = (workspace: ReadOnlyWorkspace): Promise<Carrier[]> =>
  sharedInPass(workspace, 'finding-carriers', async () => {
    // Copies are dropped before reading, so a copied file can't make its original look like a
    // duplicate.
    const files = withoutCopies(await findingFiles(workspace))
    return Promise.all(
      files.map(async (file) => {
        const id = await idInFront(workspace, file)
        // For example, `findings/f-12.md` without a written id is listed as `f-12`.
        return { id: writtenText(id) ?? basename(file).replace(/\.md$/, ''), file }
      }),
    )
  })

/**
 * Ids stay unknown and have no fallback to the file's name, so callers must compare them strictly
 * or test their type.
 */
export const insightIds = (
  workspace: ReadOnlyWorkspace,
): Promise<{ id: unknown; file: string }[]> =>
  sharedInPass(workspace, 'insight-carriers', async () => {
    const files = withoutCopies(await insightFiles(workspace))
    return Promise.all(files.map(async (file) => ({ id: await idInFront(workspace, file), file })))
  })
