import { ReadableError } from '../../base/errors'
import { basename } from '../../base/text'
import { helperProcess, TooLargeError } from '../../kernel/helper-process'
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

/** A smaller file is read before another process would have started. */
const SMALL_BYTES = 50_000
/** But not these: the PDF library takes long to load, and an archive can unpack to any size. */
const NEVER_QUICK = ['pdf', 'docx', 'xlsx']

const helper = helperProcess<Request>('file-worker', {
  SourceFormatError,
  TableFormatError,
  TranscriptFormatError,
})

/**
 * Runs a reader on a file without holding up the window: beside it, unless the
 * file is small.
 */
export async function inBackground<Name extends Reader>(
  reader: Name,
  file: string,
  signal?: AbortSignalLike,
): Promise<Awaited<ReturnType<Readers[Name]>>> {
  type Result = Awaited<ReturnType<Readers[Name]>>
  // Dropped files come by the hundred, so those aren't sorted here.
  if (!helper || (reader !== 'sortFile' && (await isQuick(file)))) {
    const { readers } = await import('./readers')
    return readers[reader](file) as Promise<Result>
  }
  const result = await helper({ reader, file }, signal).catch((problem: unknown) => {
    if (!(problem instanceof TooLargeError)) throw problem
    throw new ReadableError(`${basename(file)} is too large for this app to read.`)
  })
  return result as Result
}

/** Whether reading a file takes less time than asking another process. */
export async function isQuick(file: string): Promise<boolean> {
  if (NEVER_QUICK.includes(bareExtension(file))) return false
  // A missing file is for the reader to tell of.
  const found = await readHead(file).catch(() => null)
  return !found || (found.size < SMALL_BYTES && !isZip(found.head))
}
