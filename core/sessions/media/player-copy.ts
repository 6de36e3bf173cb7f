import { basename } from 'node:path'
import { MediaError } from '../model/errors'
import type { CopyKind } from '../model/playable'
import { lastLine, QUIET, runFfmpeg } from './ffmpeg'
import { heard } from './heard'
import { LATE_SECONDS, type MediaInfo } from './probe'

/** Seconds between two pieces of sound; less comes of rounding. */
const HOLE = 0.1
/** Players jump over a silence that takes no room in the file, and all that follows comes too early. */
const MOST_MISSING = 0.5

const isWebm = ({ format }: MediaInfo): boolean => format.startsWith('matroska')

/** What others may be, the player doesn't know. */
const isPlayed = ({ format }: MediaInfo): boolean => /^(?:matroska|mov|mp3|aac)\b/.test(format)

/** Whether the player finds each moment only in a copy. */
export const needsTimes = (info: MediaInfo): boolean =>
  isPlayed(info) &&
  (/^(?:mp3|aac)$/.test(info.format) || info.start > LATE_SECONDS || info.duration === null)

/** Whether the player may hear only a part, or hear it too early. */
export const mayNeedSound = (info: MediaInfo): boolean =>
  isPlayed(info) && (info.sounds.length > 1 || isWebm(info))

export const needsSound = async (file: string, info: MediaInfo): Promise<boolean> =>
  info.sounds.length > 1 || (isWebm(info) && info.audio && (await hasHoles(file)))

/** Reads when the pieces of a recording's sound come. */
async function hasHoles(file: string): Promise<boolean> {
  let unit = 0
  let end: number | null = null
  let missing = 0
  const list = ['-map', '0:a:0', '-c', 'copy', '-f', 'framecrc', 'pipe:1']
  await runFfmpeg([...QUIET, '-i', file, ...list], undefined, (line) => {
    const [, of, each] = /^#tb 0: (\d+)\/(\d+)/.exec(line) ?? []
    if (of) unit = Number(of) / Number(each)
    const [, time, length] = /^0, *-?\d+, *(-?\d+), *(\d+),/.exec(line) ?? []
    if (time === undefined) return
    const start = Number(time) * unit
    if (end !== null && start - end > HOLE) missing += start - end
    end = start + Number(length) * unit
  })
  return missing > MOST_MISSING
}

export const copyExtension = (info: MediaInfo): string => (isWebm(info) ? 'mkv' : 'mp4')

export async function makePlayerCopy(
  file: string,
  info: MediaInfo,
  kind: CopyKind,
  out: string,
): Promise<void> {
  // Few players know speech as MP3 in an MP4 file, but the window's does.
  const mp3 = ['-c:a', 'libmp3lame', '-b:a', '128k', '-compression_level', '9']
  const sound =
    kind === 'sound' ? [...heard(info.sounds), ...mp3] : ['-map', '0:a:0?', '-c:a', 'copy']
  const container = isWebm(info) ? 'matroska' : 'mp4'
  const { code, stderr } = await runFfmpeg([
    ...[...QUIET, '-y', '-i', file, '-map', '0:V:0?', '-c:v', 'copy', ...sound],
    ...['-strict', '-1', '-f', container, out],
  ])
  if (code !== 0)
    throw new MediaError('failed', `Could not copy ${basename(file)}: ${lastLine(stderr)}`)
}
