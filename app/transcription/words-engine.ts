import { createRequire } from 'node:module'
import { asEngine } from './engine-child'
import type { RecognisedWords, WordsInput } from './engine-messages'

/** The parts of the whisper.cpp binding that are used here. */
interface Whisper {
  WhisperContext: new (options: {
    filePath: string
    useGpu: boolean
  }) => {
    transcribeFile(
      wav: string,
      options: { language: string; maxThreads: number; onProgress(percent: number): void },
    ): { promise: Promise<RecognisedWords> }
    release(): Promise<void>
  }
}

/**
 * The library never ends when the last report of its progress is taken at the very moment in which
 * its work is done: one run in forty on a busy machine. So each report takes longer than that moment.
 */
const REPORT_MS = 100
const pause = () => Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, REPORT_MS)

await asEngine(async ({ module, model, wav, language, threads }: WordsInput, onProgress) => {
  const { WhisperContext } = createRequire(import.meta.url)(module) as Whisper
  const context = new WhisperContext({ filePath: model, useGpu: true })
  try {
    const { segments, language: heard } = await context.transcribeFile(wav, {
      language,
      maxThreads: threads,
      onProgress: (percent) => {
        // It counts beyond 100 when a recording is shorter than its window of 30 seconds.
        onProgress(Math.min(1, percent / 100))
        pause()
      },
    }).promise
    return { segments: segments.map(({ t0, t1, text }) => ({ t0, t1, text })), language: heard }
  } finally {
    // A process that ends with a live context is aborted by the graphics driver.
    await context.release().catch(() => undefined)
  }
})
