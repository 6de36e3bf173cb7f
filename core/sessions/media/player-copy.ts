import { basename } from 'node:path'
import { MediaError } from '../model/errors'
import type { CopyKind } from '../model/playable'
import { lastLine, QUIET, runFfmpeg } from './ffmpeg'
import { heard } from './heard'
import { LATE_SECONDS, type MediaInfo } from './probe'

/** Seconds between two pieces of sound; less comes of rounding. */
const HOLE = 0.1
/** No piece is longer; in an MP4 file the one before a silence is said to be. */
const LONGEST_PIECE = 0.3
/** Players jump over a silence that takes no room in the file, and all that follows comes too early. */
const MOST_MISSING = 0.5

/** What others may be, the player doesn't know. */
const isPlayed = ({ format }: MediaInfo): boolean => /^(?:matroska|mov|ogg|mp3|aac)\b/.test(format)

/** One piece follows the other there, and none says when it comes. */
const isWithoutTimes = ({ format }: MediaInfo): boolean => /^(?:mp3|aac)$/.test(format)

/** Whether the player finds each moment only in a copy. */
export const needsTimes = (info: MediaInfo): boolean =>
  isPlayed(info) && (isWithoutTimes(info) || info.start > LATE_SECONDS || info.duration === null)

/** Whether the player may hear only a part, or hear it too early. */
export const mayNeedSound = (info: MediaInfo): boolean =>
  isPlayed(info) && info.audio && !isWithoutTimes(info)

const firstHeard = ({ sounds }: MediaInfo): string => `0:a:${sounds[0] ?? 0}?`

/** Reads all of the sound where there is one track. */
export const needsSound = async (
  file: string,
  info: MediaInfo,
  signal: AbortSignal,
): Promise<boolean> => info.sounds.length > 1 || hasHoles(file, firstHeard(info), signal)

/** Reads when the pieces of a recording's sound come. */
async function hasHoles(file: string, track: string, signal: AbortSignal): Promise<boolean> {
  let unit = 0
  let end: number | null = null
  let missing = 0
  const list = ['-map', track, '-c', 'copy', '-f', 'framecrc', 'pipe:1']
  await runFfmpeg([...QUIET, '-i', file, ...list], signal, (line) => {
    const [, of, each] = /^#tb 0: (\d+)\/(\d+)/.exec(line) ?? []
    if (of) unit = Number(of) / Number(each)
    const [, time, length] = /^0, *-?\d+, *(-?\d+), *(\d+),/.exec(line) ?? []
    if (time === undefined) return
    const start = Number(time) * unit
    if (end !== null && start - end > HOLE) missing += start - end
    end = start + Math.min(Number(length) * unit, LONGEST_PIECE)
  })
  return missing > MOST_MISSING
}

/** Players take no Vorbis in an MP4 file. */
const isForMatroska = ({ format }: MediaInfo): boolean => /^(?:matroska|ogg)\b/.test(format)

export const copyExtension = (info: MediaInfo): string => (isForMatroska(info) ? 'mkv' : 'mp4')

export async function makePlayerCopy(
  file: string,
  info: MediaInfo,
  kind: CopyKind,
  out: string,
  signal: AbortSignal,
): Promise<void> {
  // Few players know speech as MP3 in an MP4 file, but the window's does.
  const mp3 = ['-c:a', 'libmp3lame', '-b:a', '128k', '-compression_level', '9']
  const sound =
    kind === 'sound' ? [...heard(info.sounds), ...mp3] : ['-map', firstHeard(info), '-c:a', 'copy']
  const container = isForMatroska(info) ? 'matroska' : 'mp4'
  const args = [...QUIET, '-y', '-i', file, '-map', '0:V:0?', '-c:v', 'copy', ...sound]
  const { code, stderr } = await runFfmpeg([...args, '-strict', '-1', '-f', container, out], signal)
  if (code !== 0)
    throw new MediaError('failed', `Could not copy ${basename(file)}: ${lastLine(stderr)}`)
}
