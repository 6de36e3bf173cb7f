/*
 * Runs imports against temporary workspaces with real files and checks both the session returned
 * and what lies on disk. One audio file, generated once with ffmpeg, serves most recording tests,
 * and `withStudy` gives each test a fresh study. Failures, cancels and interfering changes are
 * timed by replacing workspace methods or listening to job changes. The remaining tests cover
 * loose files and transcripts.
 */
import { truncateSync } from 'node:fs'
import { readdir, readFile, stat, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { beforeAll, expect, test } from 'vitest'
import { temporaryFolder, temporaryWorkspace } from '../../../test/temporary-workspace'
import type { Workspace } from '../../kernel/model/workspace'
import { renameStudy } from '../../records/studies/study-commands'
import { runFfmpeg } from '../media/ffmpeg'
import { setSessionDate } from '../session-details'
import { importSession } from './import-recording'
import { isLooseName, looseFiles, looseSessionName } from './loose-files'
import { makeSession } from './make-session'
import { probeRecording } from './probe-recording'

const STUDY = 'studies/onboarding'
const SESSIONS = `${STUDY}/sessions`

/**
 * Path and content of the shared one-second tone. Tests must not change or move it; those that
 * move a recording write `bytes` into their own workspace.
 */
let tone: string
let bytes: Buffer
beforeAll(async () => {
  tone = join(await temporaryFolder('tone'), 'Ana.M4A')
  // The upper-case extension of the tone lets the tests see that the stored name is lower-cased.
  const { code } = await runFfmpeg(['-y', '-f', 'lavfi', '-i', 'sine=duration=1', tone])
  expect(code).toBe(0)
  bytes = await readFile(tone)
})

/**
 * Files passed in come after the default `study.yaml`, so a test can replace it by using the same
 * path.
 */
const withStudy = (files: Record<string, string | Uint8Array> = {}) =>
  temporaryWorkspace({ files: { [`${STUDY}/study.yaml`]: 'name: Onboarding\n', ...files } })

test('a recording is copied in, and the name of its folder is free', async () => {
  // `ANA` differs from the wanted `ana` only in case and still counts as taken, hence `ana-2`
  // below.
  const { workspace, root, read } = await withStudy({ [`${SESSIONS}/ANA/notes.yaml`]: '' })
  const input = { study: STUDY, source: tone, mode: 'copy', transcribe: false } as const
  // A name of blanks is trimmed to nothing, so the session is named after the file, `Ana`.
  const session = await importSession(workspace, {
    ...input,
    name: '  ',
    speakers: 2,
    stakeholder: true,
  })
  expect(session).toMatchObject({ id: 'S01', name: 'Ana', folder: `${SESSIONS}/ana-2` })
  expect(await readFile(join(root, SESSIONS, 'ana-2/recording.m4a'))).toEqual(bytes)
  // The pattern fixes the order of the fields too. The duration may be 1 or 1.0x, as encoding can
  // lengthen the tone slightly.
  expect(await read(`${SESSIONS}/ana-2/session.yaml`)).toMatch(
    /^(# .*\n){5}id: S01\nname: Ana\nkind: stakeholder\nrecording:\n {2}file: recording.m4a\n {2}original: Ana.M4A\n {2}kind: audio\n {2}duration: 1(\.0\d)?\n {2}speakers: 2\nimported: 20\d\d-/,
  )
  // Both run at once, and which gets the first folder or id isn't fixed, so the results are sorted
  // before comparing.
  const both = await Promise.all([
    importSession(workspace, { ...input, name: 'Bo' }),
    importSession(workspace, { ...input, name: 'Bo' }),
  ])
  expect(both.map(({ folder }) => folder).sort()).toEqual([`${SESSIONS}/bo`, `${SESSIONS}/bo-2`])
  expect(both.map(({ id }) => id).sort()).toEqual(['S02', 'S03'])
})

// Each row overrides part of a valid input, and its text need only occur within the error message.
test.each([
  [{ source: 'Ana.m4a' }, 'Choose a recording file to import.'],
  [{ mode: undefined }, 'Choose whether to copy the recording or reference it in place.'],
  [{ speakers: 21 }, 'Say how many people speak as a whole number from 1 to 20'],
  [{ mode: 'reference', move: true }, 'kept in it: import it as a copy.'],
  [{ move: true }, 'Only a file in the Workspace can be moved into a Study: /'],
  [{ study: 'studies/none' }, 'No such Study: studies/none'],
] as const)('an import with %o is refused', async (wrong, message) => {
  const { workspace } = await withStudy()
  const input = { study: STUDY, source: tone, mode: 'copy', ...wrong } as const
  await expect(importSession(workspace, input)).rejects.toThrow(message)
  // A refusal must come before a folder is made or a job started.
  expect(await workspace.list(SESSIONS)).toEqual([])
  expect(workspace.jobs.list()).toEqual([])
})

test('the only copy of a recording survives a move that fails half-way', async () => {
  const { workspace, root } = await withStudy({ 'Ana.m4a': bytes })
  const source = join(root, 'Ana.m4a')
  const input = { study: STUDY, source, mode: 'copy', move: true, transcribe: false } as const

  // Kept so that both methods can be put back at the end of the test.
  const { writeFile: write, rename } = workspace
  // By the time the session file is written, the recording has already been renamed into the
  // folder, so this failure has to bring it back.
  workspace.writeFile = async () => {
    throw new Error('no room')
  }
  await expect(importSession(workspace, input)).rejects.toThrow('no room')
  expect(await readFile(source)).toEqual(bytes)
  expect(await workspace.list(SESSIONS)).toEqual([])

  // The way back is blocked as well: the folder stays, with the recording in it.
  workspace.rename = async (from, to) => {
    // Only the rename back to the source is blocked; the one into the session folder still works.
    if (to === 'Ana.m4a') throw new Error('no way back')
    return rename.call(workspace, from, to)
  }
  await expect(importSession(workspace, input)).rejects.toThrow('no room')
  // The folder is `ana` again, since the first attempt left nothing behind. This time the
  // recording must stay in it, as deleting the folder would lose the only copy.
  expect(await readFile(join(root, SESSIONS, 'ana/recording.m4a'))).toEqual(bytes)
  Object.assign(workspace, { writeFile: write, rename })
})

test('a copy that is cancelled, or whose recording changes meanwhile, leaves nothing behind', async () => {
  const { workspace, root } = await withStudy()
  const big = join(await temporaryFolder('big'), 'big.avi')
  // Uncompressed video makes one second large enough to be caught in the middle of copying, and
  // longer than the 1,000,000 bytes it is cut to below.
  const video = ['-f', 'lavfi', '-i', 'testsrc=d=1', '-c:v', 'rawvideo']
  await runFfmpeg(['-y', ...video, big])
  const importing = async (meanwhile: (job: string) => void) => {
    const stop = workspace.jobs.onChange((jobs) => {
      // Progress above 0 in a running job means that part of the file has been copied.
      const copying = jobs.find(({ progress, state }) => (progress ?? 0) > 0 && state === 'running')
      if (copying) meanwhile(copying.id)
    })
    // Unsubscribes whether the import succeeds or fails, so the first listener doesn't act on the
    // second import.
    await importSession(workspace, { study: STUDY, source: big, mode: 'copy' }).finally(stop)
  }
  await expect(importing((job) => workspace.jobs.cancel(job))).rejects.toThrow('Cancelled')
  // Shortened synchronously inside the listener, so the file has changed before the import can
  // continue.
  await expect(importing(() => truncateSync(big, 1_000_000))).rejects.toThrow(
    'big.avi changed while it was copied. Try again.',
  )
  expect(await readdir(join(root, SESSIONS))).toEqual([])
})

/** Imports the tone, and does something else once its folder is there. */
function importWhile(workspace: Workspace, work: () => Promise<unknown>) {
  // `copyIn` asks for the absolute path of its target after the folder is made and before the
  // first byte is copied, which makes this method the place to step in.
  const { absolutePath } = workspace
  workspace.absolutePath = async (path) => {
    // Put back first, so that `work` runs once and may itself use the workspace normally.
    workspace.absolutePath = absolutePath
    await work()
    return absolutePath(path)
  }
  const input = { study: STUDY, source: tone, mode: 'copy', transcribe: false } as const
  return importSession(workspace, input)
}

test('a cancelled copy leaves what somebody put beside it meanwhile', async () => {
  const { workspace, root } = await withStudy()
  const importing = importWhile(workspace, async () => {
    // The import didn't write this file, so the cleanup must leave it, and with it the folder.
    await writeFile(join(root, SESSIONS, 'ana/microphone.wav'), bytes)
    workspace.jobs.cancelAll()
  })
  await expect(importing).rejects.toThrow('Cancelled')
  expect(await readdir(join(root, SESSIONS, 'ana'))).toEqual(['microphone.wav'])
})

test('what is entered or put in place while a recording is copied stays', async () => {
  const { workspace, root } = await withStudy()
  const date = '2026-09-12'
  // The date creates a session file before the import writes its own. The import then has to
  // complete that file, adding id and name while keeping the date.
  const session = await importWhile(workspace, () =>
    setSessionDate(workspace, `${SESSIONS}/ana`, date),
  )
  expect(session).toMatchObject({ id: 'S01', name: 'Ana', date, recording: { missing: false } })

  // `ana` is taken by the first import, so the second goes into `ana-2`, where this file gets in
  // ahead of the copy.
  const other = join(root, SESSIONS, 'ana-2/recording.m4a')
  const importing = importWhile(workspace, () => writeFile(other, 'another'))
  await expect(importing).rejects.toThrow('recording.m4a was put there meanwhile, and stays.')
  expect(await readFile(other, 'utf8')).toBe('another')
})

test('an import cancelled at its very end is taken back all the same', async () => {
  const { workspace, root } = await withStudy({ 'Ana.m4a': bytes })
  // The import logs its line after writing the session file, so this cancels when only the last
  // check remains.
  workspace.jobs.onChange(([job]) => {
    if (job?.logLines) workspace.jobs.cancel(job.id)
  })
  const source = join(root, 'Ana.m4a')
  const importing = importSession(workspace, { study: STUDY, source, mode: 'copy', move: true })
  await expect(importing).rejects.toThrow('Cancelled')
  // The recording had been moved in by then, so it has to be back with the same content.
  expect(await readFile(source)).toEqual(bytes)
  expect(await workspace.list(SESSIONS)).toEqual([])
})

test('a Session goes into its Study, though that is renamed while the file is looked at', async () => {
  const id = 'study-a000000000'
  const { workspace } = await withStudy({
    [`${STUDY}/study.yaml`]: `id: ${id}\nname: Onboarding\n`,
  })
  // Not awaited, so that the rename below overlaps with it. The study is given by its id, which
  // still finds it once its path has changed.
  const importing = importSession(workspace, { study: id, source: tone, mode: 'copy' })
  await renameStudy(workspace, id, 'First steps')
  const session = await importing
  // A single folder under `studies` shows that the import didn't bring the old path back to life.
  expect((await workspace.list('studies')).map(({ path }) => path)).toEqual([session.study.path])
})

test('names of files dropped into a Study', () => {
  const names = 'a.mp4 .DS_Store ~$a.docx x.mp4.crdownload x.icloud'.split(' ')
  // The word alone isn't enough: it must stand in brackets or as "conflicted copy", so
  // `Conflict.mp4` passes.
  const conflicts = ['Talk (conflict).mp4', "Talk (Ana's conflicted copy).mp4", 'Conflict.mp4']
  expect([...names, ...conflicts].filter(isLooseName)).toEqual(['a.mp4', 'Conflict.mp4'])
  // The accented name is given in decomposed form and must still match its prefix. `copy of.mp4`
  // keeps its name because no space follows the prefix, and `v1.2` because `.2` is no media
  // extension.
  expect(
    ['Copy of Interview 3.M4A', 'Cópia de A.mp4'.normalize('NFD'), 'copy of.mp4', 'v1.2'].map(
      looseSessionName,
    ),
  ).toEqual(['Interview 3', 'A', 'copy of', 'v1.2'])
})

test('a recording dropped into a Study becomes a Session where it lies', async () => {
  const pdf = `${SESSIONS}/Plan.pdf`
  // The dropped recording has no extension, so its `recording.m4a` below can't have been derived
  // from the name.
  const { workspace, read } = await withStudy({
    [`${SESSIONS}/Copy of Interview 3`]: bytes,
    [pdf]: '%PDF-1.4',
  })
  const [loose, plan] = await looseFiles(workspace, STUDY)
  expect(loose).toMatchObject({
    sessionName: 'Interview 3',
    downloading: false,
    size: bytes.length,
  })
  const session = await makeSession(workspace, loose?.path ?? '')
  expect(session).toMatchObject({
    name: 'Interview 3',
    recording: { path: `${SESSIONS}/interview-3/recording.m4a`, original: 'Copy of Interview 3' },
  })
  // The PDF is listed as a loose file all the same; only making a session of it is refused, and
  // its content stays.
  await expect(makeSession(workspace, plan?.path ?? '')).rejects.toThrow(
    "This isn't a recording, so Plan.pdf stays where it is.",
  )
  expect(await read(pdf)).toBe('%PDF-1.4')
  // The path begins with the sessions folder but leads out of it through `..`.
  await expect(makeSession(workspace, `${SESSIONS}/../study.yaml`)).rejects.toThrow(
    "No file in a Study's sessions folder",
  )
})

test('a text transcript becomes a Session that keeps its file', async () => {
  const { workspace, root, read } = await withStudy()
  const source = join(root, 'Ana.SRT')
  // The single cue ends at 00:00:02,500, which gives the duration 2.5, and the `Bo:` before its
  // text becomes the speaker.
  const text = '1\n00:00:01,000 --> 00:00:02,500\nBo: Hello there\n'
  await writeFile(source, text)
  expect(await probeRecording(workspace, source)).toMatchObject({
    kind: 'transcript',
    duration: 2.5,
    transcript: { format: 'srt', lines: 1, speakers: ['Bo'], timed: true },
  })
  // No `mode` is needed, because transcripts branch off before that choice is checked.
  const session = await importSession(workspace, { study: STUDY, source, move: true })
  expect(session).toMatchObject({ name: 'Ana', recording: null, hasTranscript: true, timed: true })
  expect(await read(`${session.folder}/original-transcript.srt`)).toBe(text)
  expect(await read(`${session.folder}/transcript.yaml`)).toContain('provider: import:srt')
  // The source is gone because `move` was set, while its text lives on in the session folder.
  await expect(stat(source)).rejects.toThrow('ENOENT')
  expect(workspace.jobs.list()).toEqual([])
})
