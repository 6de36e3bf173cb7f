import { constants } from 'node:fs'
import { open } from 'node:fs/promises'
import { dirname } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { inFarTurn, isFar } from './far-disks'

/**
 * What is written stays in the machine's memory for up to half a minute: after a power cut the file
 * is there, and empty. Getting it onto the disk takes long, on macOS some 20 ms a file, so that
 * happens behind the save, for all that was written in a moment.
 */
const MOMENT_MS = 100
/** Of Node's four threads for files, some stay free for who waits for them. */
const AT_ONCE = 2

/** Waits until a file's content, or a folder's names, are on the disk. */
export async function onDisk(path: string): Promise<void> {
  const file = await open(path, constants.O_RDONLY | (constants.O_NONBLOCK ?? 0))
  try {
    await file.sync()
  } catch (problem) {
    // Some drives know no such call, and write as they see fit.
    if (!['EINVAL', 'ENOTSUP', 'ENOSYS'].includes((problem as NodeJS.ErrnoException).code ?? ''))
      throw problem
  } finally {
    await file.close()
  }
}

/** A folder holds the names of its files. */
const withFolders = (files: string[]) => [...files, ...new Set(files.map(dirname))]

/** What is gone by now is no concern. */
async function allOnDisk(files: string[]): Promise<void> {
  const left = withFolders(files).values()
  const work = async () => {
    for (const path of left) {
      const write = () => onDisk(path).catch(() => undefined)
      await (isFar(path) ? inFarTurn(write) : write())
    }
  }
  await Promise.all(Array.from({ length: AT_ONCE }, work))
}

/** What one kind of disk has yet to write; another may never answer. */
class Unwritten {
  private waiting = new Map<string, boolean>()
  private underWay = new Map<string, boolean>()
  /** Ends once what waits, or is under way, was written. */
  private round: Promise<void> | undefined

  add(path: string, isFirst: boolean): void {
    this.waiting.set(path, isFirst)
    this.round ??= this.write()
  }

  private async write(): Promise<void> {
    await wait(MOMENT_MS, undefined, { ref: false })
    this.underWay = this.waiting
    this.waiting = new Map()
    for (const files of this.lists()) await allOnDisk(files)
    this.underWay = new Map()
    this.round = undefined
    for (const [path, isFirst] of this.waiting) this.add(path, isFirst)
  }

  async written(): Promise<void> {
    const rounds = [this.underWay, this.waiting].filter(({ size }) => size > 0)
    for (const _ of rounds) await this.round
  }

  /** Those that others lead to, and then the others. */
  lists(): [string[], string[]] {
    const all = [...new Map([...this.underWay, ...this.waiting])]
    const those = (wanted: boolean) =>
      all.flatMap(([path, isFirst]) => (isFirst === wanted ? path : []))
    return [those(true), those(false)]
  }
}

const near = new Unwritten()
const far = new Unwritten()

/**
 * Has a file written to the disk within a moment, with its name or the loss of it. `isFirst` is for
 * what others lead to: after a power cut they must find it.
 */
export function soonOnDisk(path: string, isFirst = false): void {
  const disk = isFar(path) ? far : near
  disk.add(path, isFirst)
}

/** Waits until the disks have all that this program wrote so far. */
export const allWritten = (): Promise<unknown> =>
  Promise.all([near, far].map((disk) => disk.written()))

// The tool ends at once, and an agent waits for that: the system's own program does the rest. On
// macOS it takes no names and writes whatever is left.
process.once('exit', () => {
  const paths = [near, far].flatMap((disk) => disk.lists().flatMap(withFolders))
  if (paths.length === 0) return
  const { spawn } = process.getBuiltinModule('node:child_process') // few programs of the tool need it
  const options = { cwd: '/', detached: true, stdio: 'ignore' } as const // drives can be ejected
  spawn('sync', paths, options)
    .on('error', () => undefined)
    .unref()
})
