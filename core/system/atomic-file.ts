import { randomBytes } from 'node:crypto'
import { closeSync, constants, existsSync, linkSync, openSync, renameSync, rmSync } from 'node:fs'
import { copyFile, readdir } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { ReadableError } from '../base/errors'
import { onDisk, soonOnDisk } from './on-disk'
import { chmod, lstat, realpath, rm, stat, writeFile } from './quick-files'

export interface AtomicOptions {
  /** Permission bits of a new file; an existing one keeps its own. */
  mode?: number
  /** The file must not exist yet. */
  exclusive?: boolean
  /** The content is on the disk before the file gets its name: for what must never be found empty. */
  onDiskFirst?: boolean
  /**
   * Does the last step by calling `replace`, or refuses it by failing. That is over
   * before anything else runs here, so that a look right before it still holds.
   * `temporary` holds the new content until then.
   */
  atLast?(replace: Replace, temporary: string): Promise<void>
}

/** Whether a file, which has another name by now, is as it was when its change was found to be due. */
export type IsStill = (file: string) => boolean

/**
 * Another program may write between that look and the last step. With `isStill` such a file isn't
 * replaced, and the answer is false.
 */
type Replace = (isStill?: IsStill) => boolean

/** The system's own code stays, for callers that act on it. */
export class DiskFullError extends ReadableError {
  readonly code = 'ENOSPC'

  constructor(cause: unknown) {
    super('Not enough disk space. The disk is full. Free up space and try again.', { cause })
  }
}

/** Only the file itself can be in the way where a new one could be written beside it. */
export class LockedError extends ReadableError {
  constructor(file: string, cause: unknown) {
    super(`Locked: ${file} can’t be changed. Unlock it in the Finder, then try again.`, { cause })
  }
}

/** The system names the temporary file, which is gone by then. */
function explained(problem: unknown, temporary: string, target: string): unknown {
  const { code, syscall, path, message } = Object(problem) as NodeJS.ErrnoException
  if (code === 'ENOSPC') return new DiskFullError(problem)
  if (code === 'EPERM' && syscall === 'rename') return new LockedError(target, problem)
  return path === temporary
    ? Object.assign(problem as Error, { path: target, message: message.replace(path, target) })
    : problem
}

/** Younger leftovers may belong to a write still under way in another process. */
const LEFTOVER_MS = 60_000

export const isTempName = (name: string): boolean => /^\.~.+\.[0-9a-f]{12}\.tmp$/.test(name)

/** File systems allow 255 bytes; the rest of a temporary name takes 20. */
const MAX_NAME_BYTES = 235

function temporaryName(name: string): string {
  let shown = name
  while (Buffer.byteLength(shown) > MAX_NAME_BYTES) shown = shown.slice(0, -1)
  return `.~${shown}.${randomBytes(6).toString('hex')}.tmp`
}

/**
 * Replaces a file in one step: readers see the old content or the new, never a
 * half. `fill` creates the file at the temporary path it is given.
 */
export async function replaceWith(
  file: string,
  options: AtomicOptions,
  fill: (temporary: string) => Promise<void>,
): Promise<void> {
  const target = await realpath(file).catch(() => file)
  const temporary = join(dirname(target), temporaryName(basename(target)))
  const current = options.exclusive ? null : await stat(target).catch(() => null)
  try {
    await fill(temporary)
    const mode = current ? current.mode & 0o7777 : options.mode
    if (mode !== undefined) await chmod(temporary, mode)
    if (options.onDiskFirst) await onDisk(temporary)
    const replace: Replace = (isStill) => {
      if (options.exclusive) placeNew(temporary, target)
      else if (!isStill) renameSync(temporary, target)
      else if (!replaceIf(temporary, target, isStill)) return false
      soonOnDisk(target)
      return true
    }
    if (options.atLast) await options.atLast(replace, temporary)
    else replace()
  } catch (problem) {
    throw explained(problem, temporary, target)
  } finally {
    // Left on a full disk, it goes when the Workspace is opened next.
    await rm(temporary, { force: true }).catch(() => undefined)
  }
}

function placeNew(temporary: string, target: string): void {
  try {
    linkSync(temporary, target)
  } catch (problem) {
    if ((problem as NodeJS.ErrnoException).code === 'EEXIST') throw problem
    // A volume without hard links: claim the name, then fill it.
    closeSync(openSync(target, 'wx'))
    renameSync(temporary, target)
  }
}

/**
 * Replaces a file if `isStill` says that the old one is the one to go. Node can't swap two files: a
 * second name keeps the old one until that look, which sees what anybody wrote into it before.
 */
function replaceIf(temporary: string, target: string, isStill: IsStill): boolean {
  const aside = join(dirname(target), temporaryName(basename(target)))
  try {
    linkSync(target, aside)
  } catch {
    renameSync(temporary, target) // a new file, or a volume without hard links
    return true
  }
  try {
    renameSync(temporary, target)
    // This waits for whoever has opened the old one and is just emptying it.
    renameSync(aside, temporary)
    if (isStill(temporary)) return true
    linkSync(target, aside)
    renameSync(temporary, target)
    renameSync(aside, temporary)
    return false
  } finally {
    rmSync(aside, { force: true })
  }
}

/**
 * Removes a file if `isStill` says that it's the one to go, and tells whether it
 * did. The look comes after the file has left its name: what anybody wrote there
 * before is seen, and what they write after is a new file.
 */
export function removeIf(file: string, isStill: IsStill): boolean {
  const aside = join(dirname(file), temporaryName(basename(file)))
  renameSync(file, aside)
  let goes = false
  try {
    goes = isStill(aside)
  } finally {
    if (!goes) putBack(aside, file)
  }
  rmSync(aside, { force: true })
  return goes
}

/** Whoever wrote the file anew in between has written over this one. */
function putBack(aside: string, file: string): void {
  try {
    linkSync(aside, file)
  } catch {
    if (!existsSync(file)) renameSync(aside, file) // a volume without hard links
  }
}

export const writeFileAtomic = (
  file: string,
  data: string | Uint8Array,
  options: AtomicOptions = {},
): Promise<void> =>
  replaceWith(file, options, (temporary) => writeFile(temporary, data, { flag: 'wx' }))

/** Clones the content where the volume can, else copies it. */
export const copyFileAtomic = (
  source: string,
  destination: string,
  options: AtomicOptions = {},
): Promise<void> =>
  replaceWith(destination, options, (temporary) =>
    copyFile(source, temporary, constants.COPYFILE_EXCL | constants.COPYFILE_FICLONE),
  )

/** Removes what writes cut short by a crash left behind, and names it. */
export async function removeLeftovers(
  root: string,
  isIgnored: (path: string) => boolean,
): Promise<string[]> {
  const removed: string[] = []
  const sweep = async (folder: string): Promise<void> => {
    const entries = await readdir(join(root, folder), { withFileTypes: true }).catch(() => [])
    const inside: Promise<void>[] = []
    for (const entry of entries) {
      const path = folder ? `${folder}/${entry.name}` : entry.name
      if (entry.isFile() && isTempName(entry.name)) {
        if (await removeIfOld(join(root, path))) removed.push(path)
      } else if (entry.isDirectory() && !isIgnored(path)) inside.push(sweep(path))
    }
    await Promise.all(inside)
  }
  await sweep('')
  return removed
}

async function removeIfOld(file: string): Promise<boolean> {
  try {
    const { mtimeMs, birthtimeMs } = await lstat(file)
    if (Date.now() - Math.max(mtimeMs, birthtimeMs) <= LEFTOVER_MS) return false
    await rm(file)
    return true
  } catch {
    return false
  }
}
