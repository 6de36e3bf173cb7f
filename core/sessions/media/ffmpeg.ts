import { basename, dirname, isAbsolute, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { findProgram } from '../../system/find-program'
import { lineReader } from '../../system/lines'
import { hasEnd } from '../../system/read-file'
import { type ProgramResult, runProgram } from '../../system/run-program'
import { MediaError } from '../model/errors'

const SOFTWARE = ['-c:v', 'libx264', '-crf', '23', '-pix_fmt', 'yuv420p']
const HARDWARE = ['-c:v', 'h264_videotoolbox', '-q:v', '65', '-pix_fmt', 'yuv420p']

export const QUIET: readonly string[] = ['-hide_banner', '-nostdin', '-loglevel', 'error']

/** Also tells what it found in its input: see `parseProbe` and `failureOf`. */
export const TELLING: readonly string[] = [
  ...['-hide_banner', '-nostdin', '-nostats'],
  ...['-loglevel', 'level+info'],
]

const ERROR_TAIL = 16_000

/** Folders where ffmpeg may come with the app: beside its code or above it. */
function* bundled(): Generator<string> {
  let folder = dirname(fileURLToPath(import.meta.url))
  for (let level = 0; level < 5; level++) {
    yield join(folder, 'resources', 'ffmpeg')
    yield join(folder, 'vendor', 'ffmpeg')
    folder = dirname(folder)
  }
}

const ffmpegPath = (): string | null =>
  process.env.QUILLMOOR_FFMPEG || findProgram('ffmpeg', [...bundled()]) || findProgram('ffmpeg')

export const unreadable = (file: string): MediaError =>
  new MediaError(
    'unsupported-format',
    `${basename(file)} is not a recording this app can read. Export it as MP4, M4A, MP3 or WAV and try again.`,
  )

const decoderMissing = (): MediaError =>
  new MediaError(
    'decoder-missing',
    'The media decoder (ffmpeg) is missing from this installation. Reinstall the app.',
  )

interface RunOptions {
  signal?: AbortSignal
  onOutput?: (text: string) => void
}

async function start(args: readonly string[], options: RunOptions): Promise<ProgramResult> {
  const program = ffmpegPath()
  if (!program) throw decoderMissing()
  for (const [at, input] of args.entries())
    if (args[at - 1] === '-i' && isAbsolute(input) && !(await hasEnd(input)))
      throw unreadable(input)
  const result = await runProgram(program, args, options)
  if (result.stopped !== 'not-started') return result
  if (/\b(ENOENT|EACCES|EPERM)\b/.test(result.err)) throw decoderMissing()
  throw new MediaError('failed', result.err)
}

export interface FfmpegResult {
  code: number | null
  stdout: string
  stderr: string
}

/** Runs ffmpeg; the caller judges its exit code, which is null when it was stopped. */
export async function runFfmpeg(
  args: readonly string[],
  signal?: AbortSignal,
  onLine?: (line: string) => void,
): Promise<FfmpegResult> {
  const onOutput = onLine && lineReader(onLine).add
  const { code, out, err } = await start(args, { signal, onOutput })
  return { code, stdout: out.toString(), stderr: err.slice(-ERROR_TAIL) }
}

/**
 * The same for a video, by the hardware's encoder where the system has one. That of Intel Macs takes
 * no quality, and a busy one may refuse any work.
 */
export async function runEncoder(
  args: (h264: readonly string[]) => readonly string[],
  hasHardware = process.platform === 'darwin',
): Promise<FfmpegResult> {
  const result = hasHardware ? await runFfmpeg(args(HARDWARE)) : null
  return result?.code === 0 || (result && saysDiskFull(result.stderr))
    ? result
    : runFfmpeg(args(SOFTWARE))
}

/** The PNG that ffmpeg draws from `input`, or null when it can't. */
export async function drawPng(input: readonly string[]): Promise<Uint8Array | null> {
  const { code, out } = await start(
    [...QUIET, ...input, '-f', 'image2pipe', '-vcodec', 'png', 'pipe:1'],
    {},
  )
  return code === 0 && out.length > 0 ? out : null
}

export const lastLine = (text: string): string =>
  text.trim().split('\n').at(-1)?.trim() || 'unknown error'

/** The last error of a run that was `TELLING`. */
export const failureOf = (text: string): string =>
  lastLine([...text.matchAll(/\[(?:error|fatal|panic)\] (.+)/g)].map(([, said]) => said).join('\n'))

/** Reads a line of `-progress`. */
export function secondsDone(line: string): number | null {
  const time = /^out_time_us=(\d+)/.exec(line)
  return time ? Number(time[1]) / 1_000_000 : null
}

export const saysDiskFull = (stderr: string): boolean => /no space left on device/i.test(stderr)

/** Seconds as ffmpeg takes them. */
export const seconds = (value: number): string => Math.max(0, value).toFixed(3)
