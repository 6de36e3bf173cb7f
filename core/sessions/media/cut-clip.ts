import { rm, writeFile } from 'node:fs/promises'
import { basename } from 'node:path'
import { outOfDisk } from '../model/disk-full'
import { MediaError } from '../model/errors'
import {
  drawPng,
  type FfmpegResult,
  failureOf,
  lastLine,
  QUIET,
  runEncoder,
  runFfmpeg,
  saysDiskFull,
  seconds,
  TELLING,
} from './ffmpeg'
import { heard, soundGraph } from './heard'
import { describeMedia, type MediaInfo, parseProbe, probeMedia } from './probe'

/** The paper colour behind waveforms and plain stills. */
const PAPER = '0xFBF9F5'
const AAC = ['-c:a', 'aac', '-b:a', '128k']
/** With the index at the front a clip plays before it is fully read. */
const MP4 = ['-movflags', '+faststart', '-f', 'mp4']

const lengthOf = (start: number, end: number): string => seconds(Math.max(0.1, end - start))

/**
 * A screen recording has a picture only where something changes. The one before stands on, and ffmpeg
 * must not skip it on its way to the place: see `BEFORE`.
 */
const STANDING = 'fps=30,tpad=stop=-1:stop_mode=clone,trim=start=0'
const BEFORE = ['-noaccurate_seek']
/** Seconds; a film that stutters is still one. */
const LONGEST_PICTURE = 0.5
/** Has ffmpeg list when the recording's pictures come, while it reads them anyway. */
const PICTURE_TIMES = ['-map', '0:v:0', '-c', 'copy', '-f', 'framecrc', 'pipe:1']

interface Stretch {
  file: string
  start: number
  end: number
  out: string
  kind: 'video' | 'audio'
}

/** What a recording needs that isn't as most are. */
interface Needs {
  sounds: readonly number[]
  readsUp: boolean
  stands: boolean
}

const MOST: Needs = { sounds: [0], readsUp: false, stands: false }

/** Cuts part of a recording into a file of its own: MP4 for video, MP3 for audio. */
export async function cutClip(
  file: string,
  start: number,
  end: number,
  out: string,
  kind: 'video' | 'audio',
): Promise<void> {
  const stretch = { file, start, end, out, kind }
  // What the recording is like shows while it is cut: to ask first would take longer for most.
  const first = await cut(stretch, MOST)
  const info = parseProbe(first.stderr)
  const fail = (why: string) =>
    new MediaError('failed', `Could not cut a clip from ${basename(file)}: ${why}`)
  if (kind === 'video' && info?.duration && start >= info.duration) throw fail('it ends earlier')
  const needs = info && needsOf(info, stretch, first.stdout)
  const { code, stderr } = needs ? await cut(stretch, needs) : first
  if (code === 0) return
  throw saysDiskFull(stderr) ? outOfDisk() : fail(failureOf(stderr))
}

/** Null for a recording that is as most are. */
function needsOf(info: MediaInfo, { start, end, kind }: Stretch, pictures: string): Needs | null {
  const sounds = info.sounds.length > 0 ? info.sounds : MOST.sounds
  const readsUp = !info.seeks
  const stands = kind === 'video' && longestPicture(pictures, end - start) > LONGEST_PICTURE
  return readsUp || stands || sounds.join() !== MOST.sounds.join()
    ? { sounds, readsUp, stands }
    : null
}

/** Reads `PICTURE_TIMES`: how long the clip shows one picture, or none. */
function longestPicture(list: string, length: number): number {
  const [, of = 1, each = 1] = /^#tb 0: (\d+)\/(\d+)/m.exec(list)?.map(Number) ?? []
  const times = [...list.matchAll(/^0, *-?\d+, *(\d+),/gm)]
    .map(([, time]) => (Number(time) * of) / each)
    .filter((time) => time < length)
    .sort((a, b) => a - b)
  return [...times, length].reduce(
    (longest, time, at) => Math.max(longest, time - (times[at - 1] ?? 0)),
    0,
  )
}

function cut(
  { file, start, end, out, kind }: Stretch,
  { sounds, readsUp, stands }: Needs,
): Promise<FfmpegResult> {
  const place = ['-ss', seconds(start)]
  const length = ['-t', lengthOf(start, end)]
  const input = readsUp ? ['-i', file, ...place] : [...place, '-i', file]
  // Past the recording's end ffmpeg would write a file that plays nothing.
  const common = [...TELLING, '-abort_on', 'empty_output', '-y']
  const sound = heard(sounds, stands ? 1 : 0)
  if (kind === 'audio')
    return runFfmpeg([
      ...[...common, ...input, ...length, '-vn', ...sound],
      ...['-c:a', 'libmp3lame', '-b:a', '128k', '-f', 'mp3', out],
    ])
  const pictures = stands ? [...BEFORE, ...place, '-i', file] : []
  // x264 refuses odd widths and heights.
  const look = `${stands ? `${STANDING},` : ''}scale='trunc(min(1280,iw)/2)*2':-2`
  return runEncoder((h264) => [
    ...[...common, ...pictures, ...input, ...(stands ? [] : [...length, ...PICTURE_TIMES])],
    ...[...length, '-map', '0:v:0', ...sound, '-vf', look, ...h264, ...AAC, ...MP4, out],
  ])
}
/** The picture that a video shows at a moment, as PNG. */
export const framePicture = (file: string, at: number, width = 960): Promise<Uint8Array | null> => {
  const look = `${STANDING},scale=${width}:-2`
  return drawPng([...BEFORE, '-ss', seconds(at), '-i', file, '-frames:v', '1', '-vf', look])
}

/** The sound of a stretch drawn in a colour (`#2b4c7e`) on paper, as PNG. */
export async function waveformPicture(
  file: string,
  start: number,
  end: number,
  colour: string,
  width = 960,
  height = 240,
): Promise<Uint8Array | null> {
  const info = await describeMedia(file).catch(() => null)
  if (!info?.audio) return null
  const size = `${width}x${height}`
  const place = ['-ss', seconds(start)]
  const from = info.seeks ? '0' : seconds(start)
  const graph = [
    soundGraph(info.sounds),
    `color=c=${PAPER}:s=${size}[bg]`,
    `[heard]atrim=start=${from}:duration=${lengthOf(start, end)},aformat=channel_layouts=mono,showwavespic=s=${size}:scale=sqrt:colors=${colour.replace('#', '0x')}[w]`,
    '[bg][w]overlay=format=auto',
  ].join(';')
  const input = [...(info.seeks ? place : []), '-i', file]
  return drawPng([...input, '-filter_complex', graph, '-frames:v', '1'])
}

/** A video of an audio clip over a still picture, for slides that play only video. */
export async function pictureVideo(
  still: Uint8Array | null,
  audio: string,
  out: string,
): Promise<void> {
  const file = `${out}.png`
  try {
    if (still) await writeFile(file, still)
    const { duration } = await probeMedia(audio)
    // Told to stop with the sound, ffmpeg shows the picture for up to ten seconds more.
    const length = duration === null ? ['-shortest'] : ['-t', seconds(duration)]
    const { code, stderr } = await runEncoder((h264) => [
      ...[...QUIET, '-y'],
      ...(still ? ['-loop', '1', '-i', file] : ['-f', 'lavfi', '-i', `color=c=${PAPER}:s=960x240`]),
      ...['-i', audio, '-map', '0:v', '-map', '1:a', ...h264, '-r', '5', ...AAC, ...length],
      ...[...MP4, out],
    ])
    if (code !== 0)
      throw new MediaError(
        'failed',
        `Could not make a video of ${basename(audio)}: ${lastLine(stderr)}`,
      )
  } finally {
    await rm(file, { force: true })
  }
}
