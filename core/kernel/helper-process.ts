import { type ChildProcess, fork } from 'node:child_process'
import { existsSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { Worker } from 'node:worker_threads'
import { messageOf, ReadableError } from '../base/errors'
import { endWithParent } from '../system/end-with-parent'
import { JobCancelledError } from './model/errors'
import type { AbortSignalLike } from './model/jobs'

/** Errors lose their class and their code between processes, so both go along. */
type Answer = { result: unknown } | { failure: string; message: string; code?: string }

const IDLE_MS = 30_000

/** What the work needs more memory for than a process can have. */
export class TooLargeError extends ReadableError {
  constructor() {
    super('This is too large for the app.')
  }
}

type AskHelper<Request> = (request: Request, signal?: AbortSignalLike) => Promise<unknown>

/**
 * Has long work done beside the window, by a program that calls `answerRequests`.
 * A thread wouldn't do, as one without memory ends the whole app. Null where the
 * program isn't built: the caller does the work itself.
 */
export function helperProcess<Request extends object>(
  name: string,
  /** Classes of errors that callers tell apart. */
  errors: Record<string, new (message: string) => Error>,
): AskHelper<Request> | null {
  // Beside the built program, or above a chunk of it.
  const program = [`./${name}.js`, `../${name}.js`]
    .map((file) => fileURLToPath(new URL(file, import.meta.url)))
    .find((file) => existsSync(file))
  if (!program) return null
  const idle: ChildProcess[] = []

  function start(file: string): ChildProcess {
    const helper = fork(file, [], {
      execArgv: [],
      serialization: 'advanced',
      stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
    })
    // One that fails while nobody waits for it is none of the program's concern.
    helper.on('error', () => forget(helper))
    helper.on('exit', () => forget(helper))
    return helper
  }

  /** Kept for the next request, without keeping the program running. */
  function rest(helper: ChildProcess): void {
    keepRunning(helper, false)
    idle.push(helper)
    setTimeout(() => forget(helper)?.kill(), IDLE_MS).unref()
  }

  function forget(helper: ChildProcess): ChildProcess | undefined {
    const at = idle.indexOf(helper)
    return at < 0 ? undefined : idle.splice(at, 1)[0]
  }

  return async (request, signal) => {
    const helper = idle.pop() ?? start(program)
    const answer = await ask(helper, request, signal)
    rest(helper)
    if (!('failure' in answer)) return answer.result
    const { failure, message, code } = answer
    if (failure === 'RangeError') throw new TooLargeError() // no text or list can be that long
    const known = errors[failure]
    throw known ? new known(message) : Object.assign(new Error(message), { code })
  }
}

/**
 * The runtime limits what its objects take, but not what a library unpacks into:
 * a PDF of a few MB could fill the whole machine. A busy program can't look itself.
 */
const MEMORY_WATCH = `
  const MOST_BYTES = 4 * 1024 ** 3
  setInterval(() => {
    if (process.memoryUsage.rss() > MOST_BYTES) process.kill(process.pid, 'SIGKILL')
  }, 250)
`

/** The other side: does one request after another. */
export function answerRequests<Request>(work: (request: Request) => unknown): void {
  endWithParent()
  new Worker(MEMORY_WATCH, { eval: true }).unref()
  process.on('message', async (request: Request) => {
    let answer: Answer
    try {
      answer = { result: await work(request) }
    } catch (problem) {
      const { name, code } = Object(problem) as NodeJS.ErrnoException
      answer = { failure: name, message: messageOf(problem), code }
    }
    process.send?.(answer)
  })
}

function ask(helper: ChildProcess, request: object, signal?: AbortSignalLike): Promise<Answer> {
  return new Promise((resolve, reject) => {
    const end = () => {
      helper.off('message', answered).off('error', reject).off('exit', crashed)
      signal?.removeEventListener('abort', cancel)
    }
    const answered = (answer: unknown) => {
      end()
      resolve(answer as Answer)
    }
    const cancel = () => {
      end()
      helper.kill('SIGKILL')
      reject(new JobCancelledError())
    }
    const crashed = () => {
      end()
      reject(new TooLargeError())
    }
    if (signal?.aborted) return cancel()
    signal?.addEventListener('abort', cancel, { once: true })
    keepRunning(helper, true)
    helper.once('message', answered).once('error', reject).once('exit', crashed)
    helper.send(request)
  })
}

/** Whether the program may end before this one has. */
function keepRunning(helper: ChildProcess, isAwaited: boolean): void {
  const wanted = isAwaited ? 'ref' : 'unref'
  helper[wanted]()
  helper.channel?.[wanted]()
}
