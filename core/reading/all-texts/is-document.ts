import { isZip } from '../zip'

/** Some programs write something before it. */
const PDF_WITHIN = 1024

export const isPdf = (start: Uint8Array): boolean =>
  Buffer.from(start.subarray(0, PDF_WITHIN)).includes('%PDF-')

/** Whether a file that begins so holds texts that only its own program shows. */
export const isDocument = (start: Uint8Array): boolean => isZip(start) || isPdf(start)
