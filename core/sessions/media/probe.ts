import { stat } from 'node:fs/promises'
import { MediaError } from '../model/errors'
import { QUIET, runFfmpeg, secondsDone, unreadable } from './ffmpeg'

export interface MediaInfo {
  /** Seconds from the recording's first moment on; null when the file doesn't say. */
  duration: number | null
  /** Whether that is no more than a guess, or counts from before the first moment. */
  isGuess: boolean
  /** When its times begin. */
  start: number
  video: boolean
  audio: boolean
  /** The sound tracks that are heard together, by their place among all sound tracks. */
  sounds: readonly number[]
  /** Whether ffmpeg finds a place in it without reading all that comes before. */
  seeks: boolean
  /** ffmpeg's names for the container, separated by commas. */
  format: string
  /** The container's major brand. */
  brand: string | null
}

/**
 * What ffmpeg takes for moving pictures too: photos, any text, and lists of other files.
 * A key or a scanned passport that somebody names as a recording must not pass for one.
 */
const NO_RECORDING = /^(?:image2|\w+_pipe|tty|concat|hls|dash)\b/

/** A recording whose times begin later than this counts from its first moment all the same. */
export const LATE_SECONDS = 0.1

/**
 * Their length is told by their first frames alone: an hour of speech with pauses may pass for two.
 * Joined files tell that of the first.
 */
const GUESSED = /^(?:mp3|aac)$/

/** Reads ffmpeg's description of an input; null when it isn't a recording. */
export function parseProbe(output: string): MediaInfo | null {
  const text = output.replace(/^\[info\] /gm, '').split(/^(?:Output #|Stream mapping:)/m, 1)[0]!
  const format = /^Input #0, (.+?), from /m.exec(text)?.[1]
  const streams = text.split('\n').filter((line) => /^\s*Stream #\S+.*: (Audio|Video): /.test(line))
  const audio = streams.some((line) => line.includes(': Audio: '))
  // A cover picture is a stream too, and ffmpeg marks it.
  const video = streams.some(
    (line) => line.includes(': Video: ') && !line.includes('(attached pic)'),
  )
  if (!format || NO_RECORDING.test(format) || !(audio || video)) return null
  const time = /^\s*Duration: (\d+):(\d+):(\d+(?:\.\d+)?)/m.exec(text)
  const start = Number(/^\s*Duration: .*?, start: (-?[\d.]+)/m.exec(text)?.[1] ?? 0)
  return {
    duration: time ? Number(time[1]) * 3600 + Number(time[2]) * 60 + Number(time[3]) : null,
    isGuess: GUESSED.test(format) || start > LATE_SECONDS || /\bEstimating duration\b/.test(text),
    start,
    video,
    audio,
    sounds: soundsOf(streams.filter((line) => line.includes(': Audio: '))),
    // Old dictaphones pack their samples, and ffmpeg then guesses where a second begins.
    seeks: format !== 'wav' || streams.every((line) => / Audio: pcm_/.test(line)),
    format,
    brand: /^\s*major_brand\s*:\s*(\S+)/m.exec(text)?.[1] ?? null,
  }
}

/**
 * A call may have a track for each speaker, so all are heard. Beside a phone's ordinary track lies one
 * that ffmpeg can't decode, and a film has the same words in several languages.
 */
function soundsOf(tracks: readonly string[]): number[] {
  const decoded = tracks.flatMap((line, at) => (line.includes(': Audio: none') ? [] : [at]))
  const languages = new Set(
    decoded.map((at) => /^\s*Stream #[^(:]*:[^(:]*\((\w+)\)/.exec(tracks[at]!)?.[1] ?? 'und'),
  )
  languages.delete('und')
  return languages.size > 1 ? decoded.slice(0, 1) : decoded
}

/** What a file says of itself. */
export async function describeMedia(file: string): Promise<MediaInfo> {
  const found = await stat(file).catch(() => null)
  if (!found?.isFile()) throw new MediaError('not-found', `Recording not found: ${file}`)
  // Without an output file ffmpeg describes the input and ends with an error.
  const { stderr } = await runFfmpeg(['-hide_banner', '-nostdin', '-i', file])
  const info = parseProbe(stderr)
  if (!info) throw unreadable(file)
  return info
}

/** The same, with its length read to the end where the file doesn't know it. */
export async function probeMedia(file: string): Promise<MediaInfo> {
  const info = await describeMedia(file)
  if (info.duration !== null && !info.isGuess) return info
  return { ...info, duration: (await readLength(file)) ?? info.duration }
}

async function readLength(file: string): Promise<number | null> {
  let length: number | null = null
  const all = ['-map', '0:V?', '-map', '0:a?', '-c', 'copy', '-f', 'null', '-progress', 'pipe:1']
  await runFfmpeg([...QUIET, '-i', file, ...all, '-'], undefined, (line) => {
    length = secondsDone(line) ?? length
  })
  return length
}

/** The extension that fits a recording's content, or null. */
export function extensionFor({ format, brand, video }: MediaInfo): string | null {
  const container = format.split(',', 1)[0] ?? ''
  switch (container) {
    case 'mov': {
      const name = brand?.toLowerCase() ?? ''
      if (name === 'qt') return 'mov'
      if (name.startsWith('3gp')) return '3gp'
      return name === 'm4a' || name === 'm4b' || !video ? 'm4a' : 'mp4'
    }
    case 'matroska':
      return video ? 'mkv' : 'webm'
    case 'asf':
      return video ? 'wmv' : 'wma'
    case 'ogg':
      return video ? 'ogg' : 'oga'
    default:
      return ['avi', 'mp3', 'wav', 'aac', 'flac', 'amr'].includes(container) ? container : null
  }
}
