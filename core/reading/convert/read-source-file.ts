import type { AbortSignalLike } from '../../kernel/model/jobs'
import { inBackground } from './in-background'
import type { ReadDocument } from './read-document'

/** A document as tidy Markdown; fails with a `SourceFormatError` that names the file. */
export const readSourceFile = (file: string, signal?: AbortSignalLike): Promise<ReadDocument> =>
  inBackground('readDocument', file, signal)
