import { readdir, rename } from 'node:fs/promises'
import { join } from 'node:path'
import { inGroups } from '../../base/in-groups'
import { isMapping } from '../../base/mapping'
import { writeFileAtomic } from '../../system/atomic-file'
import { sha256 } from '../../system/hash'
import { nullIfMissing } from '../../system/null-if-missing'
import { mkdir, rm, writeFile } from '../../system/quick-files'
import { readFile } from '../../system/read-file'

const SEEN_FOLDER = 'seen'
const SEEN_LIMIT = 10
/** Stands for a file that was deleted. */
export const GONE = sha256('')
/** Some programs delete a file to write it anew. */
const REPLACED_MS = 10_000
/** As long as the History. */
const KEPT_MS = 30 * 24 * 60 * 60_000
/** How macOS names a file whose content is in the cloud only. */
const FREED_UP = /(^|\/)\.([^/]+)\.icloud$/
const REMOVED = { recursive: true, force: true }
/** For the researcher's eyes only. */
const OWN = { mode: 0o600 }

export interface SeenVersion {
  hash: string
  /** When this machine saw it, in milliseconds. */
  at: number
}

/** The last versions of each text file that this machine saw: what a merge starts from. */
export class SeenVersions {
  /** `lastHad` gives the versions that teammates are known to have had last. */
  constructor(
    private readonly stateDir: () => Promise<string | null>,
    private readonly lastHad: (hashes: string[]) => Promise<ReadonlySet<string>> = async () =>
      new Set(),
  ) {}

  async folder(path: string): Promise<string | null> {
    const all = await this.folders()
    return all && join(all, nameOf(path))
  }

  private async folders(): Promise<string | null> {
    const state = await this.stateDir()
    return state && join(state, SEEN_FOLDER)
  }

  /** The oldest first. */
  async list(path: string): Promise<SeenVersion[]> {
    const folder = await this.folder(path)
    return folder ? this.listIn(folder) : []
  }

  private async listIn(folder: string): Promise<SeenVersion[]> {
    try {
      const versions: unknown = JSON.parse(`${await readFile(join(folder, 'versions.json'))}`)
      return Array.isArray(versions) ? versions.filter(isVersion) : []
    } catch {
      return []
    }
  }

  /** Whether a file held a text once. */
  async has(path: string, text: string): Promise<boolean> {
    const hash = sha256(text)
    return (await this.list(path)).some((version) => version.hash === hash)
  }

  /** Remembers that a file was deleted: the next of its name is another. */
  async noteGone(path: string): Promise<void> {
    const versions = await this.list(path)
    if (versions.length > 0) await this.note(path, '', versions)
  }

  async isGone(path: string): Promise<boolean> {
    const last = (await this.list(path)).at(-1)
    return last?.hash === GONE && last.at < Date.now() - REPLACED_MS
  }

  /** A file that was renamed takes its versions along. */
  async move(from: string, to: string): Promise<void> {
    const [old, now] = [await this.folder(from), await this.folder(to)]
    if (old && now) await rename(old, now).catch(() => undefined) // there are none
  }

  /** What people deleted is gone for good a month later, here too. `there` are all files. */
  async clearAway(there: readonly string[]): Promise<void> {
    const all = await this.folders()
    if (!all) return
    const names = new Set(there.map((path) => nameOf(path.replace(FREED_UP, '$1$2'))))
    const folders = await readdir(all).catch(() => [])
    const missing = folders.filter((name) => !names.has(name))
    const newlyGone: [name: string, SeenVersion[]][] = []
    for (const name of missing) {
      const versions = await this.listIn(join(all, name))
      const last = versions.at(-1)
      if (last && last.hash !== GONE) newlyGone.push([name, versions])
      else if (!last || last.at < Date.now() - KEPT_MS) await forget(join(all, name))
    }
    if (newlyGone.length === 0) return
    // Renamed while the app was closed, a file has all of it at its new place.
    const here = folders.filter((name) => names.has(name))
    const lists = await inGroups(here, (name) => this.listIn(join(all, name)))
    const known = new Set(lists.flat().map(({ hash }) => hash))
    for (const [name, versions] of newlyGone)
      if (known.has(versions.at(-1)!.hash)) await forget(join(all, name))
      // Another copy of the app may clear it away at this moment.
      else await this.noteIn(join(all, name), '', versions).catch(nullIfMissing)
  }

  async text(path: string, hash: string): Promise<string | null> {
    const folder = await this.folder(path)
    const text = folder && (await readFile(join(folder, hash)).then(String, () => null))
    // A power cut may have emptied it: taken for the text, it would say that all was deleted.
    return text !== null && sha256(text) === hash ? text : null
  }

  /** Makes a text the newest version. `before` is what `list` gave. */
  async note(
    path: string,
    text: string,
    before: readonly SeenVersion[],
    at = Date.now(),
  ): Promise<void> {
    const folder = await this.folder(path)
    if (folder) await this.noteIn(folder, text, before, at)
  }

  private async noteIn(
    folder: string,
    text: string,
    before: readonly SeenVersion[],
    at = Date.now(),
  ): Promise<void> {
    const hash = sha256(text)
    if (before.at(-1)?.hash === hash) return
    const isKept = before.some((version) => version.hash === hash)
    if (!isKept) {
      await mkdir(folder, { recursive: true })
      // It counts once it is listed.
      await writeFile(join(folder, hash), text, OWN)
    }
    // The first stays where it is: whatever came after it, a teammate may never have had.
    const versions = before.filter((version, place) => place === 0 || version.hash !== hash)
    versions.push({ hash, at })
    const dropped = versions.length > SEEN_LIMIT ? await this.drop(versions) : []
    const list = `${JSON.stringify(versions)}\n`
    // Half a list counts as none: only one with earlier versions has something to lose.
    const write = before.length > 0 ? writeFileAtomic : writeFile
    await write(join(folder, 'versions.json'), list, OWN)
    for (const { hash } of dropped)
      if (!versions.some((version) => version.hash === hash))
        await rm(join(folder, hash), { force: true })
  }

  private async drop(versions: SeenVersion[]): Promise<SeenVersion[]> {
    // What a teammate had last is what their next change begins with.
    const had = await this.lastHad(versions.map(({ hash }) => hash))
    const place = leastMissed(versions, had)
    return place === null ? [] : versions.splice(place, 1)
  }
}

const nameOf = (path: string): string => sha256(path).slice(0, 24)

/** Unless another copy of the app writes into it at this moment: then the file is there again. */
async function forget(folder: string): Promise<void> {
  try {
    await rm(folder, REMOVED)
  } catch (problem) {
    if ((problem as NodeJS.ErrnoException).code !== 'ENOTEMPTY') throw problem
  }
}

const isVersion = (value: unknown): value is SeenVersion =>
  isMapping(value) && typeof value.hash === 'string' && /^[0-9a-f]{64}$/.test(value.hash)

/**
 * An editor saves every second, so the last ten versions may all be one person's
 * latest sentence, and a teammate's copy began long before it. Kept are the
 * first version and, of the others, fewer the older they are.
 */
function leastMissed(versions: readonly SeenVersion[], had: ReadonlySet<string>): number | null {
  const now = versions.at(-1)!.at
  let least: number | null = null
  let smallest = Number.POSITIVE_INFINITY
  for (let place = 1; place < versions.length - 1; place++) {
    const [before, after] = [versions[place - 1]!.at, versions[place + 1]!.at]
    const gap = (after - before) / (now - before + 1)
    if (gap < smallest && !had.has(versions[place]!.hash)) [least, smallest] = [place, gap]
  }
  return least
}
