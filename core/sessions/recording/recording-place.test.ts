/*
 * Runs the recording functions against real temporary folders, real files and real git
 * repositories, and checks both the state that is read and the files left on disk. The tests write
 * `session.yaml` files by hand, read them back through `readSession`, and then free up, copy in or
 * transcribe. What a Session says of its recording depends on the path of the Workspace, the size
 * of the file and the history of the repository, so each test sets these up before it reads
 * anything. In the drive tests the order counts: a Workspace lies in a drive only when it is made
 * after `inDrive`.
 */
import { writeFileSync } from 'node:fs'
import { mkdir, readFile, rename, truncate, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { git } from '../../../test/git'
import { temporaryFolder, temporaryWorkspace } from '../../../test/temporary-workspace'
import { useOf as workOn } from '../../kernel/cloud-files'
import { readSession } from '../list-sessions'
import { freedText } from '../model/free-up'
import { transcribeSession } from '../transcription/transcription-jobs'
import { copyLinkedRecordingsIn, copyRecordingIn, linkedRecordings } from './copy-in'
import {
  downloadRecording,
  freeUpAllRecordings,
  recordingPlaying,
  studyRecordings,
} from './recording-place'

const STUDY = 'studies/onboarding'
const folder = (name: string) => `${STUDY}/sessions/${name}`
/**
 * The folder and the Session share one name. `recording` is pasted after two spaces of
 * indentation, so a text of several lines has to indent its later lines by two spaces itself, or
 * they would leave the `recording` mapping.
 */
const session = (name: string, id: string, recording: string) => ({
  [`${folder(name)}/session.yaml`]: `id: ${id}\nname: ${name}\nrecording:\n  ${recording}\n`,
})

/** What git LFS leaves in place of a recording. */
const POINTER = 'version https://git-lfs.github.com/spec/v1\noid sha256:1\nsize 5000000\n'

/** Temporary folders of this test lie in a synced drive, as far as their paths tell. */
async function inDrive(provider: string) {
  // The folder `home` is made before `TMPDIR` changes, so it lies in the ordinary temporary place.
  // Temporary folders made later in the test land below `Library/CloudStorage/<provider>`.
  const drive = join(await temporaryFolder('home'), 'Library/CloudStorage', provider)
  await mkdir(drive, { recursive: true })
  vi.stubEnv('TMPDIR', drive)
  // Without this the Workspaces of later tests would lie in a drive too.
  onTestFinished(() => void vi.unstubAllEnvs())
}

test('a drive Workspace knows which recordings are here, which are in the cloud, and which play', async () => {
  await inDrive('GoogleDrive-ana@example.org')
  const { workspace, root } = await temporaryWorkspace({
    files: {
      ...session('a', 'S01', 'file: recording.mp4'),
      [`${folder('a')}/recording.mp4`]: 'moving pictures',
      ...session('b', 'S02', 'file: recording.mp4'),
      [`${folder('b')}/recording.mp4`]: '',
      ...session('c', 'S03', 'file: recording.mp4'),
      ...session('d', 'S04', 'file: recording.mp4'),
      [`${folder('d')}/recording.mp4`]: POINTER,
    },
  })
  // Growing the empty file sets its size without writing content, which is how a file looks whose
  // bytes are only in the cloud. S02 is therefore expected to have 1,000,000 bytes and the place
  // `cloud`.
  await truncate(join(root, folder('b'), 'recording.mp4'), 1_000_000)
  expect((await readSession(workspace, 'S01')).recording).toMatchObject({
    place: 'here',
    drive: 'Google Drive',
    freeUp: null,
  })
  expect((await readSession(workspace, 'S02')).recording).toMatchObject({
    place: 'cloud',
    size: 1_000_000,
    freeUp: "The recording isn't on this Mac.",
  })
  // The pointer is a file on disk, yet it can't be played, so it counts as missing and its own few
  // bytes are not reported as a size.
  expect((await readSession(workspace, 'S04')).recording).toMatchObject({ missing: true, size: 0 })
  // S03 has no file and S04 only a pointer, so neither is counted. The 15 bytes here are the
  // length of `moving pictures` in S01.
  expect(await studyRecordings(workspace, STUDY)).toEqual({
    drive: 'Google Drive',
    cloud: { count: 1, bytes: 1_000_000 },
    downloading: 0,
    here: { count: 1, bytes: 15 },
    freeUp: null,
  })
  // True says only that a download was asked for. Its failure is swallowed, so the test needs no
  // real drive.
  expect(await downloadRecording(workspace, 'S02')).toBe(true)
  expect(await downloadRecording(workspace, 'S01')).toBe(false)

  // Both calls start before either has read its Session. The second raises the count of calls to
  // 2, so the first, which holds 1, must mark nothing once its reading is done.
  const [, second] = [
    recordingPlaying(workspace, 'S02', true),
    recordingPlaying(workspace, 'S01', true),
  ]
  await second
  expect(workOn(join(root, folder('b'), 'recording.mp4'))).toBeNull()
  expect((await readSession(workspace, 'S01')).recording?.freeUp).toBe(
    'It is playing: pause it first.',
  )
  // S01 is the one recording here and it is playing, so it counts as in use and the drive is not
  // asked to evict anything. The two failures are put in by hand below, to see both sentences in
  // one text.
  const kept = await freeUpAllRecordings(workspace, STUDY)
  expect(kept.inUse).toBe(1)
  expect(freedText({ ...kept, failed: 2 })).toBe(
    "One recording in use (playing, transcribed or clipped) stays on this Mac. The drive didn't free up 2 recordings: they may not have finished uploading. Try again later, or Finder → Remove Download.",
  )
  // Turning playing off returns before the Session is looked up, so an empty ref does no harm.
  await recordingPlaying(workspace, '', false)
  expect((await readSession(workspace, 'S01')).recording?.freeUp).toBeNull()
})

test('space is freed only on drives that the app can ask', async () => {
  // Made before `inDrive`, so this Workspace lies outside any drive: the tally is null and freeing
  // up is refused.
  const alone = await temporaryWorkspace({ files: session('a', 'S01', 'file: a.mp4') })
  expect(await studyRecordings(alone.workspace, STUDY)).toBeNull()
  await expect(freeUpAllRecordings(alone.workspace, STUDY)).rejects.toThrow(
    "This Workspace isn't shared.",
  )
  await inDrive('Dropbox')
  const shared = await temporaryWorkspace({ files: session('a', 'S01', 'file: a.mp4') })
  await expect(freeUpAllRecordings(shared.workspace, STUDY)).rejects.toThrow(
    'Use Finder → Remove Download for this drive (Dropbox).',
  )
})

// Four references cover the cases: a recording that exists, one on a volume this machine lacks,
// one gone from a folder that is here, and an existing file that is no recording.
test('referenced recordings are found, told from those of other machines, and copied in', async () => {
  const elsewhere = await temporaryFolder('recordings')
  const talk = join(elsewhere, 'Talk.MP4')
  const key = join(elsewhere, 'id_ed25519')
  await writeFile(talk, 'moving pictures')
  await writeFile(key, 'secret')
  const { workspace, root, read } = await temporaryWorkspace({
    files: {
      ...session('a', 'S01', `path: ${talk} # my disk\n  original: Talk.MP4`),
      [`${folder('a')}/recording.mp4`]: 'from an earlier try',
      ...session('b', 'S02', 'path: /Volumes/Of-A-Teammate/talk.mp4'),
      ...session('c', 'S03', `path: ${elsewhere}/gone.mp4`),
      ...session('d', 'S04', `path: ${key}`),
    },
  })
  // S04 is listed as here because its file exists. Whether it may be copied is decided only when
  // the copy is tried.
  const linked = await linkedRecordings(workspace)
  const ids = (list: { session: string }[]) => list.map((entry) => entry.session)
  expect([ids(linked.here), ids(linked.elsewhere), ids(linked.missing)]).toEqual([
    ['S01', 'S04'],
    ['S02'],
    ['S03'],
  ])

  // S04 is refused and S03 has no file, so both are absent from the result and neither stops S01
  // from being copied.
  expect(await copyLinkedRecordingsIn(workspace)).toEqual({ copied: ['S01'], elsewhere: ['S02'] })
  // The folder already holds a `recording.mp4`, so the copy takes the next name,
  // `recording-2.mp4`. The comment behind the path and the `original` line must outlive the edit.
  expect(await read(`${folder('a')}/session.yaml`)).toBe(
    'id: S01\nname: a\nrecording:\n  file: recording-2.mp4 # my disk\n  original: Talk.MP4\n',
  )
  expect(await read(`${folder('a')}/recording-2.mp4`)).toBe('moving pictures')

  // A teammate's `session.yaml` can name any file of this machine.
  await expect(copyRecordingIn(workspace, 'S04')).rejects.toThrow('is not a recording this app')
  // The refusal must come without leaving a copy in the shared folder.
  expect((await workspace.list(folder('d'))).map(({ name }) => name)).toEqual(['session.yaml'])
  await expect(copyRecordingIn(workspace, 'S01')).rejects.toThrow(
    'The recording of a is in the Workspace already.',
  )
  await expect(copyRecordingIn(workspace, 'S02')).rejects.toThrow('is on another Mac')
  // The file from the earlier try keeps its content, as the copy went beside it.
  expect(await readFile(join(root, folder('a'), 'recording.mp4'), 'utf8')).toMatch(/earlier/)
})

test('a copy is kept exactly when the Session names it', async () => {
  const talk = join(await temporaryFolder('recordings'), 'talk.mp4')
  await writeFile(talk, 'moving pictures')
  const { workspace, root } = await temporaryWorkspace({
    files: session('a', 'S01', `path: ${talk}`),
  })
  const names = async () => (await workspace.list(folder('a'))).map(({ name }) => name)
  const write = (recording: string) =>
    writeFileSync(join(root, folder('a'), 'session.yaml'), `id: S01\nrecording: ${recording}\n`)

  // Progress 1 while the job still runs is the moment when the bytes are copied but the Session's
  // file doesn't name them yet. The write is synchronous, so the new path is on disk before the
  // copy goes on.
  const stop = workspace.jobs.onChange(([job]) => {
    if (job?.progress === 1 && job.state === 'running') write('{ path: /other.mp4 }')
  })
  await expect(copyRecordingIn(workspace, 'S01')).rejects.toThrow(
    'The recording of a changed while it was copied. Try again.',
  )
  // The Session now names another path, so nothing would point to the copy and it has to go.
  expect(await names()).toEqual(['session.yaml'])
  // Otherwise the listener would change the Session again during the second half.
  stop()

  write(`{ path: ${talk} }`)
  const save = workspace.writeFile
  workspace.writeFile = async (path, content) => {
    await save(path, content)
    throw new Error('no room for History')
  }
  await expect(copyRecordingIn(workspace, 'S01')).rejects.toThrow('no room for History')
  expect(await names()).toEqual(['recording.mp4', 'session.yaml'])
})

test('a clone knows whose recording has not come along', async () => {
  const origin = await temporaryFolder('origin')
  const { root, workspace, write } = await temporaryWorkspace({ files: { 'notes.md': '' } })
  const files = {
    ...session('a', 'S01', 'file: recording.mp4'),
    ...session('b', 'S02', 'file: recording.mp4'),
    [`${folder('b')}/recording.mp4`]: POINTER,
  }
  for (const [path, text] of Object.entries(files)) {
    await mkdir(dirname(join(origin, path)), { recursive: true })
    await writeFile(join(origin, path), text)
  }
  // S01 is first committed under `former` and gets the folder `a` only within the merge commit
  // below. Plain `git log` shows no changes for merges, so its owner is found only if merges are
  // looked into as well.
  await rename(join(origin, folder('a')), join(origin, folder('former')))
  // Given with each command, so the commits don't depend on the git settings of the machine.
  const ben = ['-c', 'user.name=Ben', '-c', 'user.email=ben@example.org']
  // The order matters: `--no-commit` holds the merge open so that the move becomes part of it, and
  // `--no-ff` forces a merge commit where git would otherwise just move the branch on.
  const steps: [string, ...string[]][] = [
    [origin, 'init', '-q', '-b', 'main'],
    [origin, 'add', '-A'],
    [origin, ...ben, 'commit', '-qm', 'Sessions'],
    // Merges of a Sync give another folder to one of two Sessions.
    [origin, 'checkout', '-qb', 'other'],
    [origin, ...ben, 'commit', '-qm', 'Other', '--allow-empty'],
    [origin, 'checkout', '-q', 'main'],
    [origin, ...ben, 'merge', '-q', '--no-ff', '--no-commit', 'other'],
    [origin, 'mv', folder('former'), folder('a')],
    [origin, ...ben, 'commit', '-qm', 'Merge'],
    [root, 'init', '-q', '-b', 'main'],
    [root, 'pull', '-q', `file://${origin}`, 'main'],
  ]
  for (const [at, ...args] of steps) expect(await git(at, ...args)).toMatchObject({ code: 0 })

  const recordingOf = async (id: string) => (await readSession(workspace, id)).recording
  // What both Sessions have in common. Only `lfs` tells the one without a file from the one with a
  // pointer.
  const absent = { missing: true, elsewhere: true, owner: 'Ben', size: 0, place: 'here' }
  expect(await recordingOf('S01')).toMatchObject({ ...absent, lfs: false })
  expect(await recordingOf('S02')).toMatchObject({ ...absent, lfs: true })
  await expect(transcribeSession(workspace, 'S01')).rejects.toThrow('is on another Mac')
  // Nothing to mend in the Session's file, so checking it fails nobody else's work.
  expect((await workspace.validate([folder('a')])).issues).toMatchObject([
    { severity: 'warning', fix: "It is on Ben's Mac. Leave this line as it is." },
  ])
  // Once the real file is there no owner is looked up, so the name goes away along with `missing`.
  await write(`${folder('a')}/recording.mp4`, 'moving pictures')
  expect(await recordingOf('S01')).toMatchObject({ missing: false, elsewhere: false, owner: null })
})
