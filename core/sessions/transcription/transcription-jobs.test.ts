/*
 * Runs transcription and speaker jobs from request to saved file, with fake engines but a real
 * audio file. Most tests let the engine's own method change the workspace, which stands for what
 * people do while a recording is being heard, and then check which version won. Jobs run in the
 * background, so a test waits for jobs.idle() before it looks at files or states.
 */
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { beforeAll, expect, test } from 'vitest'
import { temporaryFolder, temporaryWorkspace } from '../../../test/temporary-workspace'
import { useOf as workOn } from '../../kernel/cloud-files'
import { readSession } from '../list-sessions'
import { runFfmpeg } from '../media/ffmpeg'
import type { SessionRecord } from '../model/session'
import { checkSegments } from './check-segments'
import { addSpeakers, transcribeSession, transcriptionEngine } from './transcription-jobs'
import { TRANSCRIPTION_SERVICE, type TranscriptionProvider } from './transcription-service'

const FOLDER = 'studies/onboarding/sessions/ana'
let tone: string
beforeAll(async () => {
  tone = join(await temporaryFolder('tone'), 'ana.wav')
  // Two seconds of sine tone, which is the duration of 2 that the first test expects from probing.
  expect((await runFfmpeg(['-f', 'lavfi', '-i', 'sine=duration=2', tone])).code).toBe(0)
})

/**
 * The given files are spread last, so a test can replace the default session.yaml under the same
 * key.
 */
async function withProvider(provider: Partial<TranscriptionProvider>, files = {}) {
  const service = { id: 'ear/1', label: 'Ear', locality: 'local', ...provider }
  const meta = `id: S01\nname: Ana\nrecording:\n  path: ${tone}\n  speakers: 2\n`
  return temporaryWorkspace({
    files: { [`${FOLDER}/session.yaml`]: meta, ...files },
    services: provider ? { [TRANSCRIPTION_SERVICE]: service } : {},
  })
}

test('a recording becomes a transcript in one job, however often it is asked for', async () => {
  let heard = ''
  const { workspace, read } = await withProvider({
    async transcribe(media, { progress }) {
      expect(media).toMatchObject({ path: tone, duration: 2, speakers: 2 })
      progress(0.5, 'Fetching')
      heard = await media.wav()
      expect(existsSync(heard)).toBe(true)
      expect(workOn(tone)).toBe('transcribing')
      progress(0.5, 'Listening')
      // Out of order and with blanks on purpose: 'first' has to come out on top with a null
      // speaker, 1.004 has to become 1, and the line of mere spaces has to vanish.
      return {
        segments: [
          { start: 1.004, end: 2, text: ' second ' },
          { start: 0, end: 1, speaker: ' ', text: 'first' },
          { start: 1, end: 2, text: '  ' },
        ],
        language: 'en',
        speakerError: 'No voices.',
      }
    },
  })
  const steps: (string | null)[] = []
  workspace.jobs.onChange(([job]) => steps.push(job ? `${job.progress} ${job.detail}` : null))
  const id = await transcribeSession(workspace, 'S01')
  // The first job is still active, so the second request gets its id and no other job is started.
  expect(await transcribeSession(workspace, 'S01')).toBe(id)
  expect((await readSession(workspace, 'S01')).transcription).toMatchObject({ jobId: id })
  await workspace.jobs.idle()
  expect(await read(`${FOLDER}/transcript.yaml`)).toMatch(
    /^# Transcript of Session S01: .*\n#.*\nprovider: ear\/1\nlanguage: en\ncreated: .*\nspeakerError: No voices.\nsegments:\n {2}- start: 0\n {4}end: 1\n {4}speaker: null\n {4}text: first\n {2}- start: 1\n/,
  )
  // The first half went by before decoding; engines then use the last nine tenths.
  expect(steps).toContain('0.5 Fetching')
  expect(steps).toContain('0.55 Listening')
  // By the end of the job the temporary folder is removed and the recording no longer counts as in
  // use.
  expect(existsSync(heard)).toBe(false)
  expect(workOn(tone)).toBeNull()
  expect((await readSession(workspace, 'S01')).transcription).toMatchObject({ state: 'done' })
})

test('speakers are added to the lines that have none by then', async () => {
  const line = (text: string, speaker: string) =>
    `  - start: 0\n    end: 1\n    speaker: ${speaker}\n    text: ${text}\n`
  const file = `${FOLDER}/transcript.yaml`
  const { workspace, read, write } = await withProvider(
    {
      // Writes the file while the job is hearing, after the request was made. The job reads the
      // transcript only afterwards, so 'corrected' and 'Bo' must survive.
      async addSpeakers() {
        await write(
          file,
          `speakerError: None\nsegments:\n${line('corrected', 'Bo')}${line('b', 'null')}`,
        )
        // Labels go by position. Line one would be Speaker 1 but already has Bo; line two has null
        // and takes Speaker 2.
        return (segments) => segments.map((_, index) => ({ speaker: `Speaker ${index + 1}` }))
      },
    },
    { [file]: `segments:\n${line('a', 'null')}${line('b', 'null')}` },
  )
  await addSpeakers(workspace, 'S01')
  await workspace.jobs.idle()
  const text = await read(file)
  // An earlier speakerError no longer applies once speakers were added, so withSpeakers leaves it
  // out.
  expect(text).not.toContain('speakerError')
  expect(text.match(/speaker: .*|text: .*/g)).toEqual([
    'speaker: Bo',
    'text: corrected',
    'speaker: Speaker 2',
    'text: b',
  ])
})

test('a transcript goes where its Session went meanwhile, and nowhere if that is gone', async () => {
  const sessions = 'studies/onboarding/sessions'
  // Each transcription takes one step from this queue: the first sees its folder renamed, the
  // second sees the Session removed and its id reused.
  const meanwhile: (() => Promise<void>)[] = []
  const file = `${FOLDER}/session.yaml`
  const { workspace, read } = await withProvider(
    {
      async transcribe() {
        await meanwhile.shift()?.()
        return { segments: [{ start: 0, end: 1, text: 'Hi' }] }
      },
    },
    { [file]: `id: S01\nimported: 2026-01-01T00:00:00Z\nrecording: { path: ${tone} }\n` },
  )
  meanwhile.push(
    () => workspace.rename(FOLDER, `${sessions}/ana-b`),
    async () => {
      await workspace.remove(`${sessions}/ana-b`)
      // Same id but another import time, which is how afterHearing knows that this is a different
      // Session.
      await workspace.writeFile(`${sessions}/bo/session.yaml`, 'id: S01\nimported: 2026-02-02\n')
    },
  )
  await transcribeSession(workspace, 'S01')
  await workspace.jobs.idle()
  expect(await read(`${sessions}/ana-b/transcript.yaml`)).toContain('text: Hi')
  const job = await transcribeSession(workspace, 'S01')
  await workspace.jobs.idle()
  // Cancelled and not failed, because the history shows that the Session's file was removed after
  // the job began.
  expect(workspace.jobs.get(job)?.state).toBe('cancelled')
  const names = async (folder: string) => (await workspace.list(folder)).map(({ name }) => name)
  // The removed folder must not come back through a late write, and the new S01 must not receive
  // the other one's transcript.
  expect([await names(sessions), await names(`${sessions}/bo`)]).toEqual([['bo'], ['session.yaml']])
})

test('an import that is taken back ends its transcription, and the next one has its own', async () => {
  const study = 'studies/onboarding'
  // Counts the engine's calls: push returns the new length, so the first call gets 1 and hangs
  // until aborted, and the second gets 2 and answers.
  const heard: string[] = []
  const { workspace } = await temporaryWorkspace({
    files: { [`${study}/study.yaml`]: 'name: Onboarding\n' },
    watch: true,
    services: {
      [TRANSCRIPTION_SERVICE]: {
        id: 'ear/1',
        label: 'Ear',
        locality: 'local',
        // The first one never ends by itself.
        transcribe: (_, { signal }) =>
          heard.push('') > 1
            ? Promise.resolve({ segments: [{ start: 0, end: 1, text: 'Right' }] })
            : new Promise((_resolve, reject) =>
                signal.addEventListener('abort', () => reject('stopped')),
              ),
      } satisfies TranscriptionProvider,
    },
  })
  const input = { study, source: tone, mode: 'copy' }
  const wrong = (await workspace.run('research', 'importSession', input)) as SessionRecord
  // Undoing before the engine was called would leave the hanging first call to the second import.
  await expect.poll(() => heard.length).toBe(1)
  const [entry] = await workspace.history.list()
  expect(await workspace.undo(entry!.id)).toMatchObject({ undone: true })
  const right = (await workspace.run('research', 'importSession', input)) as SessionRecord
  // With id and folder both reused, neither can tell the two imports apart; the import time has
  // to.
  expect([right.id, right.folder]).toEqual([wrong.id, wrong.folder])
  await workspace.jobs.idle()
  const states = workspace.jobs.list().filter(({ kind }) => kind === 'research.transcribe')
  // The second import got its own job instead of joining the first, which was ended by the undo.
  expect(states.map(({ state }) => state)).toEqual(['cancelled', 'done'])
  expect(await workspace.readFile(`${right.folder}/transcript.yaml`)).toContain('text: Right')
})

test('a transcript that came and was corrected meanwhile stays, until the next is asked for', async () => {
  const file = `${FOLDER}/transcript.yaml`
  const theirs = 'segments: [{ start: 0, end: 1, text: Corrected }]\n'
  // `write` is declared below, which works because this function runs only once the job has
  // started.
  const meanwhile = [() => write(file, theirs)]
  const { workspace, read, write } = await withProvider({
    async transcribe() {
      await meanwhile.shift()?.()
      return { segments: [{ start: 0, end: 1, text: 'Hi' }] }
    },
  })
  const job = await transcribeSession(workspace, 'S01')
  await workspace.jobs.idle()
  // There was no transcript at the time of the request, so the one found when saving is newer than
  // the request and is kept.
  expect(await read(file)).toBe(theirs)
  expect(workspace.jobs.logs(job).at(-1)).toContain('It has another transcript by now')
  // This request notes the corrected file as the version to replace. The queue is empty now, so
  // nothing changes meanwhile and the engine's text is written.
  await transcribeSession(workspace, 'S01')
  await workspace.jobs.idle()
  expect(await read(file)).toContain('text: Hi')
})

test('a failed, cancelled or impossible transcription says so and writes nothing', async () => {
  const { workspace } = await withProvider({
    // This engine settles only when its signal aborts, so the job stays active until the test
    // cancels it.
    transcribe: (_, { signal }) =>
      new Promise((_resolve, reject) => signal.addEventListener('abort', () => reject('stopped'))),
  })
  const id = await transcribeSession(workspace, 'S01')
  workspace.jobs.cancel(id)
  await workspace.jobs.idle()
  const { transcription, hasTranscript } = await readSession(workspace, 'S01')
  expect([transcription.state, hasTranscript]).toEqual(['cancelled', false])
  // A cancelled job isn't active, so asking again starts a new one.
  expect(await transcribeSession(workspace, 'S01')).not.toBe(id)
  // Needed before waiting: the job just started would otherwise never end.
  workspace.jobs.cancelAll()
  await workspace.jobs.idle()

  const none = await temporaryWorkspace({
    files: { [`${FOLDER}/session.yaml`]: `name: Ana\nrecording: { path: ${tone} }\n` },
  })
  expect(await transcriptionEngine(none.workspace)).toBeNull()
  // The request itself succeeds without an engine; the lack of one shows up as the job's failure,
  // which the Session then reports.
  await transcribeSession(none.workspace, FOLDER)
  await none.workspace.jobs.idle()
  expect((await readSession(none.workspace, FOLDER)).transcription).toMatchObject({
    state: 'failed',
    error: 'No transcription engine is set up yet. Set one up, then transcribe again.',
  })
  // Here the request itself rejects, since addSpeakers looks for a transcript before it starts a
  // job.
  await expect(addSpeakers(none.workspace, FOLDER)).rejects.toThrow(
    'Ana has no transcript yet. Transcribe it first.',
  )
})

test('lines with bad times fail', () => {
  expect(() => checkSegments([{ start: 5, end: 4.2, text: 'a' }])).toThrow('bad times (5–4.2)')
  // A null item has no times, and Number(undefined) is NaN, which isn't finite.
  expect(() => checkSegments([null])).toThrow('bad times')
  expect(() => checkSegments(undefined)).toThrow('returned no segments')
})
