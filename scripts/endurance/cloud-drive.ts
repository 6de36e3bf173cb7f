import {
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  utimesSync,
  writeFileSync,
} from 'node:fs'
import { basename, dirname, extname, join, relative } from 'node:path'
import { isTempName } from '../../core/system/atomic-file'
import { sha256 } from '../../core/system/hash'

export type DriveName = 'Dropbox' | 'Google Drive' | 'iCloud Drive' | 'OneDrive'

interface Stored {
  data: Buffer
  hash: string
  changed: Date
}

interface Machine {
  owner: string
  root: string
  /** What each file was when this machine last synced. */
  synced: Map<string, string>
}

/** Where each drive's own program keeps its folder below the home folder. */
export const DRIVE_FOLDERS: Record<DriveName, string> = {
  Dropbox: 'Library/CloudStorage/Dropbox',
  'Google Drive': 'Library/CloudStorage/GoogleDrive-ana@example.com/My Drive',
  'iCloud Drive': 'Library/Mobile Documents/com~apple~CloudDocs',
  OneDrive: 'Library/CloudStorage/OneDrive-Contoso',
}

/** How each names what it keeps beside a file that two machines changed. */
const COPY_NAMES: Record<DriveName, (stem: string, owner: string, n: number) => string> = {
  Dropbox: (stem, owner, n) =>
    `${stem} (${owner}'s conflicted copy 2026-05-01${n > 1 ? ` (${n - 1})` : ''})`,
  'Google Drive': (stem, _owner, n) => `${stem} (${n})`,
  'iCloud Drive': (stem, _owner, n) => `${stem} ${n + 1}`,
  OneDrive: (stem, owner, n) => `${stem}-${owner}s-MacBook${n > 1 ? `-${n}` : ''}`,
}

/** A synced folder on several machines. Each syncs when told to, as one that was offline does. */
export class CloudDrive {
  private readonly cloud = new Map<string, Stored>()
  private readonly machines = new Map<string, Machine>()
  /** Every copy that it ever kept. */
  readonly copies = new Set<string>()

  constructor(private readonly name: DriveName) {}

  add(owner: string, root: string): void {
    mkdirSync(root, { recursive: true })
    this.machines.set(owner, { owner, root, synced: new Map() })
  }

  /**
   * Brings one machine up to date, or as far as `takes` says: a drive keeps no order. Gives how
   * many files went either way. `isSlow` leaves for the next time what takes the place of a text that
   * it puts aside.
   */
  sync(owner: string, takes: (path: string) => boolean = () => true, isSlow = false): number {
    const machine = this.machines.get(owner)!
    const here = new Map<string, Stored>()
    for (const path of filesIn(machine.root)) {
      const file = stored(join(machine.root, path))
      if (file) here.set(path, file)
    }
    let moved = 0
    for (const path of new Set([...here.keys(), ...this.cloud.keys(), ...machine.synced.keys()]))
      if (takes(path) && this.syncFile(machine, path, here.get(path), here, isSlow)) moved++
    return moved
  }

  private syncFile(
    { owner, root, synced }: Machine,
    path: string,
    mine: Stored | undefined,
    here: Map<string, Stored>,
    isSlow: boolean,
  ): boolean {
    const theirs = this.cloud.get(path)
    const before = synced.get(path)
    if (mine?.hash === theirs?.hash) {
      note(synced, path, mine)
      return false
    }
    const isMine = mine?.hash !== before
    const isTheirs = theirs?.hash !== before
    if (isMine && isTheirs && mine && theirs) {
      const copy = this.copyName(path, owner, here)
      this.copies.add(copy)
      // The copy first: whoever looks in between must not miss one of the two.
      if (!put(join(root, copy), mine, undefined)) return true
      this.cloud.set(copy, mine)
      note(synced, copy, mine)
      if (isSlow) {
        note(synced, path, mine)
        return true
      }
    }
    if (isMine && mine && !(isTheirs && theirs)) {
      this.cloud.set(path, mine)
      note(synced, path, mine)
    } else if (theirs && (isTheirs || mine)) {
      if (put(join(root, path), theirs, mine)) note(synced, path, theirs)
    } else if (!mine) {
      this.cloud.delete(path)
      synced.delete(path)
    } else if (isStill(join(root, path), mine)) {
      rmSync(join(root, path))
      synced.delete(path)
    }
    return true
  }

  private copyName(path: string, owner: string, here: Map<string, Stored>): string {
    const ending = extname(path)
    const stem = basename(path, ending)
    for (let n = 1; ; n++) {
      const copy = join(dirname(path), COPY_NAMES[this.name](stem, owner, n) + ending)
      if (!here.has(copy) && !this.cloud.has(copy)) return copy
    }
  }
}

const note = (synced: Map<string, string>, path: string, file: Stored | undefined) =>
  file ? synced.set(path, file.hash) : synced.delete(path)

/** What drives carry; they know half-written files by their names. */
export const filesIn = (root: string): string[] =>
  readdirSync(root, { withFileTypes: true, recursive: true })
    .filter((entry) => entry.isFile() && !isTempName(entry.name) && !entry.name.endsWith('.swp'))
    .map((entry) => relative(root, join(entry.parentPath, entry.name)))

/** Nothing when somebody takes it away at this moment. */
function stored(file: string): Stored | undefined {
  try {
    const data = readFileSync(file)
    return { data, hash: sha256(data), changed: statSync(file).mtime }
  } catch (problem) {
    if ((problem as NodeJS.ErrnoException).code === 'ENOENT') return undefined
    throw problem
  }
}

const isStill = (file: string, seen: Stored | undefined): boolean =>
  stored(file)?.hash === seen?.hash

/** Nobody has another's change sooner. */
const SECONDS_MS = 5000

/**
 * With the time of the change, as drives do. False: somebody here wrote the file since it was
 * `seen`, and it waits for the next sync.
 */
function put(file: string, { data, changed }: Stored, seen: Stored | undefined): boolean {
  const temporary = join(dirname(file), `.${basename(file)}.swp`)
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(temporary, data)
  const before = new Date(changed.getTime() - SECONDS_MS)
  utimesSync(temporary, before, before)
  if (!isStill(file, seen)) {
    rmSync(temporary)
    return false
  }
  renameSync(temporary, file)
  return true
}
