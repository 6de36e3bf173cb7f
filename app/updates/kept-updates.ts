import { readlinkSync, realpathSync, renameSync, rmSync, symlinkSync } from 'node:fs'
import { mkdir, readdir, rename, rm } from 'node:fs/promises'
import { dirname, join, relative, sep } from 'node:path'
import { ReadableError } from '../../core/base/errors'
import { isThere } from '../../core/kernel/workspace-path'
import { runProgram } from '../../core/system/run-program'
import { isWholePackage } from './file-list'
import {
  BEFORE,
  CAME_UP,
  CURRENT,
  FAILED_STARTS,
  PACKAGE_FOLDER,
  STARTS,
  UPDATES_FOLDER,
} from './package-layout'

class DamagedUpdateError extends Error {
  constructor() {
    super('sha512 checksum mismatch in the unpacked update')
  }
}

/**
 * The updates of one downloaded package, a folder each. Installing one only leads its launcher
 * there: no file of a version that runs is ever replaced.
 */
export class KeptUpdates {
  private readonly all: string
  /** The version that was downloaded by hand. */
  private readonly downloaded: string

  constructor(
    dataFolder: string,
    /** The running app's files. */
    appFolder: string,
    private readonly running: string,
  ) {
    this.all = join(dataFolder, UPDATES_FOLDER)
    const [first = '..'] = relative(realPath(this.all), realPath(appFolder)).split(sep)
    this.downloaded = first === '..' ? running : first
  }

  private folder(...path: string[]): string {
    return join(this.all, this.downloaded, ...path)
  }

  /** Where a version's archive is downloaded to. */
  archive(version: string): string {
    return this.folder(version, 'archive')
  }

  /** An error that names the folder, when that is why something failed. */
  refusal(problem: unknown): ReadableError | null {
    const { code = '', path = '' } = Object(problem) as NodeJS.ErrnoException
    if (!/^(EACCES|EPERM|EROFS|ENOTDIR)$/.test(code) || !path.startsWith(this.all)) return null
    return new ReadableError(
      `Updates can’t be kept in ${this.all}. Make that folder writable, then check again.`,
      { cause: problem },
    )
  }

  /** Whether it's there as it was packaged: a power cut may have taken some of it. */
  has(version: string): Promise<boolean> {
    return isWholePackage(this.packageOf(version))
  }

  hasFailed(version: string): Promise<boolean> {
    return isThere(this.folder(FAILED_STARTS, version))
  }

  /** Unpacks an archive that was checked. All of it is on the disk before it counts as there. */
  async unpack(version: string): Promise<void> {
    const archive = this.archive(version)
    const unpacking = this.folder(version, 'unpacking')
    for (const old of [unpacking, this.packageOf(version)])
      await rm(old, { recursive: true, force: true })
    await mkdir(unpacking, { recursive: true })
    try {
      const options = ['--no-same-owner', '-xzf', archive, '-C', unpacking]
      const { code, err } = await runProgram('tar', options)
      if (code !== 0) throw new Error(err || 'The update couldn’t be unpacked')
      const unpacked = join(unpacking, PACKAGE_FOLDER)
      if (!(await isWholePackage(unpacked))) throw new DamagedUpdateError()
      await flush(unpacking)
      await rename(unpacked, this.packageOf(version))
      await flush(unpacking)
    } finally {
      for (const left of [unpacking, archive]) await rm(left, { recursive: true, force: true })
    }
  }

  /** From now on this version starts. Each step is whole or not done. */
  install(version: string): void {
    if (this.running === this.downloaded) rmSync(this.folder(BEFORE), { force: true })
    else this.lead(BEFORE, this.running)
    this.lead(CURRENT, version)
  }

  private lead(name: string, version: string): void {
    const link = this.folder(`${name}.new`)
    rmSync(link, { force: true })
    symlinkSync(join(version, PACKAGE_FOLDER), link)
    renameSync(link, this.folder(name))
  }

  /** The running version showed its window: its next starts need nobody who watches them. */
  cameUp(): void {
    if (this.running === this.downloaded) return
    const starts = this.folder(this.running, STARTS)
    try {
      renameSync(starts, this.folder(this.running, CAME_UP))
    } catch {
      // The launcher ends an app that has this file for long.
      rmSync(starts, { force: true })
    }
    rmSync(this.folder(FAILED_STARTS, this.running), { force: true })
    // It may be the version before, in the place of one that failed.
    if (this.versionAt(CURRENT) !== this.running) this.lead(CURRENT, this.running)
    rmSync(this.folder(BEFORE), { force: true })
  }

  /** The folder of a version's package. */
  packageOf(version: string): string {
    return this.folder(version, PACKAGE_FOLDER)
  }

  /** Removes versions that nothing starts any more; one that is on its way stays. */
  async removeOthers(coming: string | null): Promise<void> {
    const removeBut = async (folder: string, kept: (string | null)[]) => {
      for (const name of await readdir(folder).catch(() => []))
        if (!kept.includes(name)) await rm(join(folder, name), { recursive: true, force: true })
    }
    await removeBut(this.all, [this.downloaded])
    const kept = [CURRENT, BEFORE, FAILED_STARTS, this.versionAt(BEFORE), this.running, coming]
    await removeBut(this.folder(), kept)
  }

  /** Where a link leads to; null without one. */
  private versionAt(link: string): string | null {
    try {
      return dirname(readlinkSync(this.folder(link)))
    } catch {
      return null
    }
  }
}

/** Waits until everything on that disk is written, however slow it is. */
async function flush(folder: string): Promise<void> {
  const { code, err } = await runProgram('sync', process.platform === 'linux' ? ['-f', folder] : [])
  if (code !== 0) throw new Error(err || 'The update couldn’t be written to the disk')
}

/** The app knows its own folder by its real path only. */
function realPath(path: string): string {
  try {
    return realpathSync(path)
  } catch {
    return path
  }
}
