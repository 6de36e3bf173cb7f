/*
 * Takes the whole way once, with the real engine libraries: tiny models come from a local server,
 * ffmpeg makes the recording, and a workspace runs the jobs. The first job downloads the models
 * and transcribes, which gives no words with this speech model. The test then writes a transcript
 * by hand, and the second job has to name its speakers by voice.
 */
import { createHash } from 'node:crypto'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import type { Workspace } from '../../core/kernel/model/workspace'
import { runFfmpeg } from '../../core/sessions/media/ffmpeg'
import { TRANSCRIPTION_SERVICE } from '../../core/sessions/transcription/transcription-service'
import { builtEngines } from '../../test/built-engines'
import { temporaryFolder, temporaryWorkspace } from '../../test/temporary-workspace'
import {
  silentSpeechModel,
  spectrumEmbeddingModel,
  toneSegmentationModel,
} from '../../test/tiny-models'
import { speakerEngine, wordsEngine } from './engines'
import { localTranscriptionProvider } from './local-provider'
import { ModelStore } from './model-store'
import type { Model } from './model-table'

/** Serves files as the model hub does, and gives their table. */
async function published<Name extends string>(
  files: Record<Name, Buffer>,
): Promise<Record<Name, Model>> {
  // The path without its slash is the key in `files`, the same name that the table puts into the
  // address.
  const server = createServer(({ url = '' }, response) => response.end(files[url.slice(1) as Name]))
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  onTestFinished(() => void server.close())
  const { port } = server.address() as AddressInfo
  const table = Object.entries<Buffer>(files).map(([file, content]) => [
    file,
    {
      file,
      label: file,
      url: `http://127.0.0.1:${port}/${file}`,
      sha256: createHash('sha256').update(content).digest('hex'),
      bytes: content.length,
    },
  ])
  return Object.fromEntries(table)
}

/**
 * The command gives back a job's id, so the outcome can be read only after the queue has come to
 * rest.
 */
async function runJob(workspace: Workspace, command: string): Promise<string[]> {
  const job = (await workspace.run('research', command, 'S01')) as string
  await workspace.jobs.idle()
  expect(workspace.jobs.get(job)).toMatchObject({ state: 'done', error: null })
  return workspace.jobs.logs(job)
}

test('the real engines hear a recording and tell its voices apart, models downloaded', async () => {
  const { speech, segmentation, embedding } = await published({
    speech: silentSpeechModel(),
    segmentation: toneSegmentationModel(),
    embedding: spectrumEmbeddingModel(),
  })
  const folder = await temporaryFolder('transcription')
  const built = await builtEngines()
  const provider = localTranscriptionProvider({
    models: new ModelStore(join(folder, 'models')),
    tables: { speech, voices: { segmentation, embedding } },
    engines: {
      // Keeps the library that the app itself would load and replaces only the engine's script by
      // the built one.
      words: () => ({ ...wordsEngine(), file: built.words }),
      speakers: () => ({ ...speakerEngine(), file: built.speakers }),
    },
  })
  // A low voice for four seconds, a high one for five, and the low one again.
  const talk = join(folder, 'talk.mp4')
  // The voices change at 4 and at 9 seconds, and the recording ends at 13.
  const voices = ['f=300:d=4', 'f=2000:d=5', 'f=300:d=4'].flatMap((tone) => [
    ...['-f', 'lavfi', '-i', `sine=${tone}`],
  ])
  const inTurn = ['-filter_complex', '[0][1][2]concat=n=3:v=0:a=1']
  expect((await runFfmpeg([...voices, ...inTurn, talk])).code).toBe(0)

  const session = 'studies/onboarding/sessions/ana'
  const { workspace, read, write } = await temporaryWorkspace({
    files: { [`${session}/session.yaml`]: `id: S01\nrecording: { path: ${talk} }\n` },
    services: { [TRANSCRIPTION_SERVICE]: provider },
  })
  // Nothing has been downloaded yet, so all three models count.
  expect(await workspace.run('research', 'transcriptionEngine')).toEqual({
    label: 'On this machine (whisper.cpp)',
    locality: 'local',
    downloadBytes: speech.bytes + segmentation.bytes + embedding.bytes,
  })
  const logs = await runJob(workspace, 'transcribeSession')
  // The speakers are searched for even though no words turn up, so the log names two of them
  // beside an empty transcript.
  expect(logs).toContain('Found 2 speakers')
  expect(await read(`${session}/transcript.yaml`)).toMatch(
    /provider: whisper.cpp\/large-v3-turbo\nlanguage: \w+\ncreated: .*\nsegments: \[\]\n$/,
  )

  const line = (start: number, end: number) =>
    `  - { start: ${start}, end: ${end}, text: words, speaker: null }\n`
  // Each line lies within one tone: 0.5 to 3 in the first, 4.5 to 8.5 in the second, 9.5 to 12 in
  // the third. The first and last share a pitch and must get the same name.
  const lines = line(0.5, 3) + line(4.5, 8.5) + line(9.5, 12)
  await write(`${session}/transcript.yaml`, `segments:\n${lines}`)
  await runJob(workspace, 'addSpeakers')
  expect((await read(`${session}/transcript.yaml`)).match(/Speaker \d/g)).toEqual([
    'Speaker 1',
    'Speaker 2',
    'Speaker 1',
  ])
})

// Platform and release are passed in, so this runs on any system. Darwin 23 is macOS 14, one below
// what is needed.
test('a Mac whose system is too old for the speech library is told so', () => {
  expect(() => wordsEngine('darwin', '23.6.0')).toThrow('needs macOS 15')
})
