import type { ParsedTranscript } from '../../sessions/model/transcript'
import { inBackground } from '../convert/in-background'

/** Reads a transcript made elsewhere; fails with a `TranscriptFormatError` that names the file. */
export const readTranscriptFile = (path: string): Promise<ParsedTranscript> =>
  inBackground('parseTranscriptFile', path)
