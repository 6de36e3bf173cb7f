/*
 * Runs the media functions against a real ffmpeg, on small recordings that ffmpeg itself generates
 * in temporary folders. Only the table of stream listings needs no program, as it feeds text
 * straight to `parseProbe`. The clip test is a chain: the MP3 and the still it makes go into the
 * slide video, so its steps must keep their order.
 */
import { readFile, stat, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { temporaryFolder } from '../../../test/temporary-workspace'
import { cutClip, framePicture, pictureVideo, waveformPicture } from './cut-clip'
import { decodeAudio, decodedSize } from './decode'
import { ensureSpace } from './disk-space'
import { runEncoder, runFfmpeg } from './ffmpeg'
import { extensionFor, parseProbe, probeMedia } from './probe'

/**
 * Two seconds of sound from ffmpeg's own generator. The input is no absolute path, so the check
 * for a readable file passes it over.
 */
const TONE = ['-f', 'lavfi', '-i', 'sine=duration=2']

/**
 * The name's extension chooses the container, as no format is given. At this log level a good run
 * prints nothing, so any text on stderr fails the test.
 */
async function make(name: string, ...args: string[]): Promise<string> {
  const file = join(await temporaryFolder('media'), name)
  const { code, stderr } = await runFfmpeg(['-y', '-loglevel', 'error', ...args, file])
  expect(stderr).toBe('')
  expect(code).toBe(0)
  return file
}

// Columns are the title, ffmpeg's listing, the fields expected or null, and the extension. The
// first listing has a false duration in its file name: the real one, 00:01:02.50, must give 62.5.
test.each([
  [
    'a song with a cover is sound only',
    "Input #0, mp3, from '/a/Duration: 9:00:00.mp3':\n  Duration: 00:01:02.50, start: 0\n  Stream #0:0: Audio: mp3, 44100 Hz\n  Stream #0:1: Video: mjpeg (Baseline), 600x600 (attached pic)",
    { duration: 62.5, video: false, audio: true },
    'mp3',
  ],
  [
    'moving pictures in Motion JPEG are a video',
    "Input #0, avi, from 'a.avi':\n  Duration: N/A\n  Stream #0:0: Video: mjpeg (MJPG / 0x47504A4D), yuvj420p",
    { duration: null, video: true, audio: false },
    'avi',
  ],
  [
    'QuickTime is told by its brand',
    "Input #0, mov,mp4,m4a,3gp,3g2,mj2, from 'a':\n    major_brand     : qt  \n  Stream #0:0[0x1](und): Video: h264",
    { brand: 'qt', video: true },
    'mov',
  ],
  [
    'each speaker’s track is heard, one that can’t be decoded is not',
    "Input #0, mov,mp4, from 'a':\n  Stream #0:0[0x1](und): Audio: none (apac)\n  Stream #0:1[0x2](und): Audio: aac (LC)\n  Stream #0:2[0x3](eng): Audio: aac (LC)",
    { sounds: [1, 2] },
    'm4a',
  ],
  [
    'of several languages the first is heard',
    "Input #0, matroska,webm, from 'a':\n  Stream #0:0(ger): Audio: aac (LC)\n  Stream #0:1(eng): Audio: aac (LC)",
    { sounds: [0] },
    'webm',
  ],
  ['what has no input is nothing', 'a.pdf: Invalid data found', null, null],
  [
    'a photo is no recording',
    "Input #0, png_pipe, from 'a.png':\n  Stream #0:0: Video: png, rgb24(pc)",
    null,
    null,
  ],
  [
    'a private key is no recording',
    "Input #0, tty, from 'key.asc':\n  Stream #0:0: Video: ansi, pal8",
    null,
    null,
  ],
])('%s', (_, text, expected, extension) => {
  const info = parseProbe(text)
  // Compares only the fields a row names, so each row can stay with what it is about.
  if (expected) expect(info).toMatchObject(expected)
  else expect(info).toBeNull()
  expect(info && extensionFor(info)).toBe(extension)
})

test('clips, stills and waveforms are cut from a video of odd width', async () => {
  // x264 refuses odd sizes in yuv420p, so the source is kept as yuv444p in FFV1. The clip's width
  // becomes trunc(321 / 2) * 2 = 320.
  const odd = ['-f', 'lavfi', '-i', 'testsrc=s=321x181:d=2:r=10']
  const video = await make('odd.mkv', ...odd, ...TONE, '-pix_fmt', 'yuv444p', '-c:v', 'ffv1')
  const clip = `${video}-clip.mp4`
  // The start is raised to 0, but the length still counts from -2: 1 - -2 = 3 seconds, more than
  // the two recorded. The last picture, at 1.9, would have to last 1.1 seconds, which is over
  // `LONGEST_PICTURE`, so this also covers the second cut, where a picture stands on.
  await cutClip(video, -2, 1, clip, 'video')
  expect(await probeMedia(clip)).toMatchObject({ video: true, audio: true, brand: 'isom' })
  // An empty stretch is cut as 0.1 seconds, the least `lengthOf` gives; the looser bound leaves
  // room for whole MP3 frames.
  await cutClip(video, 1, 1, `${video}.mp3`, 'audio')
  expect((await probeMedia(`${video}.mp3`)).duration).toBeLessThan(0.3)

  // A PNG starts with one byte that isn't text, then these three letters. Null becomes an empty
  // string and fails the comparison.
  const isPng = (bytes: Uint8Array | null) => Buffer.from(bytes ?? []).toString('latin1', 1, 4)
  const still = await framePicture(video, 1)
  expect(isPng(still)).toBe('PNG')
  expect(isPng(await waveformPicture(video, 0, 2, '#C0392B'))).toBe('PNG')
  await pictureVideo(still, `${video}.mp3`, `${video}-slide.mp4`)
  const slide = await probeMedia(`${video}-slide.mp4`)
  expect(slide).toMatchObject({ video: true, audio: true })
  // The still is looped without end, so only the sound's length stops the video.
  expect(slide.duration).toBeLessThan(0.5)
  await expect(stat(`${video}-slide.mp4.png`)).rejects.toThrow('ENOENT')
  // The same missing file ends differently: `drawPng` turns a failed run into null, while
  // `cutClip` throws with ffmpeg's own words.
  await expect(framePicture('/nowhere.mp4', 0)).resolves.toBeNull()
  await expect(cutClip('/nowhere.mp4', 0, 1, clip, 'video')).rejects.toThrow(
    /^Could not cut a clip from nowhere.mp4: .*No such file/,
  )
  await expect(cutClip(video, 9, 10, clip, 'video')).rejects.toThrow(': it ends earlier')
})

test('speech is decoded to 16 kHz mono, with its progress', async () => {
  const file = await make('tone.m4a', ...TONE, '-ac', '2')
  const seen: number[] = []
  await decodeAudio(file, `${file}.wav`, { onProgress: (seconds) => seen.push(seconds) })
  const wav = await readFile(`${file}.wav`)
  // Bytes 22 and 24 of the WAV header hold the channel count and the sample rate. The source was
  // made stereo, so the single channel comes from decoding.
  expect([wav.readUInt16LE(22), wav.readUInt32LE(24)]).toEqual([1, 16_000])
  // 2 * 16,000 * 2 + 44 = 64,044 bytes expected; 5,000 of leeway is about 0.16 seconds of sound.
  expect(Math.abs(wav.length - decodedSize(2))).toBeLessThan(5_000)
  expect(seen.at(-1)).toBeCloseTo(2, 1)
})

test('what can go wrong says what to do next', async () => {
  const file = join(await temporaryFolder('media'), 'notes.pdf')
  await writeFile(file, '%PDF-1.4')
  await expect(probeMedia(file)).rejects.toMatchObject({
    code: 'unsupported-format',
    message:
      'notes.pdf is not a recording this app can read. Export it as MP4, M4A, MP3 or WAV and try again.',
  })
  await expect(probeMedia(`${file}x`)).rejects.toThrow(`Recording not found: ${file}x`)
  await expect(ensureSpace('/', 1e18, 'Copying a.mp4 (1.0 TB)')).rejects.toThrow(
    /^Not enough disk space. Copying a.mp4 \(1.0 TB\) needs 1000000 TB, but only .* is free. Free up space/,
  )
  // The path is looked up at each run, and this variable wins over a bundled or installed ffmpeg,
  // so the stub works at once.
  vi.stubEnv('QUILLMOOR_FFMPEG', '/nowhere/ffmpeg')
  await expect(probeMedia(file)).rejects.toMatchObject({ code: 'decoder-missing' })
  vi.unstubAllEnvs()
})

test('a video is made without the hardware encoder where that refuses', async () => {
  const file = join(await temporaryFolder('media'), 'clip.mp4')
  const picture = ['-f', 'lavfi', '-i', 'testsrc=s=64x64:d=1:r=5']
  const encoders: (string | undefined)[] = []
  // Called once for each attempt, so the list records which encoders were tried and in what order.
  // The `true` below asks for the hardware on any system, and `-y` lets the second attempt
  // overwrite what the first may have left.
  const { code } = await runEncoder((h264) => {
    encoders.push(h264[1])
    return ['-y', '-loglevel', 'error', ...picture, ...h264, file]
  }, true)
  expect([code, encoders]).toEqual([0, ['h264_videotoolbox', 'libx264']])
})
