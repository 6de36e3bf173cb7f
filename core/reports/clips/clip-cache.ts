import { createHash } from 'node:crypto'
import { mkdir, readdir, rename, rm, stat, utimes } from 'node:fs/promises'
import { join } from 'node:path'
import type { Workspace } from '../../kernel/model/workspace'
import type { ClipSource } from '../../sessions/media/media-scheme'
import { writeFileAtomic } from '../../system/atomic-file'
import { readFile } from '../../system/read-file'
import { hexDigits } from '../model/colours'
import { clipExtension, clipPicture, cutTo } from './make-clip'
import { type Clip, noteClip } from './note-clip'

/** In the app's own data. */
export const CLIPS_FOLDER = 'clips'

/** Cutting takes a whole processor. */
const AT_ONCE = 2
const KEPT_DAYS = 30
const DAY_MS = 24 * 60 * 60 * 1000
/** Counts up when files are cut another way. */
const FORMAT = 1

/** Clips cut once play at once from then on. All the app's cutting goes through it. */
export class ClipCache implements ClipSource<Clip> {
  private readonly cutting = new Map<string, Promise<string>>()
  private working = 0
  private readonly waiting: (() => void)[] = []

  constructor(private readonly folder: string) {}

  async clipOf(workspace: Workspace, note: string): Promise<Clip | null> {
    const found = await noteClip(workspace, note)
    return found && 'clip' in found ? found.clip : null
  }

  async file(clip: Clip): Promise<string> {
    const file = join(this.folder, `${await this.key(clip)}.${clipExtension(clip)}`)
    const running = this.cutting.get(file)
    if (running) return running
    const cut = this.cutOnce(clip, file).finally(() => this.cutting.delete(file))
    this.cutting.set(file, cut)
    return cut
  }

  private async cutOnce(clip: Clip, file: string): Promise<string> {
    const cached = await stat(file).catch(() => null)
    if (cached?.isFile()) {
      await utimes(file, new Date(), new Date()).catch(() => undefined)
      return file
    }
    return this.limit(async () => {
      await this.makeFolder()
      const part = `${file}.${process.pid}.part`
      try {
        await cutTo(clip, part)
        await rename(part, file)
      } finally {
        await rm(part, { force: true })
      }
      return file
    })
  }

  async picture(clip: Clip, colour: string): Promise<Uint8Array | null> {
    const shown = clip.kind === 'video' ? 'middle' : hexDigits(colour)
    const file = join(this.folder, `${await this.key(clip)}-${shown}.png`)
    const cached = await readFile(file).catch(() => null)
    if (cached) return cached
    const picture = await this.limit(() => clipPicture(clip, colour))
    if (picture) {
      await this.makeFolder().catch(() => undefined)
      await writeFileAtomic(file, picture).catch(() => undefined)
    }
    return picture
  }

  /** Others who use this machine have no business with the interviews. */
  private makeFolder = () => mkdir(this.folder, { recursive: true, mode: 0o700 })

  /** Removes what nobody has used for so long. */
  async prune(days = KEPT_DAYS): Promise<void> {
    for (const name of await readdir(this.folder).catch(() => [])) {
      const file = join(this.folder, name)
      const found = await stat(file).catch(() => null)
      if (found?.isFile() && Date.now() - found.mtimeMs > days * DAY_MS)
        await rm(file, { force: true }).catch(() => undefined)
    }
  }

  /** Runs the work once fewer than two others are running. */
  async limit<T>(work: () => Promise<T>): Promise<T> {
    if (this.working < AT_ONCE) this.working++
    else await new Promise<void>((resolve) => this.waiting.push(resolve))
    try {
      return await work()
    } finally {
      // Whoever waits longest takes over the place.
      const next = this.waiting.shift()
      if (next) next()
      else this.working--
    }
  }

  /** Another one when the recording changes; fails when it can't be read. */
  async key({ media, kind, start, end }: Clip): Promise<string> {
    const { size, mtimeMs } = await stat(media)
    const told = JSON.stringify([FORMAT, media, size, mtimeMs, kind, start, end])
    return createHash('sha1').update(told).digest('hex').slice(0, 20)
  }
}
