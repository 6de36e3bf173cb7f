import { createHash } from 'node:crypto'
import { readdir, rm, stat, writeFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { createChain } from '../../base/chain'
import { whereaboutsOf, whileInUse } from '../../kernel/cloud-files'
import { readFile } from '../../system/read-file'
import type { CopyKind, Playable } from '../model/playable'
import { COPY_MARGIN, ensureSpace } from './disk-space'
import { KeptFiles } from './kept-files'
import { copyExtension, makePlayerCopy, mayNeedSound, needsSound, needsTimes } from './player-copy'
import { describeMedia, type MediaInfo } from './probe'

/** In the app's own data. */
export const COPIES_FOLDER = 'played'

/** Counts up when copies are made another way. */
const FORMAT = 1
/** Beside each copy: the path of its recording, for who looks whether that is still there. */
const SOURCE = '.of'

interface Known {
  info: MediaInfo
  /** Null until the whole recording was looked through. */
  needsSound: boolean | null
}

/** Copies of recordings in which the player finds each moment. The recordings are never touched. */
export class PlayerCopies {
  private readonly kept: KeptFiles
  /** By recording as it is now. */
  private readonly known = new Map<string, Known>()
  /** To make an hour's sound anew takes a processor for half a minute: one recording after the other. */
  private readonly inTurn = createChain()

  constructor(folder: string) {
    this.kept = new KeptFiles(folder)
  }

  /** `last` takes its time where the sound needs to be made anew. */
  async playable(recording: string, last = false): Promise<Playable> {
    const key = await keyOf(recording)
    const known = this.known.get(key) ?? { info: await describeMedia(recording), needsSound: null }
    this.known.set(key, known)
    const { info } = known
    const answer = (copy: CopyKind | null, more = false): Playable => ({
      ...{ copy, more, video: info.video, audio: info.audio },
    })
    const make = (kind: CopyKind) =>
      this.file(recording, kind).then(
        () => true,
        () => false, // a full disk, or a damaged recording: it plays as it is
      )
    if (mayNeedSound(info) && known.needsSound !== false) {
      const isMade = await stat(this.pathOf(key, info, 'sound')).catch(() => null)
      if (isMade) return answer('sound')
      if (last) {
        known.needsSound ??= await needsSound(recording, info)
        if (known.needsSound && (await make('sound'))) return answer('sound')
      }
    }
    const more = !last && mayNeedSound(info) && known.needsSound !== false
    return answer(needsTimes(info) && (await make('times')) ? 'times' : null, more)
  }

  /** The copy's path, made if it isn't there. */
  async file(recording: string, kind: CopyKind): Promise<string> {
    const key = await keyOf(recording)
    const info = this.known.get(key)?.info ?? (await describeMedia(recording))
    const path = this.pathOf(key, info, kind)
    return this.kept.file(basename(path), (part) =>
      whileInUse(recording, 'clipping', async () => {
        const { size } = await stat(recording)
        await ensureSpace(this.kept.folder, size + COPY_MARGIN, 'Playing the recording')
        await writeFile(`${path}${SOURCE}`, recording, { mode: 0o600 })
        const make = () => makePlayerCopy(recording, info, kind, part)
        await (kind === 'sound' ? this.inTurn.run(make) : make())
        // It may have been deleted meanwhile, and nobody would look again.
        if ((await keyOf(recording)) !== key) throw new Error('The recording changed.')
      }),
    )
  }

  private pathOf = (key: string, info: MediaInfo, kind: CopyKind): string =>
    join(this.kept.folder, `${key}-${kind}.${copyExtension(info)}`)

  /** Removes the copies of recordings that were deleted, changed or freed up, and those long unused. */
  async tidy(): Promise<void> {
    const names = await readdir(this.kept.folder).catch(() => [])
    const copies = names.filter((name) => !name.endsWith('.part'))
    for (const name of new Set(copies.map((name) => name.replace(SOURCE, '')))) {
      const copy = join(this.kept.folder, name)
      const recording = await readFile(`${copy}${SOURCE}`, 'utf8').catch(() => null)
      if (recording !== null && (await isHere(recording, name))) continue
      for (const file of [copy, `${copy}${SOURCE}`])
        await rm(file, { force: true }).catch(() => undefined)
    }
  }

  prune = (days?: number): Promise<void> => this.kept.prune(days).then(() => this.tidy())
}

async function isHere(recording: string, name: string): Promise<boolean> {
  const found = await stat(recording).catch(() => null)
  if (!found || whereaboutsOf(recording, found) !== 'here') return false
  return name.startsWith(await keyOf(recording))
}

/** Another one when the recording changes; fails when it can't be read. */
async function keyOf(recording: string): Promise<string> {
  const { size, mtimeMs } = await stat(recording)
  const told = JSON.stringify([FORMAT, recording, size, mtimeMs])
  return createHash('sha1').update(told).digest('hex').slice(0, 20)
}
