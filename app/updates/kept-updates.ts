import { realpathSync, renameSync, rmSync, symlinkSync } from 'node:fs'
import { mkdir, readdir, rename, rm } from 'node:fs/promises'
import { join, relative, sep } from 'node:path'
import { isThere } from '../../core/kernel/workspace-path'
import { runProgram } from '../../core/system/run-program'
import { CURRENT, PACKAGE_FOLDER, UPDATES_FOLDER } from './package-layout'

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

  has(version: string): Promise<boolean> {
    return isThere(this.folder(version, PACKAGE_FOLDER))
  }

  /** Unpacks an archive that was checked; what is cut short never counts as there. */
  async unpack(version: string): Promise<void> {
    const archive = this.archive(version)
    const unpacking = this.folder(version, 'unpacking')
    await rm(unpacking, { recursive: true, force: true })
    await mkdir(unpacking, { recursive: true })
    try {
      const options = ['--no-same-owner', '-xzf', archive, '-C', unpacking]
      const { code, err } = await runProgram('tar', options)
      if (code !== 0) throw new Error(err || 'The update couldn’t be unpacked')
      await rename(join(unpacking, PACKAGE_FOLDER), this.folder(version, PACKAGE_FOLDER))
    } finally {
      for (const left of [unpacking, archive]) await rm(left, { recursive: true, force: true })
    }
  }

  /** From now on this version starts. One step that can't be half done. */
  install(version: string): void {
    const link = this.folder(`${CURRENT}.new`)
    rmSync(link, { force: true })
    symlinkSync(join(version, PACKAGE_FOLDER), link)
    renameSync(link, this.folder(CURRENT))
  }

  /** The folder of a version's package. */
  packageOf(version: string): string {
    return this.folder(version, PACKAGE_FOLDER)
  }

  /** Removes versions that nothing starts any more. */
  async removeOthers(version: string): Promise<void> {
    const removeBut = async (folder: string, kept: string[]) => {
      for (const name of await readdir(folder).catch(() => []))
        if (!kept.includes(name)) await rm(join(folder, name), { recursive: true, force: true })
    }
    await removeBut(this.all, [this.downloaded])
    await removeBut(this.folder(), [CURRENT, this.running, version])
  }
}

/** The app knows its own folder by its real path only. */
function realPath(path: string): string {
  try {
    return realpathSync(path)
  } catch {
    return path
  }
}
