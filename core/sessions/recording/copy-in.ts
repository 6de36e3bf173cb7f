/*
 * Lists the recordings that Sessions only point to and copies them into the Workspace, either one
 * Session's or all that are on this machine. Both ways check the free space, then start a job that
 * ends in `copyRecordingFile`: it checks the source, holds a free name, copies, and only then
 * rewrites `session.yaml`. Until that rewrite the Session still points to the old place, so a copy
 * that fails or is cancelled can be removed without touching the reference.
 */
import { open } from 'node:fs/promises'
import { isMap, isScalar } from 'yaml'
import { extensionOf, formatBytes, plural } from '../../base/text'
import { setKey } from '../../base/yaml'
import type { JobContext } from '../../kernel/model/jobs'
import type { Workspace } from '../../kernel/model/workspace'
import { SessionError } from '../../records/model/errors'
import { listStudies } from '../../records/studies/list-studies'
import { signalOf } from '../job-tools'
import { listSessions, readSession } from '../list-sessions'
import { COPY_MARGIN, ensureSpace } from '../media/disk-space'
import { probeMedia } from '../media/probe'
import { jobFailure } from '../model/disk-full'
import type { CopiedIn, LinkedRecording, LinkedRecordings } from '../model/linked-recordings'
import { MEDIA_EXTENSIONS } from '../model/recording-formats'
import { type RecordingState, type SessionRecord, sessionRef } from '../model/session'
import { editMeta } from '../session-file'
import { bytesDone, copyWithProgress } from './copy-progress'
import { missingText } from './recording-state'

/** Recordings that Sessions reference where they lie, over the whole Workspace. */
export async function linkedRecordings(workspace: Workspace): Promise<LinkedRecordings> {
  const linked: LinkedRecordings = { here: [], elsewhere: [], missing: [] }
  for (const study of await listStudies(workspace)) {
    for (const session of await listSessions(workspace, study.path)) {
      const { recording } = session
      if (recording?.mode !== 'reference') continue
      const entry: LinkedRecording = {
        session: sessionRef(session),
        name: session.name,
        path: recording.path,
        size: recording.size,
      }
      // `elsewhere` is asked first, so a recording flagged both ways is listed as on another
      // machine, not as missing.
      const list = recording.elsewhere ? 'elsewhere' : recording.missing ? 'missing' : 'here'
      linked[list].push(entry)
    }
  }
  return linked
}

/** Copies one Session's referenced recording into its folder. */
export async function copyRecordingIn(workspace: Workspace, ref: string): Promise<SessionRecord> {
  const session = await readSession(workspace, ref)
  const { name, folder, recording } = session
  // Also true for a Session without a recording, hence the two wordings.
  if (recording?.mode !== 'reference') {
    const state = recording ? 'in the Workspace already' : 'not there: it has none'
    throw new SessionError(`The recording of ${name} is ${state}.`)
  }
  if (recording.missing) throw new SessionError(missingText(name, recording))
  const { size, original } = recording
  await ensureSpace(
    await workspace.absolutePath(folder),
    size + COPY_MARGIN,
    `Copying ${original} (${formatBytes(size)})`,
  )
  const job = workspace.jobs.start(
    { kind: 'research.copyIn', title: `Copying ${name} into the Workspace` },
    (context) =>
      copyRecordingFile(workspace, context, { ...session, recording }, (share) =>
        context.progress(share, bytesDone(share * size, size)),
      ),
  )
  await job.result
  // Read anew, since the record from before the job still holds the reference.
  return readSession(workspace, folder)
}

/** Copies in every referenced recording that is on this machine, so that teammates can play it. */
export async function copyLinkedRecordingsIn(workspace: Workspace): Promise<CopiedIn> {
  const { here, elsewhere } = await linkedRecordings(workspace)
  const left = elsewhere.map(({ session }) => session)
  if (here.length === 0) return { copied: [], elsewhere: left }
  const total = here.reduce((sum, { size }) => sum + size, 0)
  await ensureSpace(
    workspace.root,
    total + COPY_MARGIN,
    `Copying ${plural(here.length, 'recording')} (${formatBytes(total)})`,
  )
  const job = workspace.jobs.start(
    {
      kind: 'research.copyIn',
      title: `Copying ${plural(here.length, 'linked recording')} into the Workspace`,
    },
    (context) => copyEach(workspace, context, here, total),
  )
  return { copied: await job.result, elsewhere: left }
}

async function copyEach(
  workspace: Workspace,
  context: JobContext,
  linked: LinkedRecording[],
  total: number,
): Promise<string[]> {
  const copied: string[] = []
  let done = 0
  for (const [index, { session: ref, size }] of linked.entries()) {
    // Read again because earlier copies take time: the Session may have got its own copy or lost
    // its file since the list was made, and is then passed over.
    const session = await readSession(workspace, ref)
    const { name, folder, recording } = session
    if (recording?.mode === 'reference' && !recording.missing) {
      // Asked here so that one unfit file is logged and skipped; the same check inside
      // `copyRecordingFile` would throw and end the job for the rest.
      if (await isRecording(recording.absolutePath)) {
        await copyRecordingFile(workspace, context, { ...session, recording }, (share) => {
          // With sizes 100 and 300, half of the second is 100 + 150 = 250 bytes, a share of 0.625.
          const bytes = done + share * size
          const detail = `${index + 1} of ${linked.length} · ${bytesDone(bytes, total)}`
          context.progress(total === 0 ? 1 : bytes / total, detail)
        })
        copied.push(ref)
        context.log(`${name} copied into ${folder}`)
      } else context.log(`${name} left as it is: ${recording.path} is not a recording`)
    }
    // Counts skipped recordings too, since `total` includes them.
    done += size
  }
  return copied
}

/**
 * A shared `session.yaml` may name any file of this machine, and what is
 * copied in goes to the whole team: a private key must not.
 */
async function checkRecording(file: string): Promise<void> {
  if (!MEDIA_EXTENSIONS.includes(extensionOf(file).slice(1))) await probeMedia(file)
}

const isRecording = (file: string): Promise<boolean> =>
  checkRecording(file).then(
    () => true,
    () => false,
  )

type LinkedSession = SessionRecord & { recording: RecordingState }

/** Copies a recording beside its `session.yaml` and names it there. */
async function copyRecordingFile(
  workspace: Workspace,
  context: JobContext,
  session: LinkedSession,
  onProgress: (share: number) => void,
): Promise<void> {
  const { name, folder, recording } = session
  const { absolutePath: source, size } = recording
  await checkRecording(source)
  // Stands outside the `try`: when no name can be held, there is no new file to remove.
  const file = await reserveName(await workspace.absolutePath(folder), extensionOf(source))
  const copy = `${folder}/${file}`
  try {
    const options = { size, signal: signalOf(context), onProgress }
    const destination = await workspace.absolutePath(copy)
    await workspace.history.copying(copy, source, (last) =>
      copyWithProgress(source, destination, { ...options, last }),
    )
    onProgress(1)
    // The last chance to cancel: after it `session.yaml` is changed to name the copy.
    context.checkCancelled()
    await editMeta(workspace, session, (document, meta) => {
      const entry = meta.get('recording', true) as unknown
      // The copy may have taken long; if the entry names another path by now, it must not be
      // pointed at a copy of the old one.
      if (!isMap(entry) || entry.get('path') !== recording.path)
        throw new SessionError(`The recording of ${name} changed while it was copied. Try again.`)
      // An old `file` key has to go first, or renaming `path` would leave two keys of that name.
      // The pair keeps its place in the mapping: `path: /a/talk.mp4` becomes `file:
      // recording.mp4`.
      entry.delete('file')
      const pair = entry.items.find(({ key }) => isScalar(key) && key.value === 'path')
      if (pair) pair.key = document.createNode('file')
      setKey(document, entry, 'file', file)
    })
  } catch (problem) {
    // Removes the empty or partial copy unless the Session already names it. `isNamed` answers
    // true when the Session can't be read, so in doubt the file stays.
    if (!(await isNamed(workspace, session, file)))
      await workspace.remove(copy).catch(() => undefined)
    throw jobFailure(context, problem)
  }
}

/** Once `session.yaml` names the copy, it is the Session's recording, whatever failed after that. */
const isNamed = (workspace: Workspace, { folder }: LinkedSession, file: string): Promise<boolean> =>
  readSession(workspace, folder).then(
    ({ recording }) => recording?.path === `${folder}/${file}`,
    () => true,
  )

/** Holds `recording.mp4`, or the next free name, with an empty file. */
async function reserveName(folder: string, extension: string): Promise<string> {
  for (let n = 1; ; n++) {
    const file = `recording${n === 1 ? '' : `-${n}`}${extension}`
    try {
      // `wx` creates the file or fails when it exists, in one step, so two copies can't take the
      // same name. With `recording.mp4` there, the next try is `recording-2.mp4`.
      const handle = await open(`${folder}/${file}`, 'wx')
      await handle.close()
      return file
    } catch (problem) {
      // Any other failure, such as a missing folder, would come back for each further name and the
      // loop would never end.
      if ((problem as NodeJS.ErrnoException).code !== 'EEXIST') throw problem
    }
  }
}
