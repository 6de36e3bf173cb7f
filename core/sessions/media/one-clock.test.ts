/*
 * Makes recordings whose sound and pictures tell their own second, then checks that the length,
 * the decoded sound, a clip and the player's copy agree on what lies at each moment. Each case in
 * the table gives ffmpeg's arguments and whatever differs from the defaults. One file goes through
 * probing, decoding, cutting and copying in turn. A second test follows a copy and the files
 * beside it through tidying.
 */
import { readdir, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import {
  makeRecording,
  pictures,
  secondSeen,
  secondsHeard,
  sound,
  TELLING_TONE,
} from '../../../test/telling-recording'
import { temporaryFolder } from '../../../test/temporary-workspace'
import type { CopyKind } from '../model/playable'
import { cutClip } from './cut-clip'
import { decodeAudio } from './decode'
import { PlayerCopies } from './player-copies'
import { probeMedia } from './probe'

const H264 = ['-c:v', 'libx264', '-pix_fmt', 'yuv420p']
const VP8 = ['-c:v', 'libvpx', '-c:a', 'libopus']
/**
 * Speaker 0 sounds in the even seconds and speaker 1 in the odd ones, so all twelve are heard only
 * when both tracks are mixed.
 */
const inTurn = (speaker: number) => sound(12, `${TELLING_TONE}*eq(mod(floor(t),2),${speaker})`)
const quiet = (seconds: number) => Array.from({ length: seconds }, () => null)
const count = (from: number, to: number) => Array.from({ length: to - from }, (_, at) => from + at)

/** As phones, meeting tools, screen recorders and dictaphones write them. */
interface Made {
  make: string[]
  /**
   * By second of the recording, null for silence; 0 to 11 when left out.
   */
  heard?: (number | null)[]
  /** In the clip. */
  seen?: number
  /** What the player gets in its place. */
  copy?: CopyKind
}

const RECORDINGS: Record<string, Made> = {
  'usual.mp4': { make: [...pictures(12), ...sound(12), ...H264] },
  'its sound begins late.mp4': {
    make: [...pictures(12), '-itsoffset', '5', ...sound(7), ...H264],
    heard: [...quiet(5), ...count(0, 7)],
  },
  'muted for a while.webm': {
    make: [...pictures(12), ...sound(12), '-af', "aselect='lt(t,3)+gte(t,7)'", ...VP8],
    heard: [...count(0, 3), ...quiet(4), ...count(7, 12)],
    copy: 'sound',
  },
  'muted for a while.mp4': {
    make: [...pictures(12), ...sound(12), '-af', "aselect='lt(t,3)+gte(t,7)'", ...H264],
    heard: [...count(0, 3), ...quiet(4), ...count(7, 12)],
    copy: 'sound',
  },
  'its times begin late.ogg': {
    make: [...sound(12), '-c:a', 'libopus', '-output_ts_offset', '20'],
    copy: 'times',
  },
  'its times begin late.webm': {
    make: [...pictures(12), ...sound(12), ...VP8, '-output_ts_offset', '20'],
    copy: 'times',
  },
  'without a length.webm': {
    make: [...pictures(12), ...sound(12), ...VP8, '-live', '1'],
    copy: 'times',
  },
  'a track for each speaker.mp4': {
    make: [
      ...[...pictures(12), ...inTurn(0), ...inTurn(1), ...H264],
      ...['-map', '0', '-map', '1', '-map', '2'],
    ],
    copy: 'sound',
  },
  'pictures of what changes.mp4': {
    make: [...pictures(12, "select='eq(n,0)+eq(n,30)'"), ...sound(12), '-vsync', 'vfr', ...H264],
    seen: 3,
  },
  'packed samples.wav': { make: [...sound(12), '-ar', '8000', '-c:a', 'adpcm_ima_wav'] },
  'variable, without a header.mp3': {
    make: [
      ...sound(12, `gte(t,6)*(${TELLING_TONE}+(random(0)-0.5)/20)`),
      ...['-q:a', '2', '-write_xing', '0', '-id3v2_version', '0'],
    ],
    heard: [...quiet(6), ...count(6, 12)],
    copy: 'times',
  },
}

test.each(Object.entries(RECORDINGS))(
  'a moment is the same for the player, the transcript and the clips: %s',
  async (name, { make, heard = count(0, 12), seen = 8, copy = null }) => {
    const file = await makeRecording(join(await temporaryFolder('media'), name), ...make)
    const { duration, video } = await probeMedia(file)
    expect(Math.round(duration!)).toBe(12)
    await decodeAudio(file, `${file}.transcribed.wav`)
    expect((await secondsHeard(`${file}.transcribed.wav`)).slice(0, 12)).toEqual(heard)
    const clip = `${file}.clip.${video ? 'mp4' : 'mp3'}`
    await cutClip(file, 8, 11, clip, video ? 'video' : 'audio')
    // Where the sound begins 5 seconds late, places 8 to 10 hold the tones 3, 4 and 5.
    expect((await secondsHeard(clip)).slice(0, 3)).toEqual(heard.slice(8, 11))
    // Half a second into the clip is 8.5 in the recording, hence 8 by default.
    if (video) expect(await secondSeen(clip, 0.5)).toBe(seen)

    // Making a copy only checks that the Session's file exists, so the recording can serve as its
    // own.
    const played = { recording: file, session: file }
    const copies = new PlayerCopies(`${file}.copies`)
    // With `last` set, the sound is looked through and the copy awaited, so no more is to come.
    expect(await copies.playable(played, true)).toMatchObject({ copy, more: false })
    if (!copy) return
    expect((await secondsHeard(await copies.file(played, copy))).slice(0, 12)).toEqual(heard)
    // Where no copy can be made, the recording plays as it is.
    const nowhere = new PlayerCopies(`${file}/copies`)
    // The folder would lie beneath the recording, which is a plain file, so making the copy fails
    // and `playable` turns that into null.
    expect(await nowhere.playable(played, true)).toMatchObject({ copy: null, more: false })
  },
)

test('a copy goes with its recording, and with its Session where the recording stays', async () => {
  const folder = await temporaryFolder('media')
  const copies = new PlayerCopies(join(folder, 'copies'))
  const session = join(folder, 'session.yaml')
  const recording = await makeRecording(join(folder, 'talk.mp3'), ...sound(1))
  const left = () => readdir(join(folder, 'copies'))
  for (const deleted of [session, recording]) {
    // The first round deletes the Session, so it is written again here; the recording goes last
    // because nothing remakes it.
    await writeFile(session, '')
    const copy = await copies.file({ recording, session }, 'times')
    await writeFile(`${copy}.1.part`, 'cut short')
    await copies.tidy()
    // The copy, its `.of` file and the unfinished part: while both sources exist, tidying keeps
    // even that.
    expect(await left()).toHaveLength(3)
    await rm(deleted)
    await copies.tidy()
    expect(await left()).toEqual([])
  }
})
