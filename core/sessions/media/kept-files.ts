import { mkdir, readdir, rename, rm, stat, utimes } from 'node:fs/promises'
import { join } from 'node:path'

const KEPT_DAYS = 30
const DAY_MS = 24 * 60 * 60 * 1000

/** Files that take long to make, in a folder of the app's own data: made once, they are there at once. */
export class KeptFiles {
  private readonly making = new Map<string, Promise<string>>()

  constructor(readonly folder: string) {}

  /** Gives the file's path. `make` fills a temporary one; callers in need of one file share its making. */
  async file(name: string, make: (part: string) => Promise<void>): Promise<string> {
    const file = join(this.folder, name)
    const running = this.making.get(file)
    if (running) return running
    const made = this.makeOnce(file, make).finally(() => this.making.delete(file))
    this.making.set(file, made)
    return made
  }

  private async makeOnce(file: string, make: (part: string) => Promise<void>): Promise<string> {
    if (await this.has(file)) return file
    await this.makeFolder()
    const part = `${file}.${process.pid}.part`
    try {
      await make(part)
      await rename(part, file)
    } finally {
      await rm(part, { force: true })
    }
    return file
  }

  /** Whoever asks goes on using it. */
  private async has(file: string): Promise<boolean> {
    const kept = await stat(file).catch(() => null)
    if (!kept?.isFile()) return false
    await utimes(file, new Date(), new Date()).catch(() => undefined)
    return true
  }

  /** Others who use this machine have no business with the interviews. */
  makeFolder = () => mkdir(this.folder, { recursive: true, mode: 0o700 })

  /** Removes what nobody has used for so long, and what was cut short by the app's end. */
  async prune(days = KEPT_DAYS): Promise<void> {
    for (const name of await readdir(this.folder).catch(() => [])) {
      const file = join(this.folder, name)
      const found = await stat(file).catch(() => null)
      const kept = name.endsWith('.part') ? Math.min(1, days) : days
      if (found?.isFile() && Date.now() - found.mtimeMs > kept * DAY_MS)
        await rm(file, { force: true }).catch(() => undefined)
    }
  }
}
