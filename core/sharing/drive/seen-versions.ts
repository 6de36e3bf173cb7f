import { join } from 'node:path'
import { isMapping } from '../../base/mapping'
import { writeFileAtomic } from '../../system/atomic-file'
import { sha256 } from '../../system/hash'
import { mkdir, rm, writeFile } from '../../system/quick-files'
import { readFile } from '../../system/read-file'

const SEEN_FOLDER = 'seen'
const SEEN_LIMIT = 10
const BROUGHT = 'brought'
const GONE = ''
/** Some programs delete a file to write it anew. */
const REPLACED_MS = 10_000
/** For the researcher's eyes only. */
const OWN = { mode: 0o600 }

export interface SeenVersion {
  hash: string
  /** When this machine saw it, in milliseconds. */
  at: number
  /** It was written elsewhere, so that the drive has it. */
  isBrought?: boolean
}

/** The last versions of each text file that this machine saw: what a merge starts from. */
export class SeenVersions {
  constructor(private readonly stateDir: () => Promise<string | null>) {}

  async folder(path: string): Promise<string | null> {
    const state = await this.stateDir()
    return state && join(state, SEEN_FOLDER, sha256(path).slice(0, 24))
  }

  /** The oldest first. */
  async list(path: string): Promise<SeenVersion[]> {
    const folder = await this.folder(path)
    if (!folder) return []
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
    if (versions.length > 0) await this.note(path, GONE, versions)
  }

  async isGone(path: string): Promise<boolean> {
    const last = (await this.list(path)).at(-1)
    return last?.hash === sha256(GONE) && last.at < Date.now() - REPLACED_MS
  }

  /** Of the last hundred versions, those that a drive brought; their texts may be gone. */
  async brought(path: string): Promise<string[]> {
    const folder = await this.folder(path)
    const hashes = folder && (await readFile(join(folder, BROUGHT)).then(String, () => ''))
    return hashes ? hashes.split('\n') : []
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
    { at = Date.now(), isBrought = false } = {},
  ): Promise<void> {
    const folder = await this.folder(path)
    const hash = sha256(text)
    if (!folder || before.at(-1)?.hash === hash) return
    if (isBrought && before.length > 0) {
      const others = (await this.brought(path)).filter((each) => each !== hash)
      await writeFile(join(folder, BROUGHT), [...others, hash].slice(-100).join('\n'), OWN)
    }
    const isKept = before.some((version) => version.hash === hash)
    if (!isKept) {
      await mkdir(folder, { recursive: true })
      // It counts once it is listed.
      await writeFile(join(folder, hash), text, OWN)
    }
    // The first stays where it is: whatever came after it, a teammate may never have had.
    const versions = before.filter((version, place) => place === 0 || version.hash !== hash)
    versions.push({ hash, at, ...(isBrought && { isBrought }) })
    const dropped = versions.length > SEEN_LIMIT ? versions.splice(leastMissed(versions), 1) : []
    const list = `${JSON.stringify(versions)}\n`
    // Half a list counts as none: only one with earlier versions has something to lose.
    const write = before.length > 0 ? writeFileAtomic : writeFile
    await write(join(folder, 'versions.json'), list, OWN)
    for (const { hash } of dropped)
      if (!versions.some((version) => version.hash === hash))
        await rm(join(folder, hash), { force: true })
  }
}

const isVersion = (value: unknown): value is SeenVersion =>
  isMapping(value) && typeof value.hash === 'string' && /^[0-9a-f]{64}$/.test(value.hash)

/**
 * An editor saves every second, so the last ten versions may all be one person's
 * latest sentence, and a teammate's copy began long before it. Kept are the
 * first version and, of the others, fewer the older they are.
 */
function leastMissed(versions: readonly SeenVersion[]): number {
  const now = versions.at(-1)!.at
  let least = 1
  let smallest = Number.POSITIVE_INFINITY
  for (let place = 1; place < versions.length - 1; place++) {
    const [before, after] = [versions[place - 1]!.at, versions[place + 1]!.at]
    const gap = (after - before) / (now - before + 1)
    if (gap < smallest) [least, smallest] = [place, gap]
  }
  return least
}
