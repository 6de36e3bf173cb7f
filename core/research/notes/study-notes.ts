/*
 * Gathers Notes for reading, either of one Session or of a whole Study. Both readers run inside a
 * `readPass` and hand the codes and dimensions back beside the Notes, so a caller can show them
 * without a second call. For a Study, the work on its Sessions, Documents and datasets is started
 * first as lists of promises, which are awaited when the result is put together. They differ on
 * failure: the Study reader goes on without a notes file that fails, the Session reader passes the
 * failure on.
 */
import { listSources } from '../../documents/sources/list-sources'
import type { Workspace } from '../../kernel/model/workspace'
import { readPass } from '../../kernel/parsed-files'
import { variablesOf } from '../../quant/datasets/dataset-record'
import { datasetNames } from '../../quant/datasets/list-datasets'
import type { NotesOfStudy, SessionNotes } from '../../records/model/note-records'
import { findStudy } from '../../records/studies/list-studies'
import { listSessions, readSession } from '../../sessions/list-sessions'
import { codesFor, readDimensions } from '../codebook/codebook-file'
import { byTime } from './anchors'
import { placeNotes } from './document-notes'
import { citedNotes } from './note-lookup'
import { notesFileOf, notesInFile } from './notes-file'

export const readNotes = (workspace: Workspace, ref: string): Promise<SessionNotes> =>
  readPass(workspace, async () => {
    // Nothing is caught here: whoever asks for one Session learns that its notes file can't be
    // read, instead of seeing an empty list.
    const { folder, study } = await readSession(workspace, ref)
    const file = notesFileOf(folder)
    return {
      file,
      notes: byTime(await notesInFile(workspace, file)),
      codes: await codesFor(workspace, study.path),
      dimensions: await readDimensions(workspace, 'notes'),
    }
  })

/** Every Note of a Study by what it was taken on. A broken notes file hides only its own. */
export const readStudyNotes = (workspace: Workspace, ref: string): Promise<NotesOfStudy> =>
  readPass(workspace, async () => {
    const { id, name, path } = await findStudy(workspace, ref)
    // Serves Sessions and datasets. Documents go through `placeNotes` below, with a catch of their
    // own.
    const notesOf = (folder: string) => notesInFile(workspace, notesFileOf(folder)).catch(() => [])
    const sessions = (await listSessions(workspace, path)).map(async (session) => {
      // `id` and `name` hide the Study's own within this callback; the `study` of the result still
      // needs the outer ones.
      const { id, duplicateOf, name, folder, attributes, timed, stakeholder, recording } = session
      const media = recording !== null
      return {
        session: { id, duplicateOf, name, folder, attributes, timed, stakeholder, media },
        file: notesFileOf(folder),
        notes: byTime(await notesOf(folder)),
      }
    })
    // If placing fails, `notes` and `unplaced` are both empty, and the Document itself stays in
    // the list.
    const sources = (await listSources(workspace, path)).map(async (source) => {
      const { id, title, folder, kind, date, stakeholder } = source
      const placed = await placeNotes(workspace, folder).catch(() => null)
      return {
        source: { id, title, folder, kind, date, stakeholder },
        file: notesFileOf(folder),
        notes: placed?.notes ?? [],
        unplaced: placed?.unplaced ?? [],
      }
    })
    // Labels each variable by its name, else its question, else its id: one with the id q1, no
    // name and the question "Why?" becomes `q1: 'Why?'`. `variablesOf` has no catch, so its
    // failure fails the whole reading.
    const datasets = (await datasetNames(workspace, path)).map(async (dataset) => ({
      dataset,
      variables: Object.fromEntries(
        (await variablesOf(workspace, dataset.folder)).map(({ id, name, question }) => [
          id,
          name ?? question ?? id,
        ]),
      ),
      file: notesFileOf(dataset.folder),
      notes: [...(await notesOf(dataset.folder))],
    }))
    return {
      study: { id, name, path },
      sessions: await Promise.all(sessions),
      sources: await Promise.all(sources),
      datasets: await Promise.all(datasets),
      cited: await citedNotes(workspace, path),
      codes: await codesFor(workspace, path),
      dimensions: await readDimensions(workspace, 'notes'),
    }
  })
