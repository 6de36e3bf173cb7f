import { createHash, type Hash } from 'node:crypto'
import { type FileHandle, mkdir, open, rename, rm, stat } from 'node:fs/promises'
import { dirname } from 'node:path'
import { ReadableError } from '../core/base/errors'
import { formatBytes } from '../core/base/text'
import { ensureSpace } from '../core/sessions/media/disk-space'
import { isDiskFull, outOfDisk } from '../core/sessions/model/disk-full'
import { streamFile } from '../core/system/read-file'

/** What is fetched, and what tells that it arrived whole. */
export interface Wanted {
  url: string
  /** In the middle of a sentence, after “the”. */
  label: string
  bytes: number
  sha256?: string
  sha512?: string
}

export class DownloadError extends ReadableError {
  constructor(
    readonly code: 'refused' | 'unreachable' | 'damaged',
    message: string,
    options?: { cause?: unknown },
  ) {
    super(message, options)
  }
}

/** Bytes, those of an earlier attempt included. */
export interface DownloadProgress {
  received: number
  total: number
}

export type OnDownload = (progress: DownloadProgress) => void

const REPORT_MS = 200
/** A server that sends nothing for so long sends nothing more. */
export const SILENCE_MS = 60_000

/**
 * Downloads a file to `path`. What arrived stays in a `.part` file when the
 * download breaks off, and the next attempt goes on from there.
 */
export async function downloadFile(
  wanted: Wanted,
  path: string,
  get: typeof fetch,
  signal: AbortSignal,
  onProgress: OnDownload,
): Promise<string> {
  const folder = dirname(path)
  const part = `${path}.part`
  await mkdir(folder, { recursive: true })
  let have = (await stat(part).catch(() => null))?.size ?? 0
  const startAnew = async () => {
    await rm(part, { force: true })
    have = 0
  }
  if (have > wanted.bytes) await startAnew()
  await ensureSpace(folder, wanted.bytes - have, `Downloading the ${wanted.label}`)

  const silence = new AbortController()
  const patience = setTimeout(
    () => silence.abort(new Error('the server has fallen silent')),
    SILENCE_MS,
  ).unref()
  const heard = () => void patience.refresh()
  const answer = await request(wanted, have, get, signal, silence.signal)
  const isWhole = answer.status === 416 && have === wanted.bytes
  if (answer.status === 200 && have > 0) await startAnew()
  if (!isWhole && answer.status !== 200 && answer.status !== 206) {
    throw new DownloadError(
      'refused',
      `Could not download the ${wanted.label}: the server answered ${answer.status}. Try again later.`,
    )
  }
  const digest = createHash(wanted.sha512 ? 'sha512' : 'sha256')
  if (have > 0)
    for await (const piece of await streamFile(part)) {
      digest.update(piece)
      heard() // Nobody listens to the server meanwhile.
    }
  const file = await open(part, have > 0 ? 'a' : 'w')
  try {
    const total = wanted.bytes
    heard()
    const stop = AbortSignal.any([signal, silence.signal])
    if (!isWhole) await receive(answer, { file, digest, have, total, stop, heard, onProgress })
  } catch (problem) {
    if (signal.aborted) throw problem
    if (isDiskFull(problem)) throw outOfDisk(undefined, problem)
    throw new DownloadError(
      'unreachable',
      `The download of the ${wanted.label} broke off: ${reason(problem)}. Try again; it continues where it stopped.`,
      { cause: problem },
    )
  } finally {
    await file.close()
  }
  if (digest.digest('hex') !== (wanted.sha512 ?? wanted.sha256)) {
    await rm(part, { force: true })
    throw new DownloadError(
      'damaged',
      `The downloaded ${wanted.label} is damaged (checksum mismatch). Try again.`,
    )
  }
  await rename(part, path)
  return path
}

async function request(
  { url, label, bytes }: Wanted,
  have: number,
  get: typeof fetch,
  signal: AbortSignal,
  silence: AbortSignal,
): Promise<Response> {
  try {
    return await get(url, {
      signal: AbortSignal.any([signal, silence]),
      headers: have > 0 ? { range: `bytes=${have}-` } : {},
    })
  } catch (problem) {
    if (signal.aborted) throw problem
    throw new DownloadError(
      'unreachable',
      `Could not download the ${label} (${formatBytes(bytes)}): ${reason(problem)}. Check the internet connection and try again.`,
      { cause: problem },
    )
  }
}

interface Receiver {
  file: FileHandle
  digest: Hash
  have: number
  total: number
  stop: AbortSignal
  /** Something came. */
  heard(): void
  onProgress: OnDownload
}

async function receive({ body }: Response, receiver: Receiver) {
  const { file, digest, have, total, stop, heard, onProgress } = receiver
  let received = have
  let reported = 0
  for await (const piece of piecesUntil(stop, body)) {
    heard()
    await file.writeFile(piece)
    digest.update(piece)
    received += piece.length
    // It can't be what was wanted, and mustn't fill the disk.
    if (received > total) break
    if (Date.now() - reported > REPORT_MS) {
      reported = Date.now()
      onProgress({ received, total })
    }
  }
  onProgress({ received, total })
}

/** A body that is stopped right before its end neither ends nor fails by itself. */
async function* piecesUntil(
  stop: AbortSignal,
  body: Response['body'],
): AsyncGenerator<Uint8Array<ArrayBuffer>> {
  const reader = body?.getReader()
  // Raced against the signal instead, each piece would stay in memory: gigabytes of a model.
  const cancel = () => void reader?.cancel().catch(() => undefined)
  stop.addEventListener('abort', cancel, { once: true })
  try {
    for (;;) {
      const next = await reader?.read()
      stop.throwIfAborted()
      if (!next || next.done) return
      yield next.value
    }
  } finally {
    stop.removeEventListener('abort', cancel)
    cancel()
  }
}

/** What a failed request was about: its cause has the code, the error itself says little. */
function reason(problem: unknown): string {
  const { cause, message } = problem as Error & { cause?: { code?: string; message?: string } }
  return cause?.code ?? cause?.message ?? message
}
