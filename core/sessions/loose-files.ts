/*
 * Lists the files dropped straight into a Study's `sessions` folder and turns one of them into a
 * Session. The listing leaves out names that look temporary or unfinished and proposes a title for
 * each file, the same one `makeSession` falls back on. `makeSession` takes the path of such a
 * file, fetches and probes it, and only then changes the Workspace in one serial step. Files still
 * in the cloud are listed too, and are downloaded only when a Session is made of them.
 */
import { readdir, stat } from 'node:fs/promises'
import { messageOf } from '../base/errors'
import { basename, compareTitles, extensionOf } from '../base/text'
import { now } from '../base/time'
import { download, placeOf } from '../kernel/cloud-files'
import type { Workspace } from '../kernel/model/workspace'
import { serially } from '../kernel/serially'
import { SessionError } from '../research/model/errors'
import { pathForm, studyOfPath } from '../research/model/paths'
import { findStudy, readStudy } from '../research/studies/study-file'
import { abandonImport, newImportFolder } from './import-folder'
import { recordingMeta } from './import-recording'
import { withoutExtension } from './import-transcript'
import { extensionFor, type MediaInfo, probeMedia } from './media/probe'
import { MediaError } from './model/errors'
import type { LooseFile } from './model/import'
import { MEDIA_EXTENSIONS, SESSION_FILE, SESSIONS, type SessionRecord } from './model/session'
import { newSessionFile } from './session-file'
import { nextSessionId, readSession } from './session-records'

const LOOSE_PATH = pathForm(`studies/*/${SESSIONS}/*`)

/**
 * Looks at the end of the name only: `talk.mp4.part` is still on its way, while `part.mp4` is a
 * file like others.
 */
const PARTIAL = /\.(tmp|part|partial|download|crdownload|icloud)$/i
/**
 * Outside the phrase "conflicted copy", the word must stand in brackets: `ana (conflict 2).m4a` is
 * left out, `conflict.m4a` is not.
 */
const CONFLICT = /conflicted copy|[[(][^\])]*conflict[^\])]*[\])]/i

/** Whether a name is a file somebody put there, and not a program's own or one on its way. */
export const isLooseName = (name: string): boolean =>
  !/^(\.|~\$)/.test(name) && name !== 'Icon\r' && !PARTIAL.test(name) && !CONFLICT.test(name)

/** "Copy of" as file managers and drives put it before a name, in ten languages. */
export const COPY_PREFIX =
  /^(copy of|kopie von|copie de|copia de|copia di|cópia de|kopie van|kopia av|kopi af|kopi av) +/i

export function looseSessionName(file: string): string {
  // Only a known media extension is cut off. In "Call v1.2" the end isn't one, so the name stays
  // whole.
  const isMedia = MEDIA_EXTENSIONS.includes(extensionOf(file).slice(1))
  // Some disks give an accented letter as two characters; composing them lets "cópia de" match the
  // prefix.
  const name = (isMedia ? withoutExtension(file) : file).normalize('NFC').trim()
  // Takes one prefix away: "Copy of Ana" gives "Ana", and "Copy of Copy of Ana" gives "Copy of
  // Ana".
  return name.replace(COPY_PREFIX, '').trim() || name
}

/** Files dropped straight into a Study's `sessions` folder. */
export async function looseFiles(workspace: Workspace, ref: string): Promise<LooseFile[]> {
  const study = await findStudy(workspace, ref)
  const sessions = `${study.path}/${SESSIONS}`
  // A Study without a `sessions` folder has no loose files, which is no error.
  const names = await readdir(workspace.absolutePath(sessions)).catch(() => [])
  const files = await Promise.all(
    names.filter(isLooseName).map(async (name) => {
      const path = `${sessions}/${name}`
      const absolute = workspace.absolutePath(path)
      // A file may vanish between the listing and this look at it; it is then skipped, as Session
      // folders are, through the empty list that `flat` removes.
      const file = await stat(absolute).catch(() => null)
      if (!file?.isFile()) return []
      const downloading = placeOf(absolute, file) !== 'here'
      return [{ name, path, size: file.size, downloading, sessionName: looseSessionName(name) }]
    }),
  )
  return files.flat().sort((a, b) => compareTitles(a.name, b.name))
}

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
  // Only the verdict that the format is unsupported means "not a recording". Other problems keep
  // their own message, so a failed probe isn't blamed on the file.
  const probe = await probeMedia(absolute).catch((problem: unknown) => {
    const isOther = problem instanceof MediaError && problem.code === 'unsupported-format'
    throw isOther ? notRecording() : problem
  })
  // Null when neither the name nor the content gives an extension, which ends in the same refusal
  // as an unsupported format.
  const extension = recordingExtension(original, probe)
  if (!extension) throw notRecording()

  const title = name?.trim() || looseSessionName(original)
  const study = await readStudy(workspace, studyOfPath(loose))
  const folder = await serially(workspace, async () => {
    // Looked for again because the download and the probe took their time outside the serial step.
    if (!(await workspace.exists(loose)))
      throw new SessionError(`${original} was moved meanwhile. Try again.`)
    const made = await newImportFolder(workspace, study, SESSIONS, title)
    const file = `recording.${extension}`
    // Named before the `try`, so that the clean-up knows both ends of the move even when it never
    // took place.
    const move = { from: loose, to: `${made}/${file}` }
    try {
      const kind = probe.video ? ('video' as const) : ('audio' as const)
      const meta = newSessionFile({
        id: await nextSessionId(workspace),
        name: title,
        recording: recordingMeta({ file }, { name: original, kind, duration: probe.duration }),
        imported: now(),
      })
      await workspace.writeFile(`${made}/${SESSION_FILE}`, meta)
      // The move comes last, so a failure in choosing the id or writing the Session file finds the
      // recording still in its old place.
      await workspace.rename(move.from, move.to)
    } catch (problem) {
      await abandonImport(workspace, made, move)
      // Thrown again after the clean-up, so the caller learns the cause and no Session is read.
      throw problem
    }
    return made
  })
  // Read by folder and not by id, so it is the new Session even where ids are shared.
  return readSession(workspace, folder)
}

const recordingExtension = (file: string, probe: MediaInfo): string | null => {
  const own = extensionOf(file).slice(1)
  return MEDIA_EXTENSIONS.includes(own) ? own : extensionFor(probe)
}

/** The absolute path of a loose file, once its content is on this machine. */
async function localFile(workspace: Workspace, loose: string): Promise<string> {
  // The form is checked before the disk is touched, so a path outside a `sessions` folder is never
  // looked up.
  const absolute = LOOSE_PATH.test(loose) ? workspace.absolutePath(loose) : null
  const file = absolute === null ? null : await stat(absolute).catch(() => null)
  if (absolute === null || !file?.isFile())
    throw new SessionError(`No file in a Study's sessions folder: ${loose}`)
  // Probing needs the content, so a file that is only a placeholder is fetched first. If that
  // fails, nothing has been changed yet and trying again is enough.
  if (placeOf(absolute, file) !== 'here')
    await download(absolute).catch((problem: unknown) => {
      throw new SessionError(
        `${basename(loose)} couldn't be downloaded from the drive (${messageOf(problem)}). Check the connection and try again.`,
      )
    })
  return absolute
}
