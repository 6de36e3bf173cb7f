import { createHash } from 'node:crypto'
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { beforeAll, expect, test } from 'vitest'
import type { TranscriptionContext } from '../../core/sessions/transcription/transcription-service'
import { builtEngines } from '../../test/built-engines'
import { temporaryFolder } from '../../test/temporary-workspace'
import { formatMinutes, speakerTimeLimit, threads } from './engine-limits'
import { runEngine } from './engine-process'
import { localTranscriptionProvider, type ProviderOptions } from './local-provider'
import { ModelStore } from './model-store'
import type { Model } from './model-table'

/** Stands in for whisper.cpp: a line for each speaker, or what its model's name asks for. */
const WHISPER = `
exports.WhisperContext = class {
  constructor({ filePath }) { this.model = filePath }
  transcribeFile(wav, { language, maxThreads, onProgress }) {
    onProgress(50); onProgress(2013)
    if (this.model.endsWith('stuck')) return { promise: new Promise(() => setInterval(() => {}, 1000)) }
    if (this.model.endsWith('silent')) return { promise: new Promise(() => {}) }
    if (this.model.endsWith('broken')) return { promise: Promise.reject(new Error('no memory')) }
    const line = (t0, t1, text) => ({ t0, t1, text })
    return { promise: Promise.resolve({ language: 'sv',
      segments: [line(0, 1000, ' Hej ' + language), line(1000, 2500, 'Hello'), line(2500, 3000, 'Hej')] }) }
  }
  async release() { console.error('whisper_ released') }
}`

/** Stands in for sherpa-onnx: the first second is one voice, the rest another. */
const SHERPA = `
exports.OfflineSpeakerDiarization = class {
  constructor(config) { this.handle = config }
}
exports.SpeakerEmbeddingExtractor = class {
  createStream() { return { acceptWaveform(wave) { this.wave = wave }, inputFinished() {} } }
  isReady() { return true }
  compute({ wave }) { return wave.samples[0] > 0 ? [1, 0] : [0, 1] }
}`

/**
 * For a model named `stuck` it spins without ever yielding, so the search cannot end by itself.
 * Otherwise it reports one of two steps and gives three turns that change voice at 1 and at 2.5
 * seconds.
 */
const SHERPA_ADDON = `
exports.offlineSpeakerDiarizationProcessAsync = async (config, samples, onProgress) => {
  if (config.segmentation.pyannote.model.endsWith('stuck')) for (;;);
  onProgress(1, 2)
  return [{ start: 0, end: 1, speaker: 0 }, { start: 1, end: 2.5, speaker: 1 }, { start: 2.5, end: 3, speaker: 0 }]
}`

const CONTENT = 'weights'
/**
 * The store looks only at a file's size to see whether it has a model, so seven bytes of content
 * are enough and the address is never asked.
 */
const model = (file: string): Model => ({
  file,
  label: file,
  url: 'http://127.0.0.1:1/',
  sha256: createHash('sha256').update(CONTENT).digest('hex'),
  bytes: CONTENT.length,
})

let folder: string
let built: Awaited<ReturnType<typeof builtEngines>>
beforeAll(async () => {
  folder = await temporaryFolder('libraries')
  built = await builtEngines()
  await writeFile(join(folder, 'whisper.cjs'), WHISPER)
  await writeFile(join(folder, 'sherpa.cjs'), SHERPA)
  await writeFile(join(folder, 'addon.js'), SHERPA_ADDON)
  // Loud for a second, then the other way round for one and a half, then loud again.
  const wav = Buffer.alloc(44 + 3 * 32_000)
  // Of the 44 header bytes only the chunk names and lengths are filled in. The samples behind them
  // take 96,000 bytes: three seconds of 16,000 samples, two bytes each.
  wav.write('RIFF....WAVEfmt ', 'latin1')
  wav.writeUInt32LE(16, 16)
  wav.write('data', 36, 'latin1')
  wav.writeUInt32LE(wav.length - 44, 40)
  for (let i = 0; i < 48_000; i++)
    wav.writeInt16LE(i < 16_000 || i >= 40_000 ? 9000 : -9000, 44 + i * 2)
  await writeFile(join(folder, 'audio.wav'), wav)
})

async function provider(
  speech = 'speech',
  voices = 'voices',
  options: Partial<ProviderOptions> = {},
) {
  const models = new ModelStore(await temporaryFolder('models'))
  const tables = {
    speech: model(speech),
    voices: { segmentation: model(voices), embedding: model('embedding') },
  }
  await mkdir(models.dir, { recursive: true })
  for (const each of [tables.speech, tables.voices.segmentation, tables.voices.embedding])
    await writeFile(models.path(each), CONTENT)
  return localTranscriptionProvider({
    models,
    tables,
    engines: {
      words: () => ({ file: built.words, module: join(folder, 'whisper.cjs') }),
      speakers: () => ({ file: built.speakers, module: join(folder, 'sherpa.cjs') }),
    },
    ...options,
  })
}

const media = () => ({
  path: '/talk.mp4',
  duration: 3,
  speakers: 2,
  wav: async () => join(folder, 'audio.wav'),
})

function context(signal = new AbortController().signal) {
  const seen: (number | null)[] = []
  const logged: string[] = []
  const given: TranscriptionContext = {
    signal,
    progress: (fraction) => seen.push(fraction),
    log: (line) => logged.push(line),
  }
  return { given, seen, logged }
}

test('words and speakers come from two engines and meet in one transcript', async () => {
  const local = await provider()
  // Nothing is missing, and the provider gives null rather than 0 for that.
  expect(await local.setup?.()).toEqual({ downloadBytes: null })
  const { given, seen, logged } = context()
  expect(await local.transcribe(media(), given)).toEqual({
    language: 'sv',
    speakerError: undefined,
    segments: [
      { start: 0, end: 1, speaker: 'Speaker 1', text: ' Hej auto' },
      { start: 1, end: 2.5, speaker: 'Speaker 2', text: 'Hello' },
      { start: 2.5, end: 3, speaker: 'Speaker 1', text: 'Hej' },
    ],
  })
  expect(Math.max(...seen.map(Number))).toBeLessThanOrEqual(1)
  expect(logged).toContain('Transcribed 3 segments (sv)')
  expect(logged).toContain('Found 2 speakers (2 expected)')

  const labels = (await local.addSpeakers?.(media(), given))?.([
    { start: 1.2, end: 2, speaker: null, text: 'Hello' },
  ])
  // The line lies wholly within the second voice's turn and still gets the number 1, so the
  // numbers do not come from the engine's own index.
  expect(labels).toMatchObject([{ speaker: 'Speaker 1' }])
  // Only `addSpeakers` passes this fraction on as it is. While transcribing it would add no more
  // than 0.2 × 0.425 = 0.085 to the bar.
  expect(seen).toContain(0.425) // half of the turns were found
})

test('words stay when the speakers cannot be told apart in time', async () => {
  const local = await provider('speech', 'stuck', { speakerTimeLimit: () => 300 })
  const result = await local.transcribe(media(), context().given)
  // Running out of time costs only the names here. `addSpeakers` has no words to save, so below it
  // rejects instead.
  expect(result.segments.map(({ speaker }) => speaker)).toEqual([null, null, null])
  expect(result.speakerError).toMatch(
    /^Telling the speakers apart took longer than \d minutes?, so/,
  )
  await expect(local.addSpeakers?.(media(), context().given)).rejects.toThrow('so it was stopped.')
})

test('a broken engine fails the job, and cancelling kills a stuck one', async () => {
  const broken = await provider('broken')
  await expect(broken.transcribe(media(), context().given)).rejects.toThrow('no memory')

  // Nothing keeps this process alive while it waits for its promise, so Node ends it with 13, the
  // code for a top-level await that never settles. The interval of the `stuck` model holds its
  // process open, which is why that one has to be cancelled.
  const silent = await provider('silent')
  await expect(silent.transcribe(media(), context().given)).rejects.toThrow(
    'stopped unexpectedly (exit 13)',
  )

  const stuck = await provider('stuck')
  const cancel = new AbortController()
  const { given, seen } = context(cancel.signal)
  const hearing = stuck.transcribe(media(), given)
  // Skips the 0 reported at the start. A higher fraction shows that an engine is at work, so the
  // abort meets a running process.
  while (!seen.some(Boolean)) await new Promise((resolve) => setTimeout(resolve, 10))
  cancel.abort()
  await expect(hearing).rejects.toThrow('Cancelled')
})

// The case that writes to stderr exits from the callback of the write, so that the text is out
// before the process ends. Its last line is not the one the message must start with.
test.each([
  ['process.exit(3)', 'stopped unexpectedly (exit 3).'],
  [
    `process.stderr.write('out of luck\\nggml_init: CPU\\n', () => process.exit(3))`,
    'stopped unexpectedly (exit 3): out of luck',
  ],
  [`process.kill(process.pid, 'SIGKILL')`, 'stopped unexpectedly (SIGKILL).'],
  [`process.send({ error: 'bad model' })`, 'bad model'],
])('an engine that does %s', async (code, message) => {
  const file = join(await temporaryFolder('engine'), 'engine.cjs')
  await writeFile(file, `${code}\nif (process.channel) process.disconnect()`)
  const { signal } = new AbortController()
  await expect(runEngine(file, {}, signal, () => undefined)).rejects.toThrow(message)
})

test('engines share half of the machine, and speakers as much time as the recording', () => {
  // Both shares together make half of the processors, rounded down: 15 give 2 + 5 = 7. With 64 the
  // shares stop at 3 and 5.
  const shares = [4, 7, 9, 11, 13, 15, 64].map((processors) => threads(processors))
  expect(shares.map(({ words, speakers }) => `${words}+${speakers}`).join(' ')).toBe(
    '1+1 1+2 1+3 2+3 2+4 2+5 3+5',
  )
  // 7200 seconds give their own 120 minutes, 120 seconds are raised to 5 minutes, and an unknown
  // duration gets 60.
  expect([7200, 120, null].map((duration) => formatMinutes(speakerTimeLimit(duration)))).toEqual([
    '120 minutes',
    '5 minutes',
    '60 minutes',
  ])
})
