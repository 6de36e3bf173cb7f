import fs, { constants, type Stats } from 'node:fs'
import promises, { type FileHandle } from 'node:fs/promises'
import { Readable } from 'node:stream'
import { ReadableError } from '../base/errors'
import { quickStat, whileQuick } from './quick-stat'

/**
 * All reading of files passes here: a folder from somebody else may hold a pipe,
 * which keeps a reader waiting for ever, or a link to `/dev/zero` or into
 * `/proc`, which fills the memory.
 */

const SMALL_BYTES = 500_000
const quick = whileQuick(1)

/** A file's content, links followed, and no more than its size. */
export function readFile(path: string): Promise<Buffer>
export function readFile(path: string, encoding: BufferEncoding): Promise<string>
export async function readFile(path: string, encoding?: BufferEncoding): Promise<Buffer | string> {
  const content = await contentOf(path, await quickStat(path))
  return encoding ? content.toString(encoding) : content
}

/** The same for who knows already what `quickStat` says of the file. */
export async function contentOf(path: string, found: Stats | null): Promise<Buffer> {
  const later = () => promises.readFile(path)
  // Whoever reads what isn't there, or a folder, hears it in the system's own words.
  if (!found || found.isDirectory()) return later()
  refuseEndless(path, found)
  if (found.size === 0) return Buffer.alloc(0)
  // A drive fetches a file without blocks from the cloud first.
  const isHere = found.blocks > 0 && found.size < SMALL_BYTES
  return isHere ? quick(path, () => fs.readFileSync(path), later) : later()
}

/** For steps that nothing may come between. */
export function readFileNow(path: string): Buffer {
  const found = fs.statSync(path)
  if (!found.isDirectory()) refuseEndless(path, found)
  return found.size === 0 ? Buffer.alloc(0) : fs.readFileSync(path)
}

/** For who needs only a part of it. Whoever opens it closes it. */
export async function openFile(path: string): Promise<{ file: FileHandle; size: number }> {
  const file = await promises.open(path, constants.O_RDONLY | (constants.O_NONBLOCK ?? 0))
  try {
    const found = await file.stat()
    refuseEndless(path, found)
    return { file, size: found.size }
  } catch (problem) {
    await file.close()
    throw problem
  }
}

/** For what doesn't fit into memory; `end` is the last byte. */
export async function streamFile(
  path: string,
  { start = 0, end = Number.POSITIVE_INFINITY, highWaterMark = 64 * 1024 } = {},
): Promise<Readable> {
  const { file, size } = await openFile(path)
  const last = Math.min(end, size - 1)
  if (start <= last) return file.createReadStream({ start, end: last, highWaterMark })
  await file.close()
  return Readable.from([])
}

/** Whether a program that reads the file itself comes to its end. */
export async function hasEnd(path: string): Promise<boolean> {
  const found = await quickStat(path)
  if (!found?.isFile() || found.size > 0) return found === null || found.isFile()
  // What the system makes up while it is read has no size either.
  const { file } = await openFile(path)
  return file
    .read(Buffer.alloc(1), 0, 1, 0)
    .then(
      ({ bytesRead }) => bytesRead === 0,
      () => false,
    )
    .finally(() => file.close())
}

function refuseEndless(path: string, found: Stats): void {
  if (!found.isFile()) throw new ReadableError(`${path} isn’t an ordinary file, so it isn’t read.`)
}
