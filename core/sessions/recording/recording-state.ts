/*
 * Works out the state of a recording from its entry in `session.yaml`: which file is meant,
 * whether it is really there, where its bytes lie, and why its space can't be freed. `recordingOf`
 * first locates the file, then rules out folders and git LFS pointers, and only for a missing copy
 * asks git who has it. The costly answers about the repository are shared through `sharedInPass`,
 * so a listing of many Sessions doesn't ask for each. Problems with git or with the path become
 * part of the state instead of errors, which keeps one bad Session from breaking a list.
 */
import { homedir } from 'node:os'
import { join } from 'node:path'
import {
  downloadedShare,
  freeUpUnsupported,
  whereaboutsOf,
  useOf as workOn,
} from '../../kernel/cloud-files'
import { type Seen, seenInside } from '../../kernel/inside'
import { LeadsOutError } from '../../kernel/model/errors'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { sharedInPass } from '../../kernel/parsed-files'
import { placeOf as placeOnDisk } from '../../kernel/workspace-path'
import { teamDrive } from '../../sharing/drive/drives'
import { findGit, repoOf } from '../../sharing/git/git'
import { guardIn } from '../../sharing/git/guard/git-guard'
import { isLfsPointer, recordingOwners } from '../../sharing/git/lfs'
import { Repository } from '../../sharing/git/repository'
import { quickStat } from '../../system/quick-stat'
import { type RecordingState, SESSION_FILE } from '../model/session'
import type { RecordingEntry } from '../session-file'

const PLAYING = 'It is playing: pause it first.'

/**
 * The keys are the uses a recording can be marked with, such as the `playing` given to
 * `markInUse`. A use without a text here would give no reason against freeing up.
 */
const IN_USE: Record<string, string> = {
  playing: PLAYING,
  transcribing: 'It is being transcribed: free up its space once that is done.',
  clipping: 'Clips are being cut from it: free up its space once that is done.',
}

/** Where a Session's recording lies and whether it can be played from there. */
export async function recordingOf(
  workspace: ReadOnlyWorkspace,
  folder: string,
  entry: RecordingEntry | null,
): Promise<RecordingState | null> {
  // Null means that the Session has no recording to speak of. A recording that is named but absent
  // gets a state with `missing` set instead.
  const place = entry && (await locate(workspace, folder, entry))
  if (!place) return null
  const { mode, path, file: absolutePath, found, leadsOut } = place
  // A folder at that path counts as no file.
  const file = found?.isFile() ? found : null
  const isCopy = mode === 'copy'
  // Only copies lie in the repository, so a referenced file is not opened to look for a pointer.
  const isPointer = isCopy && file !== null && (await isLfsPointer(absolutePath, file.size))
  const missing = !file || isPointer
  const absent = isCopy && missing ? await notInClone(workspace, folder, isPointer) : null
  // A missing recording has no whereabouts to ask for. It is given as `here`, so readers have to
  // look at `missing` first.
  const where = missing ? 'here' : whereaboutsOf(absolutePath, file)
  // Both must hold: the Workspace lies in a drive, and so does the recording. A referenced file
  // outside gives null even in a shared Workspace.
  const drive = teamDrive(workspace.root) && teamDrive(absolutePath)
  return {
    mode,
    path,
    absolutePath,
    original: entry.original,
    kind: entry.kind,
    duration: entry.duration,
    speakers: entry.speakers,
    missing,
    ...(leadsOut && { leadsOut }),
    elsewhere: absent !== null || (missing && mode === 'reference' && !(await placeIsHere(path))),
    owner: absent?.owner ?? null,
    lfs: absent?.lfs ?? false,
    place: where,
    progress: where === 'downloading' && file ? downloadedShare(file) : null,
    size: missing ? 0 : file.size,
    writtenAt: missing ? 0 : file.mtimeMs,
    drive,
    freeUp: freeUpProblem(drive, missing, where, absolutePath),
  }
}

/**
 * What was found on disk, together with how the entry refers to it.
 */
interface Located extends Seen, Pick<RecordingState, 'mode' | 'path' | 'leadsOut'> {}

async function locate(
  { root }: ReadOnlyWorkspace,
  folder: string,
  { file, path }: RecordingEntry,
): Promise<Located | null> {
  // A referenced path may lie anywhere, so it isn't held to the Workspace as a copy is.
  if (path) return { mode: 'reference', path, file: path, found: await quickStat(path) }
  const inside = { mode: 'copy' as const, path: `${folder}/${file}` }
  try {
    return { ...inside, ...(await seenInside(root, inside.path)) }
  } catch (problem) {
    // A path that leads out of the Workspace is still reported, without a file and with its
    // message, so it shows as missing and says why. Any other failure reads as no recording.
    if (!(problem instanceof LeadsOutError)) return null
    return {
      ...inside,
      file: placeOnDisk(root, inside.path).absolute,
      found: null,
      leadsOut: problem.message,
    }
  }
}

/** A teammate's recording that hasn't come with git, or only as the pointer of git LFS. */
async function notInClone(
  workspace: ReadOnlyWorkspace,
  folder: string,
  lfs: boolean,
): Promise<{ owner: string | null; lfs: boolean } | null> {
  // Lists show many Sessions, and all of them lie in the same repository or in none.
  const repo = () => sharedInPass(workspace, 'repository', () => repoOf(workspace.root, homedir()))
  // In a drive the files come with the drive and not with git, so git isn't asked there.
  if (teamDrive(workspace.root) || !(await repo())) return null
  // Owners are kept by the path of the Session's file, as in
  // `studies/onboarding/sessions/a/session.yaml`, because the recording itself may never have been
  // committed.
  const owner = (await owners(workspace)).get(`${folder}/${SESSION_FILE}`) ?? null
  // A pointer proves on its own that the recording exists elsewhere, even when no owner is known.
  // With neither, the recording is plainly missing.
  return lfs || owner ? { owner, lfs } : null
}

/** Asked once for all Sessions of a listing: git is a program to start. */
const owners = (workspace: ReadOnlyWorkspace): Promise<ReadonlyMap<string, string>> =>
  sharedInPass(workspace, 'recording-owners', async () => {
    // Without git, or when it fails, the list is still shown, just without owners.
    try {
      const git = await findGit()
      return git
        ? await recordingOwners(new Repository(git, workspace.root, guardIn(workspace.dataRoot)))
        : new Map()
    } catch {
      return new Map()
    }
  })

/** Whether this machine has the home folder or volume that a path names. */
async function placeIsHere(path: string): Promise<boolean> {
  // `/Volumes/Of-A-Teammate/talk.mp4` splits into an empty text, `Volumes`, `Of-A-Teammate` and
  // the rest, so the first part is skipped.
  const [, top, owner] = path.split('/')
  // Other places exist on any Mac or name nobody, so a file absent there is missing and not
  // elsewhere.
  if ((top !== 'Users' && top !== 'Volumes') || !owner) return true
  return (await quickStat(join('/', top, owner))) !== null
}

/** Why a recording's disk space can't be freed now, or null. */
function freeUpProblem(
  drive: string | null,
  missing: boolean,
  place: RecordingState['place'],
  path: string,
): string | null {
  // The order counts, as the first reason that applies is the one shown. Being in use comes last,
  // since it passes by itself.
  if (!drive)
    return "Only a recording in a shared Workspace's drive can be kept in the cloud alone."
  if (missing) return 'The recording is missing.'
  if (place !== 'here') return "The recording isn't on this Mac."
  // A recording not in use looks up the empty key, which has no text, and so ends as null.
  return freeUpUnsupported(drive) ?? IN_USE[workOn(path) ?? ''] ?? null
}

/** Why a recording can't be worked with, and who can help. */
export const missingText = (
  name: string,
  { elsewhere, absolutePath, leadsOut }: RecordingState,
): string =>
  leadsOut ??
  (elsewhere
    ? `The recording of ${name} is on another Mac (${absolutePath}). Whoever has it can copy it into the Workspace from the Session.`
    : `The recording of ${name} is missing: ${absolutePath}`)
