import { basename } from '../../base/text'
import { helperProcess } from '../../kernel/helper-process'
import { TranscriptFormatError } from '../../sessions/model/transcript'
import { isDocument } from '../all-texts/is-document'
import { bareExtension } from '../model/formats'
import { TableFormatError } from '../tables/xlsx-reader'
import { readHead } from './file-head'
import { SourceFormatError } from './markdown-text'

/** A smaller file is read before another process would have started. */
const SMALL_BYTES = 50_000
/** But not these: the PDF library takes long to load, and an archive can unpack to any size. */
const NEVER_QUICK = ['pdf', 'docx', 'xlsx']
/** A crafted file can keep its reader busy for ever: a dropped one is then sorted by its name alone. */
const SORT_MS = 5000

export const tooLarge = ([file]: unknown[]): string =>
  `${basename(file as string)} is too large for this app to read.`

/** Runs a reader on a file without holding up the window. */
export const inBackground = helperProcess('file-worker', {
  tasks: async () => (await import('./readers')).readers,
  // Dropped files come by the hundred, so those aren't sorted here.
  isQuick: ([file], reader) => reader !== 'sortFile' && isQuick(file as string),
  limits: { sortFile: SORT_MS },
  errors: { SourceFormatError, TableFormatError, TranscriptFormatError },
  tooLarge,
})

/** Whether reading a file takes less time than asking another process. */
export async function isQuick(file: string): Promise<boolean> {
  if (NEVER_QUICK.includes(bareExtension(file))) return false
  // A missing file is for the reader to tell of.
  const found = await readHead(file).catch(() => null)
  return !found || (found.size < SMALL_BYTES && !isDocument(found.head))
}
