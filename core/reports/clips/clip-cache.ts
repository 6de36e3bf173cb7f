import { createHash } from 'node:crypto'
import { stat } from 'node:fs/promises'
import { join } from 'node:path'
import type { Workspace } from '../../kernel/model/workspace'
import { KeptFiles } from '../../sessions/media/kept-files'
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
/** Counts up when files are cut another way. */
const FORMAT = 2

/** Clips cut once play at once from then on. All the app's cutting goes through it. */
export class ClipCache implements ClipSource<Clip> {
  private readonly kept: KeptFiles
  private working = 0
  private readonly waiting: (() => void)[] = []

  constructor(folder: string) {
    this.kept = new KeptFiles(folder)
  }

  async clipOf(workspace: Workspace, note: string): Promise<Clip | null> {
    const found = await noteClip(workspace, note)
    return found && 'clip' in found ? found.clip : null
  }

  async file(clip: Clip): Promise<string> {
    const name = `${await this.key(clip)}.${clipExtension(clip)}`
    return this.kept.file(name, (part) => this.limit(() => cutTo(clip, part)))
  }

  async picture(clip: Clip, colour: string): Promise<Uint8Array | null> {
    const shown = clip.kind === 'video' ? 'middle' : hexDigits(colour)
    const file = join(this.kept.folder, `${await this.key(clip)}-${shown}.png`)
    const cached = await readFile(file).catch(() => null)
    if (cached) return cached
    const picture = await this.limit(() => clipPicture(clip, colour))
    if (picture) {
      await this.kept.makeFolder().catch(() => undefined)
      await writeFileAtomic(file, picture).catch(() => undefined)
    }
    return picture
  }

  prune = (days?: number): Promise<void> => this.kept.prune(days)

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
