import { type ChildProcess, fork } from 'node:child_process'
import { existsSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { ReadableError } from '../../base/errors'
import { basename } from '../../base/text'
import { JobCancelledError } from '../../kernel/model/errors'
import type { AbortSignalLike } from '../../kernel/model/jobs'
import { TranscriptFormatError } from '../../sessions/model/transcript'
import { bareExtension } from '../model/formats'
import { TableFormatError } from '../tables/xlsx-reader'
import { isZip } from '../zip'
import { readHead } from './file-head'
import { SourceFormatError } from './markdown-text'
import type { Reader, Readers } from './readers'

export interface Request {
  reader: Reader
  file: string
}

/** Errors lose their class and their code between processes, so both go along. */
export type Answer = { result: unknown } | { failure: string; message: string; code?: string }

/** A smaller file is read before another process would have started. */
const SMALL_BYTES = 50_000
/** But not these: the PDF library takes long to load, and an archive can unpack to any size. */
const NEVER_QUICK = ['pdf', 'docx', 'xlsx']
const IDLE_MS = 30_000

/** Beside the built program, or above a chunk of it. Code that isn't built has none. */
const program = ['./file-worker.js', '../file-worker.js']
  .map((name) => fileURLToPath(new URL(name, import.meta.url)))
  .find((file) => existsSync(file))

const idle: ChildProcess[] = []

/**
 * Runs a reader on a file without holding up the window: beside it, unless the
 * file is small. A thread wouldn't do, as one without memory ends the whole app.
 */
export async function inBackground<Name extends Reader>(
  reader: Name,
  file: string,
  signal?: AbortSignalLike,
): Promise<Awaited<ReturnType<Readers[Name]>>> {
  type Result = Awaited<ReturnType<Readers[Name]>>
  if (!program || (await isQuick(reader, file))) {
    const { readers } = await import('./readers')
    return readers[reader](file) as Promise<Result>
  }
  const worker = idle.pop() ?? startWorker(program)
  const answer = await ask(worker, { reader, file }, signal)
  rest(worker)
  if ('failure' in answer) throw errorOf(answer, file)
  return answer.result as Result
}

async function isQuick(reader: Reader, file: string): Promise<boolean> {
  // Dropped files come by the hundred.
  if (reader === 'sortFile' || NEVER_QUICK.includes(bareExtension(file))) return false
  // A missing file is for the reader to tell of.
  const found = await readHead(file).catch(() => null)
  return !found || (found.size < SMALL_BYTES && !isZip(found.head))
}

function startWorker(file: string): ChildProcess {
  const worker = fork(file, [], {
    execArgv: [],
    serialization: 'advanced',
    stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
  })
  // One that fails while nobody waits for it is none of the program's concern.
  worker.on('error', () => forget(worker))
  worker.on('exit', () => forget(worker))
  return worker
}

function ask(worker: ChildProcess, request: Request, signal?: AbortSignalLike): Promise<Answer> {
  return new Promise((resolve, reject) => {
    const end = () => {
      worker.off('message', answered).off('error', reject).off('exit', crashed)
      signal?.removeEventListener('abort', cancel)
    }
    const answered = (answer: unknown) => {
      end()
      resolve(answer as Answer)
    }
    const cancel = () => {
      end()
      worker.kill('SIGKILL')
      reject(new JobCancelledError())
    }
    const crashed = () => {
      end()
      reject(tooLarge(request.file))
    }
    if (signal?.aborted) return cancel()
    signal?.addEventListener('abort', cancel, { once: true })
    keepRunning(worker, true)
    worker.once('message', answered).once('error', reject).once('exit', crashed)
    worker.send(request)
  })
}

/** Whether the program may end before this one has. */
function keepRunning(worker: ChildProcess, isAwaited: boolean): void {
  const wanted = isAwaited ? 'ref' : 'unref'
  worker[wanted]()
  worker.channel?.[wanted]()
}

/** Kept for the next file of a drop, without keeping the program running. */
function rest(worker: ChildProcess): void {
  keepRunning(worker, false)
  idle.push(worker)
  setTimeout(() => forget(worker)?.kill(), IDLE_MS).unref()
}

function forget(worker: ChildProcess): ChildProcess | undefined {
  const at = idle.indexOf(worker)
  return at < 0 ? undefined : idle.splice(at, 1)[0]
}

const ERRORS = { SourceFormatError, TableFormatError, TranscriptFormatError }

const tooLarge = (file: string) =>
  new ReadableError(`${basename(file)} is too large for this app to read.`)

function errorOf(
  { failure, message, code }: Extract<Answer, { failure: string }>,
  file: string,
): Error {
  if (failure === 'RangeError') return tooLarge(file) // no text or list can be that long
  const known = ERRORS[failure as keyof typeof ERRORS]
  return known ? new known(message) : Object.assign(new Error(message), { code })
}
