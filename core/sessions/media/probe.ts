import { stat } from 'node:fs/promises'
import { MediaError } from '../model/errors'
import { runFfmpeg, unreadable } from './ffmpeg'

export interface MediaInfo {
  /** Seconds; null when the file doesn't say. */
  duration: number | null
  video: boolean
  audio: boolean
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

/** Reads ffmpeg's description of an input; null when it isn't a recording. */
export function parseProbe(text: string): MediaInfo | null {
  const format = /^Input #0, (.+?), from /m.exec(text)?.[1]
  const streams = text.split('\n').filter((line) => /^\s*Stream #\S+.*: (Audio|Video): /.test(line))
  const audio = streams.some((line) => line.includes(': Audio: '))
  // A cover picture is a stream too, and ffmpeg marks it.
  const video = streams.some(
    (line) => line.includes(': Video: ') && !line.includes('(attached pic)'),
  )
  if (!format || NO_RECORDING.test(format) || !(audio || video)) return null
  const time = /^\s*Duration: (\d+):(\d+):(\d+(?:\.\d+)?)/m.exec(text)
  return {
    duration: time ? Number(time[1]) * 3600 + Number(time[2]) * 60 + Number(time[3]) : null,
    video,
    audio,
    format,
    brand: /^\s*major_brand\s*:\s*(\S+)/m.exec(text)?.[1] ?? null,
  }
}

export async function probeMedia(file: string): Promise<MediaInfo> {
  const found = await stat(file).catch(() => null)
  if (!found?.isFile()) throw new MediaError('not-found', `Recording not found: ${file}`)
  // Without an output file ffmpeg describes the input and ends with an error.
  const { stderr } = await runFfmpeg(['-hide_banner', '-nostdin', '-i', file])
  const info = parseProbe(stderr)
  if (!info) throw unreadable(file)
  return info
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
