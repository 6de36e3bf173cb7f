import { createHash } from 'node:crypto'
import { readdir, rm, stat, writeFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { createChain } from '../../base/chain'
import { whereaboutsOf, whileInUse } from '../../kernel/cloud-files'
import { pathInside } from '../../kernel/inside'
import type { Workspace } from '../../kernel/model/workspace'
import { readFile } from '../../system/read-file'
import type { CopyKind, Playable } from '../model/playable'
import { SESSION_FILE, type SessionRecord } from '../model/session'
import { COPY_MARGIN, ensureSpace } from './disk-space'
import { KeptFiles } from './kept-files'
import { copyExtension, makePlayerCopy, mayNeedSound, needsSound, needsTimes } from './player-copy'
import { describeMedia, type MediaInfo } from './probe'

/** In the app's own data. */
export const COPIES_FOLDER = 'played'

/** Counts up when copies are made another way. */
const FORMAT = 1
/** Beside each copy: the paths of what it is of, for who looks whether they are still there. */
const SOURCE = '.of'

/** The absolute paths of a recording and of the `session.yaml` that names it. */
export interface Played {
  recording: string
  session: string
}

export const playedOf = async (
  { root }: Workspace,
  { folder, recording }: Pick<SessionRecord, 'folder' | 'recording'>,
): Promise<Played> => ({
  recording: recording?.absolutePath ?? '',
  session: await pathInside(root, `${folder}/${SESSION_FILE}`),
})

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
  private work = new AbortController()

  constructor(folder: string) {
    this.kept = new KeptFiles(folder)
  }

  /** `last` takes its time where the sound needs to be made anew. */
  async playable(played: Played, last = false): Promise<Playable> {
    const { recording } = played
    const { signal } = this.work
    const key = await keyOf(recording)
    const known = this.known.get(key) ?? { info: await describeMedia(recording), needsSound: null }
    this.known.set(key, known)
    const { info } = known
    const answer = (copy: CopyKind | null, more = false): Playable => ({
      ...{ copy, more, video: info.video, audio: info.audio },
    })
    const make = (kind: CopyKind) =>
      this.file(played, kind, signal).then(
        () => true,
        () => false, // a full disk, or a damaged recording: it plays as it is
      )
    if (mayNeedSound(info) && known.needsSound !== false) {
      const isMade = await stat(this.pathOf(key, info, 'sound')).catch(() => null)
      if (isMade) return answer('sound')
      if (last) {
        const needed = known.needsSound ?? (await needsSound(recording, info, signal))
        if (signal.aborted) return answer(null)
        known.needsSound = needed
        if (known.needsSound && (await make('sound'))) return answer('sound')
      }
    }
    const more = !last && mayNeedSound(info) && known.needsSound !== false
    return answer(needsTimes(info) && (await make('times')) ? 'times' : null, more)
  }

  /** The copy's path, made if it isn't there. */
  async file(played: Played, kind: CopyKind, signal = this.work.signal): Promise<string> {
    const { recording, session } = played
    const key = await keyOf(recording)
    const info = this.known.get(key)?.info ?? (await describeMedia(recording))
    const path = this.pathOf(key, info, kind)
    return this.kept.file(basename(path), (part) =>
      whileInUse(recording, 'clipping', async () => {
        const { size } = await stat(recording)
        await ensureSpace(this.kept.folder, size + COPY_MARGIN, 'Playing the recording')
        await writeFile(`${path}${SOURCE}`, `${recording}\0${session}`, { mode: 0o600 })
        const make = () => makePlayerCopy(recording, info, kind, part, signal)
        await (kind === 'sound' ? this.inTurn.run(make) : make())
        // It may have been deleted meanwhile, and nobody would look again.
        if (!(await isHere(played, key))) throw new Error('The recording changed.')
      }),
    )
  }

  private pathOf = (key: string, info: MediaInfo, kind: CopyKind): string =>
    join(this.kept.folder, `${key}-${kind}.${copyExtension(info)}`)

  /** Ends what is being made: an hour's sound takes longer than anybody waits for the app to quit. */
  stop(): void {
    this.work.abort()
    this.work = new AbortController()
  }

  /**
   * Removes the copies of recordings that were deleted, changed or freed up, and of those whose Session
   * was, with what the app's end cut short of them.
   */
  async tidy(): Promise<void> {
    const { folder } = this.kept
    const names = await readdir(folder).catch(() => [])
    for (const copy of new Set(names.map((name) => name.replace(/\.(?:of|\d+\.part)$/, '')))) {
      const told = await readFile(join(folder, `${copy}${SOURCE}`), 'utf8').catch(() => '')
      const [recording = '', session = ''] = told.split('\0')
      if (await isHere({ recording, session }, copy)) continue
      for (const name of names.filter((name) => name.startsWith(copy)))
        await rm(join(folder, name), { force: true }).catch(() => undefined)
    }
  }

  prune = (days?: number): Promise<void> => this.kept.prune(days).then(() => this.tidy())
}

/** Whether a copy of that name is still of what is there. */
async function isHere({ recording, session }: Played, copy: string): Promise<boolean> {
  try {
    await stat(session)
    if (whereaboutsOf(recording, await stat(recording)) !== 'here') return false
    return copy.startsWith(await keyOf(recording))
  } catch {
    return false
  }
}

/** Another one when the recording changes; fails when it can't be read. */
async function keyOf(recording: string): Promise<string> {
  const { size, mtimeMs } = await stat(recording)
  const told = JSON.stringify([FORMAT, recording, size, mtimeMs])
  return createHash('sha1').update(told).digest('hex').slice(0, 20)
}
