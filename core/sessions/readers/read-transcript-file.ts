import type { ParsedTranscript } from '../model/transcript'

/** Reads a transcript made elsewhere; fails with a `TranscriptFormatError` that names the file. */
export async function readTranscriptFile(_path: string): Promise<ParsedTranscript> {
  throw new Error('Not built yet')
}
