import { readFile } from 'node:fs/promises'
import { runFfmpeg } from '../core/sessions/media/ffmpeg'

/** A tone that tells the time: 300 Hz in the first second, 100 Hz more in each that follows. */
export const TELLING_TONE = 'sin(2*PI*(300+100*floor(t))*t)/2'
const RATE = 16_000

export const sound = (seconds: number, tone = TELLING_TONE): string[] => [
  ...['-f', 'lavfi', '-i', `aevalsrc=exprs='${tone}':d=${seconds}:s=${RATE}`],
]

/** Brightens by ten steps a second, so that a picture tells the time, too. */
export const pictures = (seconds: number, change = 'null'): string[] => [
  ...['-f', 'lavfi', '-i'],
  `color=s=64x36:d=${seconds}:r=10,geq=lum='16+10*floor(T)':cb=128:cr=128,${change}`,
]

export async function makeRecording(file: string, ...args: string[]): Promise<string> {
  const { code, stderr } = await runFfmpeg(['-v', 'error', ...args, file])
  if (code !== 0) throw new Error(stderr)
  return file
}

/** The second that is heard in the middle of each second of a file; null where it is silent. */
export async function secondsHeard(file: string): Promise<(number | null)[]> {
  const raw = await makeRecording(
    `${file}.raw`,
    '-i',
    file,
    '-ac',
    '1',
    '-ar',
    `${RATE}`,
    '-f',
    's16le',
  )
  const samples = new Int16Array(new Uint8Array(await readFile(raw)).buffer)
  return Array.from({ length: Math.floor(samples.length / RATE) }, (_, second) => {
    const middle = samples.subarray((second + 0.25) * RATE, (second + 0.75) * RATE)
    if (Math.max(...middle) < 500) return null
    const turns = middle.filter((value, at) => value < 0 !== (middle[at - 1] ?? value) < 0).length
    return Math.round((turns - 300) / 100) + 0 // never -0
  })
}

/** The second whose picture a video shows at a moment. */
export async function secondSeen(file: string, at: number): Promise<number> {
  const grey = ['-vf', 'format=gray', '-frames:v', '1', '-f', 'rawvideo']
  const [bright = 0] = await readFile(
    await makeRecording(`${file}.grey`, '-ss', `${at}`, '-i', file, ...grey),
  )
  // Black is 16 in a film, and 0 in a picture.
  return Math.round((bright * 219) / 255 / 10)
}
