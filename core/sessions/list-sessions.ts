import { inGroups } from '../base/in-groups'
import { basename, compareTitles, sameText } from '../base/text'
import type { ReadOnlyWorkspace, Workspace } from '../kernel/model/workspace'
import { type Parser, parsedFile, readPass, sharedInPass } from '../kernel/parsed-files'
import { copiedFolders } from '../records/files/copied-folders'
import { frontFile } from '../records/files/parsed-text'
import { findingFiles, insightFiles } from '../records/files/record-files'
import { subfolders } from '../records/files/subfolders'
import { SessionError } from '../records/model/errors'
import type { StudyName } from '../records/model/records'
import { findStudy, readStudy, studyCopies, studyFolders } from '../records/studies/list-studies'
import { leftIn } from '../sharing/left-recordings'
import {
  SESSION_FILE,
  SESSION_ID,
  SESSIONS,
  type SessionRecord,
  sessionRef,
  splitLastingRef,
} from './model/session'
import { TRANSCRIPT_FILE } from './model/transcript'
import { recordingOf } from './recording/recording-state'
import { idParser, NO_META, type SessionMeta, sessionParser } from './session-file'
import { speakersStatus, transcriptionStatus } from './transcription/transcription-status'

/** Only this much is kept: a transcript is long, and most lists don't show it. */
export const transcriptFacts: Parser<{ timed: boolean; language: string | null }> = {
  name: 'transcript-facts',
  parse: (text) => ({
    timed: !/^timing:\s*order\s*$/m.test(text),
    language: /^language:[ \t]*["']?([a-z-]+)/im.exec(text)?.[1]?.toLowerCase() ?? null,
  }),
}

interface SessionFolder {
  folder: string
  study: string
  /** As it stands in the file; empty when there is none. */
  id: string
}

/** Every folder among a Study's Sessions is one, but for what is left of one that a teammate deleted. */
export const sessionFolders = (workspace: ReadOnlyWorkspace, study: string): Promise<string[]> =>
  sharedInPass(workspace, `session-folders\0${study}`, async () => {
    const folders = await subfolders(workspace, `${study}/${SESSIONS}`)
    const found = await Promise.all(
      folders.map((folder) => parsedFile(workspace, `${folder}/${SESSION_FILE}`, idParser)),
    )
    const nameless = folders.filter((_, place) => found[place] === null)
    if (nameless.length === 0) return folders
    const left = (await leftIn(workspace, nameless)).filter(({ isUsed }) => !isUsed)
    return folders.filter((folder) => !left.some((each) => each.folder === folder))
  })

/** What a Session's own file says, without a look at its recording. */
export const sessionMeta = async (
  workspace: ReadOnlyWorkspace,
  folder: string,
): Promise<SessionMeta> =>
  (await parsedFile(workspace, `${folder}/${SESSION_FILE}`, sessionParser)) ?? NO_META

/** What was spoken, by the Session as views name it; a language code in lower case. */
export async function sessionLanguages(
  workspace: ReadOnlyWorkspace,
  study: string,
): Promise<Map<string, string>> {
  const [folders, duplicates] = await Promise.all([
    sessionFolders(workspace, study),
    duplicateSessions(workspace),
  ])
  const spoken = await Promise.all(
    folders.map(async (folder): Promise<[string, string][]> => {
      const [{ id }, transcript] = await Promise.all([
        sessionMeta(workspace, folder),
        parsedFile(workspace, `${folder}/${TRANSCRIPT_FILE}`, transcriptFacts),
      ])
      const session = { id, folder, duplicateOf: duplicates.get(folder) ?? null }
      return transcript?.language ? [[sessionRef(session), transcript.language]] : []
    }),
  )
  return new Map(spoken.flat())
}

const allSessions = (workspace: ReadOnlyWorkspace): Promise<SessionFolder[]> =>
  sharedInPass(workspace, 'session-folders', async () => {
    const studies = await studyFolders(workspace)
    const inStudies = await Promise.all(
      studies.map(async (study) => {
        const folders = await sessionFolders(workspace, study)
        return Promise.all(
          folders.map(async (folder) => ({
            folder,
            study,
            id: (await parsedFile(workspace, `${folder}/${SESSION_FILE}`, idParser)) ?? '',
          })),
        )
      }),
    )
    return inStudies.flat()
  })

/**
 * Copied Session folders carry an id twice. Each folder but the one that was
 * imported first, with the id it carries.
 */
export const duplicateSessions = (workspace: ReadOnlyWorkspace): Promise<Map<string, string>> =>
  sharedInPass(workspace, 'duplicate-sessions', async () => {
    const copiedStudies = await studyCopies(workspace)
    const sessions = await allSessions(workspace)
    const copies = await copiedFolders(
      workspace,
      sessions.map((each) => ({ ...each, rank: Number(copiedStudies.has(each.study)) })),
      async ({ folder, id }) => {
        const meta = await sessionMeta(workspace, folder)
        return meta.id === id ? (meta.imported ?? '') : null
      },
    )
    return new Map(copies.map(({ folder, id }) => [folder, id]))
  })

/** One Session folder as everybody sees it. */
async function sessionAt(
  workspace: Workspace,
  study: StudyName,
  folder: string,
  duplicates: ReadonlyMap<string, string>,
): Promise<SessionRecord> {
  const meta = await sessionMeta(workspace, folder)
  const transcript = `${folder}/${TRANSCRIPT_FILE}`
  const facts = await parsedFile(workspace, transcript, transcriptFacts)
  const hasTranscript = facts !== null || (await workspace.exists(transcript))
  const identity = { id: meta.id, folder, duplicateOf: duplicates.get(folder) ?? null }
  const heard = { ref: sessionRef(identity), imported: meta.imported }
  return {
    ...identity,
    name: meta.name ?? basename(folder),
    study: { id: study.id, name: study.name, path: study.path },
    attributes: { ...meta.attributes },
    stakeholder: meta.stakeholder,
    recording: await recordingOf(workspace, folder, meta.recording),
    transcriptOrigin: meta.transcript && {
      path: `${folder}/${meta.transcript.file}`,
      original: meta.transcript.original,
      format: meta.transcript.format,
      link: meta.transcript.link,
    },
    timed: facts?.timed ?? true,
    ...(meta.imported === undefined ? {} : { imported: meta.imported }),
    date: meta.date,
    hasTranscript,
    transcription: transcriptionStatus(workspace, heard, hasTranscript),
    speakers: speakersStatus(workspace, heard),
  }
}

/** A Study's Sessions by name. */
export const listSessions = (workspace: Workspace, ref: string): Promise<SessionRecord[]> =>
  readPass(workspace, async () => {
    const study = await findStudy(workspace, ref)
    const duplicates = await duplicateSessions(workspace)
    const folders = await sessionFolders(workspace, study.path)
    const sessions = await Promise.all(
      folders.map((folder) => sessionAt(workspace, study, folder, duplicates)),
    )
    return sessions.sort((a, b) => compareTitles(a.name, b.name))
  })

/** By folder, by an id that is the Session's own, or by what its page calls it. */
export const readSession = (workspace: Workspace, ref: string): Promise<SessionRecord> =>
  readPass(workspace, async () => {
    const { ref: name, imported } = splitLastingRef(ref)
    if (imported === undefined) return sessionNamed(workspace, ref)
    const named = await sessionNamed(workspace, name).catch(() => null)
    // Somebody may be writing in its file just now.
    if (named && (named.imported ?? imported) === imported) return named
    const all = await allSessions(workspace)
    const metas = await inGroups(all, ({ folder }) => sessionMeta(workspace, folder))
    const same = all.filter((_, place) => metas[place]!.imported === imported)
    if (same.length !== 1) throw new SessionError(`No such Session: ${name}`)
    return readFolder(workspace, same[0]!, await duplicateSessions(workspace))
  })

const sessionNamed = (workspace: Workspace, ref: string): Promise<SessionRecord> =>
  readPass(workspace, async () => {
    const duplicates = await duplicateSessions(workspace)
    for (const found of await allSessions(workspace)) {
      const { folder, id } = found
      if (!sameText(folder, ref) && (id === '' || id !== ref || duplicates.has(folder))) continue
      const session = await readFolder(workspace, found, duplicates)
      // A broken file may carry the id of another Session.
      if (sameText(folder, ref) || session.id === ref) return session
    }
    throw new SessionError(`No such Session: ${ref}`)
  })

const readFolder = async (
  workspace: Workspace,
  { study, folder }: SessionFolder,
  duplicates: ReadonlyMap<string, string>,
): Promise<SessionRecord> =>
  sessionAt(workspace, await readStudy(workspace, study), folder, duplicates)

/** Every Session's id in a value, however deep. */
const idsNamedIn = (value: unknown): string[] => {
  if (typeof value === 'string') return SESSION_ID.test(value) ? [value] : []
  return typeof value === 'object' && value ? Object.values(value).flatMap(idsNamedIn) : []
}

/**
 * What Findings and Insights say of Sessions, which may be deleted by now: another that got the number
 * would be marked "Not applicable" for them.
 */
async function idsCited(workspace: ReadOnlyWorkspace): Promise<string[]> {
  const files = [...(await findingFiles(workspace)), ...(await insightFiles(workspace))]
  const records = await Promise.all(files.map((file) => parsedFile(workspace, file, frontFile)))
  return records.flatMap((record) => idsNamedIn([record?.map.evidence, record?.map.notApplicable]))
}

/** One above the highest number in use; call it in the write that stores the id. */
export async function nextSessionId(workspace: ReadOnlyWorkspace): Promise<string> {
  let highest = 0
  const own = (await allSessions(workspace)).map(({ id }) => id)
  for (const id of [...own, ...(await idsCited(workspace))])
    highest = Math.max(highest, Number(SESSION_ID.exec(id)?.[1] ?? 0))
  return `S${String(highest + 1).padStart(2, '0')}`
}
