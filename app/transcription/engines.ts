/*
 * Finds the engines for this machine and runs them on a recording, one for the words and one for
 * who speaks. Each engine is passed as a function, so that it is looked up only when it is needed.
 * The two differ in how they fail: `findWords` throws, while `findSpeakers` turns a failed engine
 * into an `error` value, so the words can be kept without it.
 */
import { createRequire } from 'node:module'
import { release } from 'node:os'
import { messageOf } from '../../core/base/errors'
import { TranscriptionError } from '../../core/sessions/model/errors'
import type { SpeakerTurn } from '../../core/sessions/model/speaker-groups'
import type {
  TranscriptionContext,
  TranscriptionMedia,
} from '../../core/sessions/transcription/transcription-service'
import { ownProgram } from '../../core/system/own-program'
import { formatMinutes, threads } from './engine-limits'
import type { RecognisedWords, SpeakersInput, WordsInput } from './engine-messages'
import { EngineTimeoutError, runEngine } from './engine-process'

/** A program of ours and the native library it loads. */
export interface Engine {
  file: string
  module: string
}

type OnProgress = (fraction: number) => void

/**
 * Gives back a function, so a missing library raises its error when the engine is asked for, not
 * when this module loads.
 */
const appEngine = (program: string, library: string) => (): Engine => {
  try {
    // Only finds the library's path; loading it is left to the engine's own process.
    const module = createRequire(import.meta.url).resolve(library)
    return { file: ownProgram(program), module }
  } catch {
    throw new TranscriptionError(
      'failed',
      `Transcription on this machine isn't made for its system (${process.platform}, ${process.arch}). Import a transcript made elsewhere instead.`,
    )
  }
}

const whisper = appEngine(
  'words-engine',
  `@fugood/node-whisper-${process.platform}-${process.arch}`,
)

/** The kernel of macOS 15, which the speech library was made for. */
const OLDEST_DARWIN = 24

export function wordsEngine(system = process.platform, kernel = release()): Engine {
  // A kernel release of `23.6.0` gives 23 and is refused; `24.0.0` passes. Other systems skip the
  // check.
  if (system === 'darwin' && Number.parseInt(kernel, 10) < OLDEST_DARWIN)
    throw new TranscriptionError(
      'failed',
      'Transcription on this Mac needs macOS 15. Update macOS, or import a transcript made elsewhere.',
    )
  return whisper()
}

export const speakerEngine = appEngine('speaker-engine', 'sherpa-onnx-node')

export async function findWords(
  engine: () => Engine,
  speech: { model: string; language: string },
  { wav }: TranscriptionMedia,
  { signal, log }: TranscriptionContext,
  onProgress: OnProgress,
): Promise<RecognisedWords> {
  // Comes before `wav()`, so a machine without an engine fails before the audio is asked for.
  const { file, module } = engine()
  const input: WordsInput = { module, ...speech, wav: await wav(), threads: threads().words }
  // No time limit is given, so only cancelling stops this engine early.
  const words = await runEngine<RecognisedWords>(file, input, signal, onProgress)
  const heard = words.language ? ` (${words.language})` : ''
  log(`Transcribed ${words.segments.length} segments${heard}`)
  return words
}

/** Who speaks when, or why nobody can tell: words without speakers are still worth having. */
export type FoundSpeakers = { turns: SpeakerTurn[] } | { error: string }

export async function findSpeakers(
  engine: () => Engine,
  voices: { segmentation: string; embedding: string; limit: number },
  { speakers: count, wav }: TranscriptionMedia,
  { signal, log }: TranscriptionContext,
  onProgress: OnProgress,
): Promise<FoundSpeakers> {
  const { segmentation, embedding, limit } = voices
  // Stands outside the `try`: audio that can't be had is a failure of the job, not of telling
  // speakers apart.
  const path = await wav()
  // With 8 processors the engines share 4 threads: 1 for the words and 3 for the speakers.
  const given = { segmentation, embedding, wav: path, threads: threads().speakers, count }
  try {
    // Inside the `try`, so a missing speaker library costs the speakers only, not the transcript.
    const { file, module } = engine()
    const input: SpeakersInput = { module, ...given }
    const turns = await runEngine<SpeakerTurn[]>(file, input, signal, onProgress, limit)
    // Counts speakers, not turns: turns by A, B and A again make 2.
    const found = new Set(turns.map(({ speaker }) => speaker)).size
    log(`Found ${found} speakers${count ? ` (${count} expected)` : ''}`)
    return { turns }
  } catch (problem) {
    // Cancelling has to end the job, so it must not become an `error` value like the other
    // problems.
    if (signal.aborted) throw problem
    if (problem instanceof EngineTimeoutError) {
      // The limit is in milliseconds: 300000 is told as 5 minutes.
      const minutes = formatMinutes(limit)
      log(`Telling speakers apart took longer than ${minutes}; stopped it`)
      return {
        error: `Telling the speakers apart took longer than ${minutes}, so it was stopped.`,
      }
    }
    log(`Speakers could not be told apart: ${messageOf(problem)}`)
    return { error: `The speakers couldn't be told apart (${messageOf(problem)}).` }
  }
}
