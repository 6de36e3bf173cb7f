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

await asEngine(async ({ module, model, wav, language, threads }: WordsInput, onProgress) => {
  const { WhisperContext } = createRequire(import.meta.url)(module) as Whisper
  const context = new WhisperContext({ filePath: model, useGpu: true })
  try {
    const { segments, language: heard } = await context.transcribeFile(wav, {
      language,
      maxThreads: threads,
      // It counts beyond 100 when a recording is shorter than its window of 30 seconds.
      onProgress: (percent) => onProgress(Math.min(1, percent / 100)),
    }).promise
    return { segments: segments.map(({ t0, t1, text }) => ({ t0, t1, text })), language: heard }
  } finally {
    // A process that ends with a live context is aborted by the graphics driver.
    await context.release().catch(() => undefined)
  }
})
