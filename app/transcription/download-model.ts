/*
 * Fetches a model file over HTTP, resumes a partial one and puts it in place only once its
 * checksum is right. The size of the `.part` file decides which range is asked for, and the
 * server's status decides whether that part is kept, dropped or already complete. Every byte, old
 * or new, goes through one digest before the final rename.
 */
import { createHash, type Hash } from 'node:crypto'
import { createReadStream } from 'node:fs'
import { type FileHandle, mkdir, open, rename, rm, stat } from 'node:fs/promises'
import { dirname } from 'node:path'
import { ReadableError } from '../../core/base/errors'
import { formatBytes } from '../../core/base/text'
import { ensureSpace } from '../../core/sessions/media/disk-space'
import { isDiskFull, outOfDisk } from '../../core/sessions/model/job-failure'
import type { Model } from './model-table'

export class ModelDownloadError extends ReadableError {}

/** Bytes, those of an earlier attempt included. */
export interface DownloadProgress {
  received: number
  total: number
}

export type OnDownload = (progress: DownloadProgress) => void

/**
 * The least time between two progress reports while pieces arrive.
 */
const REPORT_MS = 200

/**
 * Downloads a model to `path`. What arrived stays in a `.part` file when the
 * download breaks off, and the next attempt goes on from there.
 */
export async function downloadModel(
  model: Model,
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
  // More bytes than the model has can't be the beginning of it.
  if (have > model.bytes) await startAnew()
  // Only the missing bytes need room; the others are on the disk already.
  await ensureSpace(folder, model.bytes - have, `Downloading the ${model.label}`)

  const answer = await request(model, have, get, signal)
  // With all 100 of 100 bytes there, the range `bytes=100-` starts past the end and the server
  // answers 416. Nothing is left to receive, but the checksum is still checked.
  const isWhole = answer.status === 416 && have === model.bytes
  // A 200 means that the server ignored the range and sends the file from its start; appending
  // that would double the beginning.
  if (answer.status === 200 && have > 0) await startAnew()
  if (!isWhole && answer.status !== 200 && answer.status !== 206) {
    throw new ModelDownloadError(
      `Could not download the ${model.label}: the server answered ${answer.status}. Try again later.`,
    )
  }
  const digest = createHash('sha256')
  // The checksum is that of the whole file, so the earlier bytes go in first and in order.
  if (have > 0) for await (const piece of createReadStream(part)) digest.update(piece)
  const file = await open(part, have > 0 ? 'a' : 'w')
  try {
    if (!isWhole) await receive(answer, { file, digest, have, total: model.bytes, onProgress })
  } catch (problem) {
    // A cancelled download passes on as it is, not as a broken one; the part stays for the next
    // attempt.
    if (signal.aborted) throw problem
    if (isDiskFull(problem)) throw outOfDisk(undefined, problem)
    throw new ModelDownloadError(
      `The download of the ${model.label} broke off: ${reason(problem)}. Try again; it continues where it stopped.`,
      { cause: problem },
    )
  } finally {
    await file.close()
  }
  if (digest.digest('hex') !== model.sha256) {
    // If it stayed, the next attempt would build on the same damaged bytes.
    await rm(part, { force: true })
    throw new ModelDownloadError(
      `The downloaded ${model.label} is damaged (checksum mismatch). Try again.`,
    )
  }
  // Comes last, so an unfinished or damaged download never appears under `path`.
  await rename(part, path)
  return path
}

async function request(
  { url, label, bytes }: Model,
  have: number,
  get: typeof fetch,
  signal: AbortSignal,
): Promise<Response> {
  try {
    return await get(url, { signal, headers: have > 0 ? { range: `bytes=${have}-` } : {} })
  } catch (problem) {
    if (signal.aborted) throw problem
    throw new ModelDownloadError(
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
  onProgress: OnDownload
}

async function receive({ body }: Response, { file, digest, have, total, onProgress }: Receiver) {
  let received = have
  let reported = Date.now()
  for await (const piece of body ?? []) {
    // On an open handle this writes at the current position, so the pieces follow one another.
    await file.writeFile(piece)
    digest.update(piece)
    received += piece.length
    if (Date.now() - reported > REPORT_MS) {
      reported = Date.now()
      onProgress({ received, total })
    }
  }
  // The last piece may have come within the interval, so the final count is told in any case.
  onProgress({ received, total })
}

/** What a failed request was about: its cause has the code, the error itself says little. */
function reason(problem: unknown): string {
  const { cause, message } = problem as Error & { cause?: { code?: string; message?: string } }
  return cause?.code ?? cause?.message ?? message
}
