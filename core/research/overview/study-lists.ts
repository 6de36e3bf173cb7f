/*
 * Makes the lists of a Study's Sessions, Documents and reports, each within one `readPass`. The
 * three go the same way: find the Study, call `tellOfLinksOut` for the folder in question, read
 * the records and shape them for display. Sessions and Documents also get the number of their
 * Notes through `countNotes`, which counts entries of the file without placing or sorting them.
 */
import { comparePlain, compareTitles } from '../../base/text'
import { SOURCE_AREA } from '../../documents/model/source'
import { listSources } from '../../documents/sources/list-sources'
import type { ReadOnlyWorkspace, Workspace } from '../../kernel/model/workspace'
import { readPass } from '../../kernel/parsed-files'
import { tellOfLinksOut } from '../../records/files/links-out'
import { listReports, REPORTS_AREA } from '../../records/files/list-reports'
import { readMappingFile } from '../../records/files/parsed-text'
import type {
  ReportList,
  SessionList,
  SessionRow,
  SourceList,
} from '../../records/model/overview-records'
import { SUMMARY_FILE } from '../../records/model/paths'
import type { Study, StudyName } from '../../records/model/records'
import { findStudy } from '../../records/studies/list-studies'
import { looseFiles } from '../../sessions/import/loose-files'
import { listSessions } from '../../sessions/list-sessions'
import { SESSIONS, type SessionRecord } from '../../sessions/model/session'
import { tallyRecordings } from '../../sessions/recording/recording-place'
import { notesFileOf } from '../notes/notes-file'

/** Entries of a folder's notes file, whether or not each reads as a Note. */
export async function countNotes(workspace: ReadOnlyWorkspace, folder: string): Promise<number> {
  // A file without `notes`, or with something there that isn't a list, counts as 0.
  const { notes } = await readMappingFile(workspace, notesFileOf(folder))
  return Array.isArray(notes) ? notes.length : 0
}

/**
 * Cuts a Study down to what a list needs to name it; fields such as `archived` stay behind.
 */
const nameOf = ({ id, name, path }: Study): StudyName => ({ id, name, path })

export const sessionList = (workspace: Workspace, ref: string): Promise<SessionList> =>
  readPass(workspace, async () => {
    const study = await findStudy(workspace, ref)
    await tellOfLinksOut(workspace, `${study.path}/${SESSIONS}`)
    const sessions = await listSessions(workspace, study.path)
    // The tally works on the full records, because the rows no longer carry the recording.
    return {
      study: nameOf(study),
      sessions: await Promise.all(sessions.map((session) => sessionRow(workspace, session))),
      loose: await looseFiles(workspace, study.path),
      recordings: tallyRecordings(workspace, sessions),
    }
  })

async function sessionRow(workspace: Workspace, session: SessionRecord): Promise<SessionRow> {
  const { id, duplicateOf, name, folder, attributes, stakeholder, date, recording } = session
  // `textOnly` needs a transcript's origin as well as no recording, so a Session that is still
  // empty isn't text only. `summary` tells that the file exists, not whether it is up to date as
  // `summaryState` would. `place` stays null unless the recording has a `drive` and isn't missing.
  return {
    id,
    duplicateOf,
    name,
    folder,
    attributes,
    stakeholder,
    date,
    textOnly: !recording && session.transcriptOrigin !== null,
    notes: await countNotes(workspace, folder),
    summary: await workspace.exists(`${folder}/${SUMMARY_FILE}`),
    place: recording?.drive && !recording.missing ? recording.place : null,
  }
}

export const sourceList = (workspace: Workspace, ref: string): Promise<SourceList> =>
  readPass(workspace, async () => {
    const study = await findStudy(workspace, ref)
    await tellOfLinksOut(workspace, `${study.path}/${SOURCE_AREA}`)
    // The callback is async, so this is a list of promises; they are awaited together below, in
    // the order of `listSources`.
    const sources = (await listSources(workspace, study.path)).map(
      async ({ id, title, kind, stakeholder, folder, format, date }) => ({
        id,
        title,
        kind,
        stakeholder,
        folder,
        format,
        date,
        notes: await countNotes(workspace, folder),
      }),
    )
    return { study: nameOf(study), sources: await Promise.all(sources) }
  })

/** The newest report first, undated ones last. */
export const reportList = (workspace: Workspace, ref: string): Promise<ReportList> =>
  readPass(workspace, async () => {
    const study = await findStudy(workspace, ref)
    await tellOfLinksOut(workspace, `${study.path}/${REPORTS_AREA}`)
    // Comparing b with a turns the order round, newest first. An undated report compares as '',
    // which is below a date and so ends up last. Equal dates, or two undated reports, go by title
    // from the front.
    const reports = (await listReports(workspace, study.path)).sort(
      (a, b) => comparePlain(b.date ?? '', a.date ?? '') || compareTitles(a.title, b.title),
    )
    return { study: nameOf(study), reports }
  })
