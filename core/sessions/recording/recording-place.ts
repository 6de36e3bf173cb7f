/*
 * Fetches recordings from a cloud drive or git LFS, gives their disk space back to the drive, and
 * keeps the playing one from being evicted. The functions read Sessions afresh and act on the
 * `place`, `missing`, `lfs` and `freeUp` found there, so the rules for what may be freed are
 * settled when a Session is read. Downloads from a drive are started and not waited for, while one
 * from git LFS is awaited. The playing recording is the only state kept here, one for each
 * Workspace; its mark shows up as a `freeUp` reason at the next read.
 */
import { messageOf } from '../../base/errors'
import { download, evict, freeUpUnsupported, markInUse } from '../../kernel/cloud-files'
import type { Workspace } from '../../kernel/model/workspace'
import { SessionError } from '../../records/model/errors'
import { teamDrive } from '../../sharing/drive/drives'
import { findGit } from '../../sharing/git/git'
import { guardIn } from '../../sharing/git/guard/git-guard'
import { downloadLfsFile } from '../../sharing/git/lfs-download'
import { Repository } from '../../sharing/git/repository'
import { listSessions, readSession } from '../list-sessions'
import type { FreeUpResult, RecordingTally } from '../model/free-up'
import type { RecordingState, SessionRecord } from '../model/session'

/** Starts a download that others wait for by looking at the recording's place again. */
const startDownload = ({ absolutePath }: RecordingState): void =>
  void download(absolutePath).catch(() => undefined)

/** Gives false when there is nothing to download. */
export async function downloadRecording(workspace: Workspace, ref: string): Promise<boolean> {
  const { recording } = await readSession(workspace, ref)
  // Has to come before the check for `missing`: a recording that is only a pointer counts as
  // missing, and would be answered with false.
  if (recording?.lfs) return pullFromLfs(workspace, recording.path)
  // A recording that is already downloading passes this check, so it is asked for again and gives
  // true.
  if (!recording || recording.missing || recording.place === 'here') return false
  startDownload(recording)
  return true
}

async function pullFromLfs(workspace: Workspace, path: string): Promise<true> {
  const git = await findGit()
  if (!git)
    throw new SessionError(
      "Git isn't on this Mac: install the Command Line Tools to download recordings from git LFS.",
    )
  try {
    await downloadLfsFile(new Repository(git, workspace.root, guardIn(workspace.dataRoot)), path)
  } catch (problem) {
    // Callers get the message as a `SessionError`, with the first error kept as its cause.
    throw new SessionError(messageOf(problem), { cause: problem })
  }
  return true
}

/** Leaves a recording in the drive's cloud only. */
export async function freeUpRecording(workspace: Workspace, ref: string): Promise<void> {
  const { name, recording } = await readSession(workspace, ref)
  if (!recording) throw new SessionError(`${name} has no recording.`)
  // `freeUp` also holds a reason when the recording lies in no drive, so past this line
  // `recording.drive` is set for the message below.
  if (recording.freeUp) throw new SessionError(recording.freeUp)
  if (!(await evict(recording.absolutePath)))
    throw new SessionError(
      `${recording.drive} didn't free up the space of ${name}'s recording: it may not have finished uploading. Try again later, or Finder → Remove Download.`,
    )
}

/**
 * `calls` numbers the calls of `recordingPlaying`, and `release` takes back the mark that is set
 * now, if there is one.
 */
interface Playing {
  calls: number
  release: (() => void) | null
}

/**
 * Weak keys let the state go together with its Workspace.
 */
const playing = new WeakMap<Workspace, Playing>()

/** Keeps the recording that plays on this machine; the latest call wins. */
export async function recordingPlaying(
  workspace: Workspace,
  ref: string,
  on: boolean,
): Promise<void> {
  const state = playing.get(workspace) ?? { calls: 0, release: null }
  playing.set(workspace, state)
  // Counted before the first wait, so the numbers follow the order of the calls, however long each
  // reading takes.
  const call = ++state.calls
  // The former recording is released at once, even if the new one turns out to be missing.
  state.release?.()
  state.release = null
  if (!on) return
  const { recording } = await readSession(workspace, ref)
  // A later call may have come during the read. If call 1 waits while call 2 starts, `calls` is 2
  // and call 1 marks nothing. Otherwise its mark could replace the newer one, whose `release`
  // would be lost.
  if (recording && !recording.missing && state.calls === call)
    state.release = markInUse(recording.absolutePath, 'playing')
}

/** Recordings that lie in the team drive. */
const inDrive = (sessions: SessionRecord[]): RecordingState[] =>
  sessions.flatMap(({ recording }) => (recording?.drive && !recording.missing ? [recording] : []))

export function tallyRecordings(
  workspace: Workspace,
  sessions: SessionRecord[],
): RecordingTally | null {
  const drive = teamDrive(workspace.root)
  if (!drive) return null
  const tally: RecordingTally = {
    drive,
    cloud: { count: 0, bytes: 0 },
    downloading: 0,
    here: { count: 0, bytes: 0 },
    freeUp: freeUpUnsupported(drive),
  }
  // Besides `downloading`, the places are the keys `here` and `cloud` of the tally. Downloads are
  // counted without their bytes.
  for (const { place, size } of inDrive(sessions)) {
    if (place === 'downloading') tally.downloading++
    else {
      tally[place].count++
      tally[place].bytes += size
    }
  }
  return tally
}

export const studyRecordings = async (
  workspace: Workspace,
  study: string,
): Promise<RecordingTally | null> =>
  tallyRecordings(workspace, await listSessions(workspace, study))

/** Gives how many downloads it started. */
export async function downloadAllRecordings(workspace: Workspace, study: string): Promise<number> {
  const recordings = inDrive(await listSessions(workspace, study))
  // Unlike `downloadRecording`, this passes over what is already downloading, so those are neither
  // started again nor counted.
  const waiting = recordings.filter(({ place }) => place === 'cloud')
  waiting.forEach(startDownload)
  return waiting.length
}

export async function freeUpAllRecordings(
  workspace: Workspace,
  study: string,
): Promise<FreeUpResult> {
  const drive = teamDrive(workspace.root)
  // Checked for the drive as a whole first, so a refusal comes as one error and not as a failure
  // of each recording.
  const refusal = drive ? freeUpUnsupported(drive) : "This Workspace isn't shared."
  if (refusal) throw new SessionError(refusal)
  const result: FreeUpResult = { freed: 0, inUse: 0, failed: 0 }
  for (const { place, freeUp, absolutePath } of inDrive(await listSessions(workspace, study))) {
    if (place !== 'here') continue
    // The drive can free space and the recording is here and not missing, so for a recording in
    // this same drive the reason left is that it is in use.
    if (freeUp) result.inUse++
    else if (await evict(absolutePath)) result.freed++
    else result.failed++
  }
  return result
}
