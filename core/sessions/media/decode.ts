import { basename } from 'node:path'
import { outOfDisk } from '../model/disk-full'
import { MediaError } from '../model/errors'
import { lastLine, runFfmpeg, saysDiskFull, secondsDone } from './ffmpeg'
import { heard } from './heard'
import { describeMedia } from './probe'

/** What speech engines read: 16 kHz, mono, 16 bits a sample. */
export const SAMPLE_RATE = 16_000
const WAV_HEADER = 44

/** Bytes of the decoded file. */
export const decodedSize = (duration: number): number =>
  Math.ceil(duration * SAMPLE_RATE * 2) + WAV_HEADER

export interface DecodeOptions {
  signal?: AbortSignal
  /** Seconds decoded so far. */
  onProgress?: (decoded: number) => void
}

/** Writes a recording's sound as WAV; returns quietly when cancelled. */
export async function decodeAudio(
  file: string,
  out: string,
  { signal, onProgress }: DecodeOptions = {},
): Promise<void> {
  const { sounds } = await describeMedia(file)
  const args = ['-hide_banner', '-nostdin', '-nostats', '-y', '-i', file, ...heard(sounds)]
  args.push('-vn', '-ac', '1', '-ar', `${SAMPLE_RATE}`, '-c:a', 'pcm_s16le')
  const { code, stderr } = await runFfmpeg(
    [...args, '-f', 'wav', '-progress', 'pipe:1', out],
    signal,
    (line) => {
      const done = secondsDone(line)
      if (done !== null) onProgress?.(done)
    },
  )
  if (signal?.aborted || code === 0) return
  if (saysDiskFull(stderr)) throw outOfDisk()
  throw new MediaError('failed', `Could not decode ${basename(file)}: ${lastLine(stderr)}`)
}
