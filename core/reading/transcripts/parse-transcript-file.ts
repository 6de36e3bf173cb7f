/*
 * Turns one file into a parsed transcript, with the reader chosen by the format that its path
 * gives. The format is settled before the disk is touched; then the bytes and the base name go to
 * one entry of the table of readers. The text formats decode the bytes first, while Word and the
 * tables take them raw. Whatever a reader objects to leaves as one kind of error that names the
 * file.
 */
import { basename } from 'node:path'
import {
  type ParsedTranscript,
  type TranscriptFormat,
  TranscriptFormatError,
  transcriptFormatOf,
} from '../../sessions/model/transcript'
import { readFile } from '../../system/read-file'
import { textOfBytes } from '../foreign-text'
import { parseTableFile } from './columns/table'
import { parseDocx } from './docx'
import { markdownText } from './markdown'
import { parseSrt, parseWebVtt } from './subtitles/subtitles'
import { parseTranscriptText } from './text'

interface Reader {
  /** For messages. */
  label: string
  parse(bytes: Uint8Array, file: string): ParsedTranscript
}

const READERS: Record<TranscriptFormat, Reader> = {
  vtt: {
    label: 'a WebVTT transcript',
    parse: (bytes) => ({
      format: 'vtt',
      timed: true,
      segments: parseWebVtt(textOfBytes(bytes)),
    }),
  },
  srt: {
    label: 'an SRT subtitle file',
    parse: (bytes) => ({ format: 'srt', timed: true, segments: parseSrt(textOfBytes(bytes)) }),
  },
  txt: {
    label: 'a text transcript',
    parse: (bytes) => parseTranscriptText(textOfBytes(bytes), 'txt'),
  },
  md: {
    label: 'a Markdown transcript',
    parse: (bytes) => parseTranscriptText(markdownText(textOfBytes(bytes)), 'md'),
  },
  docx: { label: 'a Word transcript', parse: parseDocx },
  csv: {
    label: 'a transcript table',
    parse: (bytes, file) => parseTableFile(file, bytes, 'csv'),
  },
  xlsx: {
    label: 'an Excel transcript',
    parse: (bytes, file) => parseTableFile(file, bytes, 'xlsx'),
  },
}

/** On the calling thread; `readTranscriptFile` keeps long files off it. */
export async function parseTranscriptFile(path: string): Promise<ParsedTranscript> {
  const name = basename(path)
  const format = transcriptFormatOf(path)
  if (!format)
    throw new TranscriptFormatError(
      `${name} is not a transcript this app reads (VTT, SRT, TXT, Markdown, DOCX, or a CSV or Excel table).`,
    )
  const reader = READERS[format]
  const bytes = await readFile(path)
  try {
    const transcript = reader.parse(bytes, name)
    if (transcript.segments.length === 0)
      throw new TranscriptFormatError('There is no transcript text in it.')
    return transcript
  } catch (problem) {
    // Catches the error for an empty transcript as well, since it is thrown inside the try, so it
    // too gets the file's name and the label in front. Anything of another type passes unchanged,
    // which keeps a programming error from looking like a bad file.
    if (!(problem instanceof TranscriptFormatError)) throw problem
    throw new TranscriptFormatError(`Can't read ${name} as ${reader.label}. ${problem.message}`, {
      cause: problem,
    })
  }
}
