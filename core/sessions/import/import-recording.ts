/*
 * Turns a recording into a session folder within a study, by copying it, moving it in or referring
 * to it where it lies. `importSession` settles all choices first, then starts a job whose result
 * is the new folder, and transcribes it afterwards if wanted. `importInJob` claims the folder,
 * brings in the recording and writes the session file last. When a step after the folder is
 * claimed fails or is cancelled, it undoes its own part through `abandonImport`.
 */
import { extensionOf, formatBytes, withoutExtension } from '../../base/text'
import { now } from '../../base/time'
import { insideWorkspace } from '../../kernel/import-source'
import type { JobContext } from '../../kernel/model/jobs'
import type { Workspace } from '../../kernel/model/workspace'
import { serially } from '../../kernel/serially'
import { SessionError } from '../../records/model/errors'
import type { Study } from '../../records/model/records'
import { abandonImport, type Move, newImportFolder } from '../../records/studies/import-folder'
import { findStudy } from '../../records/studies/list-studies'
import { sharedWhere } from '../../sharing/model/sharing'
import { sharingOf } from '../../sharing/sharing'
import { signalOf } from '../job-tools'
import { nextSessionId, readSession } from '../list-sessions'
import { COPY_MARGIN, ensureSpace } from '../media/disk-space'
import { jobFailure } from '../model/disk-full'
import type { ImportInput, RecordingProbe } from '../model/import'
import {
  isSpeakerCount,
  MAX_SPEAKERS,
  SESSION_FILE,
  SESSIONS,
  type SessionRecord,
} from '../model/session'
import { transcriptFormatOf } from '../model/transcript'
import { bytesDone, copyWithProgress } from '../recording/copy-progress'
import { completeMeta, newSessionFile, recordingMeta } from '../session-file'
import { transcribeSession } from '../transcription/transcription-jobs'
import { importTranscript } from './import-transcript'
import { checkRecordingPath, probeFile } from './probe-recording'

/** Makes a Session of a recording or a transcript file. */
export async function importSession(
  workspace: Workspace,
  input: ImportInput,
): Promise<SessionRecord> {
  // Refuses an unknown study before the source is examined. Only the transcript branch uses this
  // result.
  const found = await findStudy(workspace, input.study)
  const source = checkRecordingPath(input.source)
  // Transcripts leave here, before mode and speaker count are checked and without a job.
  if (transcriptFormatOf(source)) return importTranscript(workspace, found, { ...input, source })

  const probe = await probeFile(source)
  const move = await checkChoices(workspace, input, source)
  const name = input.name?.trim() || withoutExtension(probe.name)
  const study = await findStudy(workspace, input.study) // which may have been renamed meanwhile
  // Moving and referencing write no second copy, so neither needs the disk space check below.
  const copies = input.mode === 'copy' && !move
  if (copies) {
    const task = `Copying ${probe.name} (${formatBytes(probe.size)})`
    await ensureSpace(workspace.root, probe.size + COPY_MARGIN, task)
  }
  const job = workspace.jobs.start(
    {
      kind: 'research.import',
      title: `Importing ${name}`,
      subject: copies ? probe.path : undefined,
    },
    (context) => importInJob(workspace, context, { study, name, probe, input, move }),
  )
  const folder = await job.result
  // Leaving `transcribe` out means yes; only an explicit `false` turns it off. A recording without
  // audio is skipped.
  if (input.transcribe !== false && probe.audio && (await readSession(workspace, folder)).recording)
    await transcribeSession(workspace, folder)
  return readSession(workspace, folder)
}

/** Gives the Workspace path of a file to move in, or null. */
async function checkChoices(
  workspace: Workspace,
  { mode, speakers, move }: ImportInput,
  source: string,
): Promise<string | null> {
  if (mode !== 'copy' && mode !== 'reference')
    throw new SessionError('Choose whether to copy the recording or reference it in place.')
  // Sharing matters only for a reference, so it isn't looked up for copies.
  const sharing = mode === 'reference' ? await sharingOf(workspace.root) : null
  if (sharing)
    throw new SessionError(
      `This Workspace is shared ${sharedWhere(sharing)}, so recordings are copied into it for your teammates to play. Copy it in instead.`,
    )
  // Both `undefined` and `null` leave the number of speakers open.
  if (speakers !== undefined && speakers !== null && !isSpeakerCount(speakers))
    throw new SessionError(
      `Say how many people speak as a whole number from 1 to ${MAX_SPEAKERS}, or leave it open.`,
    )
  if (!move) return null
  if (mode !== 'copy')
    throw new SessionError('A recording moved into a Study is kept in it: import it as a copy.')
  // Throws when the source lies outside the Workspace, before a job or folder exists.
  return insideWorkspace(workspace, source)
}

interface RecordingImport {
  study: Study
  name: string
  probe: RecordingProbe
  input: ImportInput
  /** Workspace path of the recording when it moves in. */
  move: string | null
}

async function importInJob(
  workspace: Workspace,
  context: JobContext,
  { study, name, probe, input, move }: RecordingImport,
): Promise<string> {
  // Choosing a free name and making the folder happen in one turn, so two imports named `Bo` at
  // once get `bo` and `bo-2`.
  const folder = await serially(workspace, () => newImportFolder(workspace, study, SESSIONS, name))
  // Only the extension of the source name survives: `Ana.M4A` is stored as `recording.m4a`.
  const file = `recording${extensionOf(probe.name)}`
  const moving: Move | undefined =
    move === null ? undefined : { from: move, to: `${folder}/${file}` }
  // Names of the files this import has finished writing. The cleanup gets this list, so a file
  // that somebody else put into the folder must never be added to it.
  const written: string[] = []
  try {
    // A moved recording isn't listed in `written`: deleting it could destroy the only copy. The
    // cleanup gets `moving` instead, to bring it back.
    if (moving) await workspace.rename(moving.from, moving.to)
    else if (input.mode === 'copy') {
      await copyIn(workspace, context, probe, `${folder}/${file}`)
      written.push(file)
    }
    context.checkCancelled()
    // The next id is worked out and stored in the same turn; otherwise two imports could take the
    // same one.
    await serially(workspace, async () => {
      const id = await nextSessionId(workspace)
      const meta = {
        id,
        name,
        kind: input.stakeholder ? 'stakeholder' : undefined,
        recording: recordingMeta(
          input.mode === 'copy' ? { file } : { path: probe.path },
          probe,
          input.speakers,
        ),
        imported: now(),
      }
      const path = `${folder}/${SESSION_FILE}`
      // The folder shows as a Session while it is copied into: somebody may have set its date.
      if (await workspace.exists(path)) await completeMeta(workspace, folder, meta)
      else {
        await workspace.writeFile(path, newSessionFile(meta), { over: '' })
        // Listed only if this import created the file, not if it completed one that was there.
        written.push(SESSION_FILE)
      }
      context.log(`${name} imported as ${id} into ${folder}`)
    })
    // Catches a cancel that came while the session file was being written, so that it still undoes
    // the import.
    context.checkCancelled()
    return folder
  } catch (problem) {
    await abandonImport(workspace, folder, written, moving)
    throw jobFailure(context, problem)
  }
}

async function copyIn(
  workspace: Workspace,
  context: JobContext,
  { path, size }: RecordingProbe,
  to: string,
): Promise<void> {
  // Left behind by an undo, a wrong recording would go to the whole team.
  const copying = workspace.history.copying(to, path, async (last) =>
    copyWithProgress(path, await workspace.absolutePath(to), {
      size,
      signal: signalOf(context),
      exclusive: true,
      last,
      // `share` is a fraction of the whole: at 0.25 of 200 bytes, the text is made from 50 of 200.
      onProgress: (share) => context.progress(share, bytesDone(share * size, size)),
    }),
  )
  // The exclusive copy fails with `EEXIST` if the target exists. As this throws before the caller
  // adds the name to `written`, the other file is left out of the cleanup.
  await copying.catch((problem: NodeJS.ErrnoException) => {
    if (problem.code !== 'EEXIST') throw problem
    throw new SessionError(`${to} was put there meanwhile, and stays. Import the recording again.`)
  })
}
