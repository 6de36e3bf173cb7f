import { inBackground } from '../../documents/convert/in-background'
import type { ParsedTranscript } from '../model/transcript'

/** Reads a transcript made elsewhere; fails with a `TranscriptFormatError` that names the file. */
export const readTranscriptFile = (path: string): Promise<ParsedTranscript> =>
  inBackground('parseTranscriptFile', path)
