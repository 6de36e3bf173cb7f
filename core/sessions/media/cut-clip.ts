import { rm, writeFile } from 'node:fs/promises'
import { basename } from 'node:path'
import { outOfDisk } from '../model/disk-full'
import { MediaError } from '../model/errors'
import { drawPng, lastLine, QUIET, runEncoder, saysDiskFull, seconds } from './ffmpeg'
import { probeMedia } from './probe'

/** The paper colour behind waveforms and plain stills. */
const PAPER = '0xFBF9F5'
const AAC = ['-c:a', 'aac', '-b:a', '128k']
/** With the index at the front a clip plays before it is fully read. */
const MP4 = ['-movflags', '+faststart', '-f', 'mp4']

const stretch = (start: number, end: number): string => seconds(Math.max(0.1, end - start))

/** Cuts part of a recording into a file of its own: MP4 for video, MP3 for audio. */
export async function cutClip(
  file: string,
  start: number,
  end: number,
  out: string,
  kind: 'video' | 'audio',
): Promise<void> {
  // x264 refuses odd widths and heights.
  const video = ['-map', '0:v:0', '-map', '0:a:0?', '-vf', "scale='trunc(min(1280,iw)/2)*2':-2"]
  const audio = ['-vn', '-map', '0:a:0', '-c:a', 'libmp3lame', '-b:a', '128k', '-f', 'mp3']
  const { code, stderr } = await runEncoder((h264) => [
    ...QUIET,
    // Past the recording's end ffmpeg would write a file that plays nothing.
    ...['-abort_on', 'empty_output'],
    ...['-y', '-ss', seconds(start), '-i', file, '-t', stretch(start, end)],
    ...(kind === 'video' ? [...video, ...h264, ...AAC, ...MP4] : audio),
    out,
  ])
  if (code === 0) return
  if (saysDiskFull(stderr)) throw outOfDisk()
  throw new MediaError('failed', `Could not cut a clip from ${basename(file)}: ${lastLine(stderr)}`)
}

/** One frame of a video as PNG. */
export const framePicture = (file: string, at: number, width = 960): Promise<Uint8Array | null> =>
  drawPng(['-ss', seconds(at), '-i', file, '-frames:v', '1', '-vf', `scale=${width}:-2`])

/** The sound of a stretch drawn in a colour (`#2b4c7e`) on paper, as PNG. */
export function waveformPicture(
  file: string,
  start: number,
  end: number,
  colour: string,
  width = 960,
  height = 240,
): Promise<Uint8Array | null> {
  const size = `${width}x${height}`
  const graph = [
    `color=c=${PAPER}:s=${size}[bg]`,
    `[0:a]aformat=channel_layouts=mono,showwavespic=s=${size}:scale=sqrt:colors=${colour.replace('#', '0x')}[w]`,
    '[bg][w]overlay=format=auto',
  ].join(';')
  const input = ['-ss', seconds(start), '-i', file, '-t', stretch(start, end)]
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
