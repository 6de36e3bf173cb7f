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

/** Comes before the answer. */
const BEGUN = 'begun'

const IDLE_MS = 30_000

/** The work needs more memory than a process can have. */
class TooLargeError extends Error {}

/** No text or list can be that long. */
const isTooLarge = (problem: unknown): boolean =>
  problem instanceof TooLargeError || problem instanceof RangeError

// biome-ignore lint/suspicious/noExplicitAny: tasks take what they like
type Tasks = Record<string, (...args: any[]) => unknown>

interface Request {
  task: string
  args: unknown[]
}

interface Work<Table> {
  /** Imported only when needed: programs that never ask for this work start sooner. */
  tasks: () => Promise<Table>
  /** Whether the work takes less time than asking another process. */
  isQuick(args: unknown[], task: keyof Table): boolean | Promise<boolean>
  /** Classes of errors that callers tell apart. */
  errors?: Record<string, new (message: string) => Error>
  /** How long a task may take, from when the program beside this one has come up. */
  limits?: Partial<Record<keyof Table, number>>
  /** What to say when there isn't enough memory. */
  tooLarge?(args: unknown[]): string
}

/** Does a task of the table. A signal after its arguments cancels it. */
type DoTask<Table extends Tasks> = <Name extends keyof Table & string>(
  task: Name,
  ...args: [...Parameters<Table[Name]>, signal?: AbortSignalLike]
) => Promise<Awaited<ReturnType<Table[Name]>>>

/**
 * Has a table of tasks done without holding up the window: by the program `name` beside
 * it, which hands the same table to `answerTasks`, or here when it is quick.
 */
export function helperProcess<Table extends Tasks>(
  name: string,
  {
    tasks,
    isQuick,
    errors = {},
    limits = {},
    tooLarge = () => 'This is too large for the app.',
  }: Work<Table>,
): DoTask<Table> {
  const ask = startHelpers(name, errors)
  return async (task, ...given) => {
    const signal = given.find(isSignal)
    const args = given.filter((arg) => !isSignal(arg))
    try {
      const isHere = !ask || (await isQuick(args, task))
      return (await (isHere
        ? (
            await tasks()
          )[task]!(...args)
        : ask({ task, args }, signal, limits[task]))) as never
    } catch (problem) {
      throw isTooLarge(problem) ? new ReadableError(tooLarge(args), { cause: problem }) : problem
    }
  }
}

const isSignal = (value: unknown): value is AbortSignalLike =>
  typeof value === 'object' && value !== null && 'aborted' in value && 'addEventListener' in value

/**
 * A thread wouldn't do, as one without memory ends the whole app. Null where the
 * program isn't built.
 */
function startHelpers(
  name: string,
  errors: NonNullable<Work<Tasks>['errors']>,
): ((request: Request, signal?: AbortSignalLike, limitMs?: number) => Promise<unknown>) | null {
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

  return async (request, signal, limitMs) => {
    const helper = idle.pop() ?? start(program)
    const answer = await askHelper(helper, request, signal, limitMs)
    rest(helper)
    if (!('failure' in answer)) return answer.result
    const { failure, message, code } = answer
    if (failure === 'RangeError') throw new TooLargeError()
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

/** The other side: does one task after another. */
export function answerTasks(tasks: Tasks): void {
  endWithParent()
  new Worker(MEMORY_WATCH, { eval: true }).unref()
  process.on('message', async ({ task, args }: Request) => {
    process.send?.(BEGUN)
    let answer: Answer
    try {
      answer = { result: await tasks[task]!(...args) }
    } catch (problem) {
      const { name, code } = Object(problem) as NodeJS.ErrnoException
      answer = { failure: name, message: messageOf(problem), code }
    }
    process.send?.(answer)
  })
}

function askHelper(
  helper: ChildProcess,
  request: Request,
  signal?: AbortSignalLike,
  limitMs?: number,
): Promise<Answer> {
  return new Promise((resolve, reject) => {
    let limit: NodeJS.Timeout | undefined
    const end = () => {
      clearTimeout(limit)
      helper.off('message', answered).off('error', reject).off('exit', crashed)
      signal?.removeEventListener('abort', cancel)
    }
    const answered = (answer: unknown) => {
      if (answer === BEGUN) {
        if (limitMs) limit = setTimeout(cancel, limitMs)
        return
      }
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
    helper.on('message', answered).once('error', reject).once('exit', crashed)
    helper.send(request)
  })
}

/** Whether the program may end before this one has. */
function keepRunning(helper: ChildProcess, isAwaited: boolean): void {
  const wanted = isAwaited ? 'ref' : 'unref'
  helper[wanted]()
  helper.channel?.[wanted]()
}
