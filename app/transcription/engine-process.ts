/*
 * Forks an engine, hands it its input through an environment variable and turns its messages, its
 * end and its error output into one promise. Messages only note an outcome; the promise is settled
 * in `end`, once the process has closed or failed to start. Cancelling and the time limit both
 * kill the child and leave it to `end` to tell which it was.
 */
import { fork } from 'node:child_process'
import { dirname, join } from 'node:path'
import { JobCancelledError } from '../../core/kernel/model/errors'
import { TranscriptionError } from '../../core/sessions/model/errors'
import { ENGINE_INPUT, type EngineMessage } from './engine-messages'

/** The engine took longer than it was given. */
export class EngineTimeoutError extends Error {}

const ERROR_TAIL = 4000
/** What the engines write about themselves. */
const OWN_LOG = /^(whisper_|ggml_|read_audio)/

type Outcome = { result: unknown } | { failure: Error }

/** Runs an engine as a process of its own, which cancelling or its time limit (ms) kills. */
export function runEngine<Result>(
  file: string,
  input: object,
  signal: AbortSignal,
  onProgress: (fraction: number) => void,
  limit?: number,
): Promise<Result> {
  return new Promise((resolve, reject) => {
    // The empty `execArgv` keeps the app's own Node flags from the child, which would otherwise
    // inherit them.
    const child = fork(file, [], {
      env: { ...process.env, ...withLibraries(file), [ENGINE_INPUT]: JSON.stringify(input) },
      execArgv: [],
      stdio: ['ignore', 'ignore', 'pipe', 'ipc'],
    })
    let outcome: Outcome | undefined
    let errors = ''
    let isLate = false
    const kill = () => child.kill('SIGKILL')
    const expire = () => {
      isLate = true
      kill()
    }
    const timer = limit === undefined ? undefined : setTimeout(expire, limit)
    signal.addEventListener('abort', kill, { once: true })
    // A signal that was aborted earlier fires no event any more, so the listener alone would miss
    // it.
    if (signal.aborted) kill()

    child.stderr?.on('data', (text) => {
      // Keeps the end of the text, where the reason for a crash tends to stand, and bounds the
      // memory.
      errors = (errors + text).slice(-ERROR_TAIL)
    })
    child.on('message', (message: EngineMessage) => {
      if ('progress' in message) onProgress(message.progress)
      else if ('error' in message)
        outcome = { failure: new TranscriptionError('failed', message.error) }
      else outcome = message
    })
    // The order matters: cancelling wins even over a finished result, but a result that came just
    // before the limit still counts.
    const end = (code: number | null, killedBy: string | null) => {
      clearTimeout(timer)
      signal.removeEventListener('abort', kill)
      if (signal.aborted) reject(new JobCancelledError())
      else if (isLate && !outcome) reject(new EngineTimeoutError())
      else if (!outcome) reject(stopped(killedBy ?? `exit ${code}`, errors))
      else if ('result' in outcome) resolve(outcome.result as Result)
      else reject(outcome.failure)
    }
    child.on('error', ({ message }) => {
      const text = `The transcription engine could not start: ${message}`
      outcome ??= { failure: new TranscriptionError('failed', text) }
      // Without a pid the process never started, so this doesn't wait for `close`. A second call
      // would do no harm, as a promise settles once.
      if (child.pid === undefined) end(null, null)
    })
    // `close` comes after the error output has ended, while `exit` may come before its last lines.
    child.on('close', end)
  })
}

/** A package brings what its engines need and not every Linux has. */
function withLibraries(file: string): NodeJS.ProcessEnv {
  // For an engine at `/app/engines/words.js` this is `/app/resources/libraries`.
  const brought = join(dirname(file), '../resources/libraries')
  const { LD_LIBRARY_PATH: others } = process.env
  // The brought folder stands first, so its libraries are found before others of the same name.
  return { LD_LIBRARY_PATH: others ? `${brought}:${others}` : brought }
}

function stopped(how: string, errors: string): TranscriptionError {
  const lines = errors.trim().split('\n')
  // The last line that is neither blank nor the engines' own log, such as one starting with
  // `ggml_`.
  const last = lines.filter((line) => line.trim() && !OWN_LOG.test(line)).at(-1)
  return new TranscriptionError(
    'failed',
    `The transcription engine stopped unexpectedly (${how})${last ? `: ${last}` : '.'}`,
  )
}
