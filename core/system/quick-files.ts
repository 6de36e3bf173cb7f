import fs from 'node:fs'
import promises from 'node:fs/promises'
import { whileQuick } from './quick-stat'

/**
 * `node:fs/promises` for the many small steps of a save. On a disk of this
 * machine a step is over before a promise is made, and an action on hundreds of
 * files takes thousands of them. (Renaming over a file waits for the disk.)
 */

const quick = whileQuick(0.5)

const atOnce =
  <Given extends unknown[], Result>(
    now: (...given: Given) => Result,
    later: (...given: Given) => Promise<Result>,
  ) =>
  (...given: Given): Promise<Result> =>
    quick(
      String(given[0]),
      () => now(...given),
      () => later(...given),
    )

export const lstat = atOnce(
  (path: string) => fs.lstatSync(path),
  (path) => promises.lstat(path),
)
export const stat = atOnce(
  (path: string) => fs.statSync(path),
  (path) => promises.stat(path),
)
export const readlink = atOnce(
  (path: string) => fs.readlinkSync(path),
  (path) => promises.readlink(path),
)
export const realpath = atOnce(
  (path: string) => fs.realpathSync.native(path),
  (path) => promises.realpath(path),
)
export const mkdir = atOnce(
  (path: string, options: { recursive: true }) => void fs.mkdirSync(path, options),
  async (path, options) => void (await promises.mkdir(path, options)),
)
export const chmod = atOnce(fs.chmodSync, promises.chmod)
/** For single files: a folder's may be many. */
export const rm = atOnce(fs.rmSync, promises.rm)
export const symlink = atOnce(fs.symlinkSync, promises.symlink)
export const utimes = atOnce(fs.utimesSync, promises.utimes)

const SMALL_BYTES = 500_000

interface Options {
  mode?: number
  flag?: string | number
}

/** The types know only named flags. */
const named = (options: Options) => options as { mode?: number; flag?: string }

export function writeFile(
  path: string,
  content: string | Uint8Array,
  options: Options = {},
): Promise<void> {
  const later = () => promises.writeFile(path, content, named(options))
  return content.length < SMALL_BYTES
    ? quick(path, () => fs.writeFileSync(path, content, named(options)), later)
    : later()
}
