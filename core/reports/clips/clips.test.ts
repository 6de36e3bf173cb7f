/*
 * Follows a tagged Note from its anchor to a cut file in small temporary workspaces. It starts
 * with the arithmetic of the bounds, goes on to what lets a Note play and which files an export
 * leaves in its folder, and ends with the cache's limit on parallel cuts. The export test cuts
 * real media that ffmpeg generates, while the cache test puts a shell script in ffmpeg's place
 * that logs when each cut starts and ends.
 */
import { chmod, mkdir, readdir, readFile, stat, utimes, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { temporaryFolder, temporaryWorkspace } from '../../../test/temporary-workspace'
import { runFfmpeg } from '../../sessions/media/ffmpeg'
import { probeMedia } from '../../sessions/media/probe'
import { checkReport, exportReport } from '../export-report'
import { clipBounds } from './clip-bounds'
import { ClipCache } from './clip-cache'
import { type Clip, noteClip } from './note-clip'

/**
 * The moment lasts one second, so a `start` of 2 anchors 2 to 3, which padding turns into a clip
 * from 1 to 4. With empty `tags` the Note is no clip.
 */
const note = (id: string, start: number, tags = 'code-clip') =>
  `notes:\n  - id: note-${id}\n    anchor: { kind: transcript, start: ${start}, end: ${start + 1} }\n    text: ""\n    quote: "Too dear."\n    tags: [${tags}]\n`
/**
 * Without `times` the transcript only keeps an order, and `noteClip` has to refuse its Notes.
 */
const session = (id: string, notes: string, recording: string, times = true) => ({
  [`studies/a/sessions/${id}/session.yaml`]: `id: ${id}\nname: ${id} talk\n${recording}`,
  [`studies/a/sessions/${id}/transcript.yaml`]: `session: ${id}\n${times ? '' : 'timing: order\n'}segments: []\n`,
  [`studies/a/sessions/${id}/notes.yaml`]: notes,
})
const VIDEO = 'recording: { file: recording.mp4, kind: video, duration: 4 }\n'
const SOUND = 'recording: { file: recording.mp3, kind: audio, duration: 4 }\n'

/**
 * Both files last four seconds, as `VIDEO` and `SOUND` state, so bounds worked out from the YAML
 * also fit the real media.
 */
async function recording(): Promise<[video: Buffer, sound: Buffer]> {
  const folder = await temporaryFolder('media')
  const make = async (name: string, ...args: string[]) => {
    await runFfmpeg(['-y', ...args, '-f', 'lavfi', '-i', 'sine=duration=4', join(folder, name)])
    return readFile(join(folder, name))
  }
  return [await make('a.mp4', '-f', 'lavfi', '-i', 'testsrc=s=64x36:d=4:r=2'), await make('a.mp3')]
}

test('a clip has a second more on each side, within the recording', () => {
  expect(clipBounds(0.4, 3, 120)).toEqual({ start: 0, end: 4 })
  expect(clipBounds(118.5, 119.8, 120)).toEqual({ start: 117.5, end: 120 })
  // An end before the start counts as the start: 9 and 5 give 9 - 1 and 9 + 1. With no known
  // duration nothing caps the end.
  expect(clipBounds(9, 5, null)).toEqual({ start: 8, end: 10 })
})

test('only a Note tagged Clip plays, and one that can’t says why', async () => {
  const { workspace } = await temporaryWorkspace({
    files: {
      ...session('S01', note('aaaaaaaaaa', 2), VIDEO),
      'studies/a/sessions/S01/recording.mp4': 'film',
      ...session('S02', note('bbbbbbbbbb', 2), VIDEO),
      ...session('S03', note('cccccccccc', 2), ''),
      ...session('S04', note('dddddddddd', 2, ''), VIDEO),
      ...session('S05', note('eeeeeeeeee', 2), VIDEO, false),
      'studies/a/sessions/S05/recording.mp4': 'film',
      ...session('S06', note('ffffffffff', 5), VIDEO),
      'studies/a/sessions/S06/recording.mp4': 'film',
    },
  })
  const of = async (letter: string) => {
    const found = await noteClip(workspace, `note-${letter.repeat(10)}`)
    return found && ('clip' in found ? [found.clip.start, found.clip.end] : found.problem)
  }
  expect(await of('a')).toEqual([1, 4])
  expect(await of('b')).toMatch(/^the recording of S02 talk is missing \(\/.+recording\.mp4\)$/)
  expect(await of('c')).toBe('S03 talk has a transcript but no recording')
  // Null, not a problem: an untagged Note was never meant to play. An unknown id, as `g` below,
  // gives the same.
  expect(await of('d')).toBeNull()
  expect(await of('e')).toBe('the transcript of S05 talk has no times')
  // 5 less the padding is 4, just where the recording ends, so nothing would be left to play.
  expect(await of('f')).toBe('its moment is later than the recording of S06 talk ends')
  expect(await of('g')).toBeNull()
})

test('an exported report has its clips beside it, and tells which couldn’t be cut', async () => {
  const [video, sound] = await recording()
  const { workspace, write } = await temporaryWorkspace({
    files: {
      ...session('S01', note('aaaaaaaaaa', 2), VIDEO),
      'studies/a/sessions/S01/recording.mp4': video,
      ...session('S02', note('bbbbbbbbbb', 1), SOUND),
      'studies/a/sessions/S02/recording.mp3': sound,
      ...session('S03', note('cccccccccc', 1), VIDEO),
      'studies/a/sessions/S03/recording.mp4': 'no film',
      'studies/a/study.yaml': 'name: Fees\n',
      'studies/a/reports/r/report.md':
        '[[note-aaaaaaaaaa]]\n\n[[note-bbbbbbbbbb]]\n\n[[note-cccccccccc]]\n\n[[note-aaaaaaaaaa]]\n',
    },
  })
  const report = 'studies/a/reports/r'
  // Four citations make three clips, because the repeated Note shares one number. The unreadable
  // film of S03 still counts here, as checking cuts nothing.
  expect(await checkReport(workspace, report)).toMatchObject({ clips: 3, problems: [] })
  const dir = join(await temporaryFolder(), 'readout clips')
  await mkdir(dir)
  const own = ['Clip 9 - S08 0.01 blurred.mp4', 'Clips.txt']
  // These have exactly the form `clipName` gives, so an export removes them although this report
  // has no clip 8 or 9. Those in `own` don't match the pattern and must survive.
  const former = ['Clip 8 - Stakeholder 1.02.03.mp3', 'Clip 9 - S08 0.01.mp4']
  for (const name of [...former, ...own]) await writeFile(join(dir, name), '')
  const { view, problems } = await exportReport(workspace, report, 'pptx', { clips: { dir } })
  // Counts what was really cut, so the failed third clip is gone from it.
  expect(view.clips).toBe(2)
  expect(problems).toEqual([
    expect.stringMatching(
      /^Clip 3 \(S03, 0:01\) couldn't be cut, so it shows as a quote: Could not cut a clip/,
    ),
  ])
  const clips = ['Clip 1 - S01 0.02.mp4', 'Clip 2 - S02 0.01.mp3']
  expect(await readdir(dir)).toEqual([...clips, ...own])
  expect(await probeMedia(join(dir, clips[0]!))).toMatchObject({ video: true, audio: true })

  // Somebody withdrew their consent.
  await write(`${report}/report.md`, 'Nobody is heard.\n')
  // With no quote left there is nothing to cut, yet the former clips still have to go. The folder
  // itself stays, since `rmdir` fails while it holds other files.
  await exportReport(workspace, report, 'pptx', { clips: { dir } })
  expect(await readdir(dir)).toEqual(own)
})

test('at most two clips are cut at once, and each only once', async () => {
  const folder = await temporaryFolder()
  const log = join(folder, 'log')
  const ffmpeg = join(folder, 'ffmpeg')
  // The `for` loop leaves the last argument, the output path, in `out`. If cuts ran strictly one
  // after another, the first would wait forever and the test would time out.
  await writeFile(
    ffmpeg,
    // The first ends only once a second one has started.
    `#!/bin/sh\necho + >> ${log}\nuntil [ "$(grep -c + ${log})" -ge 2 ]; do sleep 0.05; done\nsleep 0.1\nfor out; do :; done\necho cut > "$out"\necho - >> ${log}\n`,
  )
  await chmod(ffmpeg, 0o755)
  vi.stubEnv('QUILLMOOR_FFMPEG', ffmpeg)
  const media = join(folder, 'film.mp4')
  await writeFile(media, 'film')
  const clip = (start: number): Clip => ({
    ...{ note: 'note-a', media, kind: 'video', start, end: start + 2, at: start + 1 },
  })
  const dir = join(folder, 'clips')
  const cache = new ClipCache(dir)
  // Five requests for four different clips: the two that start at 1 come at the same time and must
  // share one cut.
  const files = await Promise.all([1, 1, 2, 3, 4].map((start) => cache.file(clip(start))))
  await cache.file(clip(1))
  const steps = (await readFile(log, 'utf8')).trim().split('\n')
  // One `+` and one `-` for each of four cuts. A second cut of the clip that starts at 1 would add
  // two more.
  expect(steps).toHaveLength(8)
  let running = 0
  // Replays the log as a running count, up at each start and down at each end, and keeps its peak.
  const most = Math.max(...steps.map((step) => (step === '+' ? ++running : --running)))
  expect(most).toBe(2)
  expect((await readdir(dir)).length).toBe(4)
  expect((await stat(dir)).mode & 0o777).toBe(0o700)

  const old = new Date(Date.now() - 31 * 86_400_000)
  // Both files now look 31 days old. Asking for the clip that starts at 2 makes it count as fresh
  // again, so pruning takes only the one that starts at 1, and three of four stay.
  await utimes(files[0]!, old, old)
  await utimes(files[2]!, old, old)
  await cache.file(clip(2)) // used again
  await cache.prune()
  expect(await readdir(dir)).toHaveLength(3)
  vi.unstubAllEnvs()
})
