import { isCompound } from '../compound-file'
import { isZip } from '../zip'
import { isMail } from './mail-texts'
import { isRtf } from './rtf-texts'

/** Some programs write something before it. */
const PDF_WITHIN = 1024

export const isPdf = (start: Uint8Array): boolean =>
  Buffer.from(start.subarray(0, PDF_WITHIN)).includes('%PDF-')

/** Whether a file that begins so holds texts that only its own program shows. */
export const isDocument = (start: Uint8Array): boolean =>
  [isZip, isPdf, isCompound, isRtf, isMail].some((is) => is(start))
