/*
 * Turns a recording lying loose in a Study's `sessions` folder into a Session folder with its own
 * file. The recording is made local and probed first, which can take long and changes nothing in
 * the Workspace; then one serial step creates the folder, writes the Session file and moves the
 * recording in. A failure in that step goes through `abandonImport` before it reaches the caller.
 * The result is read back from disk, not put together here.
 */
import { stat } from 'node:fs/promises'
import { messageOf } from '../../base/errors'
import { basename, extensionOf } from '../../base/text'
import { now } from '../../base/time'
import { download, whereaboutsOf } from '../../kernel/cloud-files'
import type { Workspace } from '../../kernel/model/workspace'
import { serially } from '../../kernel/serially'
import { SessionError } from '../../records/model/errors'
import { pathForm, studyOfPath } from '../../records/model/paths'
import { abandonImport, newImportFolder } from '../../records/studies/import-folder'
import { readStudy } from '../../records/studies/list-studies'
import { nextSessionId, readSession } from '../list-sessions'
import { extensionFor, type MediaInfo, probeMedia } from '../media/probe'
import { MediaError } from '../model/errors'
import { MEDIA_EXTENSIONS } from '../model/recording-formats'
import { SESSION_FILE, SESSIONS, type SessionRecord } from '../model/session'
import { newSessionFile, recordingMeta } from '../session-file'
import { looseSessionName } from './loose-files'

const LOOSE_PATH = pathForm(`studies/*/${SESSIONS}/*`)

/** Makes a Session of a recording where it was dropped. */
export async function makeSession(
  workspace: Workspace,
  loose: string,
  name?: string,
): Promise<SessionRecord> {
  const absolute = await localFile(workspace, loose)
  const original = basename(loose)
  const notRecording = () =>
    new SessionError(
      `This isn't a recording, so ${original} stays where it is. Make a Session of a video or audio file.`,
    )
  // Only an unsupported format is reworded; other failures, such as one of the probing itself,
  // reach the caller as they are.
  const probe = await probeMedia(absolute).catch((problem: unknown) => {
    const isOther = problem instanceof MediaError && problem.code === 'unsupported-format'
    throw isOther ? notRecording() : problem
  })
  const extension = recordingExtension(original, probe)
  if (!extension) throw notRecording()

  // A name of blanks counts as none: "  " trims to an empty string, so the file's own name is
  // used.
  const title = name?.trim() || looseSessionName(original)
  const study = await readStudy(workspace, studyOfPath(loose))
  // `nextSessionId` counts the ids it finds in files, so choosing one and storing it belong in the
  // same serial step; otherwise two imports at once could both get S04.
  const folder = await serially(workspace, async () => {
    // Downloading and probing ran outside the serial step, so the file may be gone by now.
    if (!(await workspace.exists(loose)))
      throw new SessionError(`${original} was moved meanwhile. Try again.`)
    const made = await newImportFolder(workspace, study, SESSIONS, title)
    const file = `recording.${extension}`
    const move = { from: loose, to: `${made}/${file}` }
    try {
      const kind = probe.video ? ('video' as const) : ('audio' as const)
      const meta = newSessionFile({
        id: await nextSessionId(workspace),
        name: title,
        recording: recordingMeta({ file }, { name: original, kind, duration: probe.duration }),
        imported: now(),
      })
      // Written before the move: if this fails, the recording still lies where it was dropped.
      await workspace.writeFile(`${made}/${SESSION_FILE}`, meta)
      await workspace.rename(move.from, move.to)
    } catch (problem) {
      await abandonImport(workspace, made, [SESSION_FILE], move)
      throw problem
    }
    return made
  })
  return readSession(workspace, folder)
}

const recordingExtension = (file: string, probe: MediaInfo): string | null => {
  // For `ana.m4a` this is `m4a`, without the dot. An extension that isn't listed gives way to one
  // derived from the content.
  const own = extensionOf(file).slice(1)
  return MEDIA_EXTENSIONS.includes(own) ? own : extensionFor(probe)
}

/** The absolute path of a loose file, once its content is on this machine. */
async function localFile(workspace: Workspace, loose: string): Promise<string> {
  const absolute = LOOSE_PATH.test(loose) ? await workspace.absolutePath(loose) : null
  // A failed `stat` becomes null, so a missing file and a folder end in the same error as a path
  // of another form.
  const file = absolute === null ? null : await stat(absolute).catch(() => null)
  if (absolute === null || !file?.isFile())
    throw new SessionError(`No file in a Study's sessions folder: ${loose}`)
  if (whereaboutsOf(absolute, file) !== 'here')
    await download(absolute).catch((problem: unknown) => {
      throw new SessionError(
        `${basename(loose)} couldn't be downloaded from the drive (${messageOf(problem)}). Check the connection and try again.`,
      )
    })
  return absolute
}
