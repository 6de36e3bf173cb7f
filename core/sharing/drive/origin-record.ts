import { createChain } from '../../base/chain'
import {
  entriesInside,
  lookInside,
  readInside,
  removeInside,
  writeInside,
} from '../../kernel/inside'
import type { History } from '../../kernel/model/history'
import { ORIGINS_FOLDER } from '../../kernel/workspace-path'
import { sha256 } from '../../system/hash'
import { type KnownVersion, Origins, pastOf, type Said } from '../merge/origins'
import { saidByHistory } from './said-by-history'

/** Versions are told apart by as much of their hashes. */
const SIGNS = 16
const KEPT_MS = 30 * 24 * 60 * 60_000
/** With the change itself, or a drive brings that first; but not with each of many. */
const TOLD_AFTER_MS = 300

interface Host {
  root: string
  history: History
  /** Tells this machine from the others. */
  machine(): Promise<string>
  toldAfterMs?: number
}

interface SaidFile {
  name: string
  /** What it was when it was read. */
  state: string
  text: string
}

/** A version that a file held here, by its whole hash. */
export interface Held {
  hash: string
  at: number
}

/**
 * Where the team's versions came from. Each machine says what it wrote each of its own over, or merged
 * it from, in files that only it writes, one a day: a line a version, with its time, its hash and
 * theirs. Every file there counts, whatever it is called: a drive makes copies of these, too.
 */
export class OriginRecord {
  private files: readonly SaidFile[] = []
  /** What the History tells, by entry. */
  private entries = new Map<string, { size: number; said: readonly Said[] }>()
  private readonly merges: Said[] = []
  /** What isn't in a file yet. */
  private untold: Said[] = []
  private isTold = false
  private machine = ''
  private readonly telling = createChain()
  private timer: NodeJS.Timeout | undefined

  constructor(private readonly host: Host) {}

  /** Files changed: soon tells the others what was written here. */
  changed(): void {
    this.timer ??= setTimeout(() => {
      this.timer = undefined
      void this.tell().catch(() => undefined) // a drive that is away for a moment
    }, this.host.toldAfterMs ?? TOLD_AFTER_MS).unref()
  }

  merged(text: string, sides: readonly string[]): void {
    const said = { hash: sha256(text), from: sides.map(sha256), at: Date.now() }
    this.merges.push(said)
    this.untold.push(said)
    this.changed()
  }

  /** Whether a text was once written here. */
  wrote(text: string): boolean {
    const hash = sha256(text)
    return this.own().some((each) => each.hash === hash)
  }

  /** Also what agents wrote while the app was closed. */
  tell = (): Promise<void> => this.telling.run(() => this.write())

  private async write(): Promise<void> {
    await this.read()
    const { untold } = this
    this.untold = []
    if (untold.length === 0) return
    const own = this.files.filter((file) => file.name.startsWith(this.machine))
    const name = `${this.machine}-${dayOf(Date.now())}.txt`
    const before = own.find((file) => file.name === name)?.text ?? ''
    // After a start, the History tells again what was told before.
    const told = this.isTold ? [before] : own.map(({ text }) => text)
    const known = new Set(told.flatMap((text) => text.split('\n')))
    const news = [...new Set(untold.map(lineOf))].filter((line) => !known.has(line))
    const path = `${ORIGINS_FOLDER}/${name}`
    try {
      if (news.length > 0) await writeInside(this.host.root, path, `${before}${news.join('\n')}\n`)
      this.isTold = true
    } catch (problem) {
      this.untold.unshift(...untold)
      throw problem
    }
  }

  async close(): Promise<void> {
    clearTimeout(this.timer)
    await this.tell().catch(() => undefined)
  }

  /** All that these versions came from, the oldest first. */
  async past(held: readonly Held[]): Promise<KnownVersion[]> {
    await this.read()
    const said = new Map<string, Said[]>()
    const add = (each: Said) => said.set(each.hash, [...(said.get(each.hash) ?? []), each])
    for (const { text } of this.files)
      for (const line of text.split('\n')) {
        const each = saidIn(line)
        if (each) add(each)
      }
    for (const each of this.own()) {
      const own = saidIn(lineOf(each))!
      const isWritten = said.get(own.hash)?.some(({ at }) => at === own.at)
      if (!isWritten) add(own)
    }
    const found = new Set(held.map(({ hash }) => shortOf(hash)))
    for (const hash of found)
      for (const { from } of said.get(hash) ?? []) for (const each of from) found.add(each)
    const origins = new Origins([...found].flatMap((hash) => said.get(hash) ?? []))
    return origins.past(held.map(({ hash, at }) => ({ hash: shortOf(hash), at })))
  }

  isSaid = async (text: string): Promise<boolean> => (await this.comesFrom(text, text)) !== null

  /** Whether a text came from another, as far as anybody said; null when nobody did. */
  async comesFrom(text: string, other: string): Promise<boolean | null> {
    const [hash, before] = [text, other].map(sha256) as [string, string]
    const past = await this.past([{ hash, at: Date.now() }])
    const version = past.findLast((each) => each.hash === shortOf(hash))!
    if (!version.from) return null
    return [...pastOf([version])].some((each) => each.hash === shortOf(before))
  }

  /** The whole hashes of what the History may still hold. */
  kept(): Map<string, string> {
    const hashes = this.own().flatMap(({ hash, from }) => [hash, ...from])
    return new Map(hashes.map((hash) => [shortOf(hash), hash]))
  }

  /** Of these versions, the last that each teammate is known to have had. */
  async lastHad(hashes: readonly string[]): Promise<Set<string>> {
    await this.read()
    const last = new Map<string, string>()
    // The latest day first.
    for (const { name, text } of this.files.toSorted((a, b) => (a.name > b.name ? -1 : 1))) {
      const machine = name.split('-', 1)[0]!
      if (machine === this.machine || last.has(machine)) continue
      const places = hashes.map((hash) => text.lastIndexOf(shortOf(hash)))
      const latest = Math.max(...places)
      if (latest >= 0) last.set(machine, hashes[places.indexOf(latest)]!)
    }
    return new Set(last.values())
  }

  private own(): Said[] {
    return [...[...this.entries.values()].flatMap(({ said }) => said), ...this.merges]
  }

  private async read(): Promise<void> {
    const { root, history } = this.host
    this.machine ||= await this.host.machine()
    const files: SaidFile[] = []
    for (const { name } of await entriesInside(root, ORIGINS_FOLDER).catch(() => [])) {
      const path = `${ORIGINS_FOLDER}/${name}`
      const day = /\d{4}-\d\d-\d\d/.exec(name)?.[0]
      const found = await lookInside(root, path)
      if (!day || !found?.isFile()) continue
      if (day < dayOf(Date.now() - KEPT_MS)) {
        await removeInside(root, path).catch(() => undefined)
        continue
      }
      const state = `${found.size} ${found.mtimeMs} ${found.ino}`
      const known = this.files.find((file) => file.name === name && file.state === state)
      const text = known?.text ?? (await readInside(root, path, 'utf8').catch(() => ''))
      files.push({ name, state, text })
    }
    this.files = files
    const entries: typeof this.entries = new Map()
    for (const id of await history.ids(Date.now() - KEPT_MS)) {
      const size = await history.sizeOf(id)
      const known = this.entries.get(id)
      const said = known?.size === size ? known.said : await saidByHistory(history, id)
      entries.set(id, { size, said })
      this.untold.push(...said.slice(known?.said.length ?? 0))
    }
    this.entries = entries
  }
}

export const shortOf = (hash: string): string => hash.slice(0, SIGNS)

const dayOf = (time: number): string => new Date(time).toISOString().slice(0, 10)

const lineOf = ({ hash, from, at }: Said): string =>
  [at.toString(36), ...[hash, ...from].map(shortOf)].join(' ')

const LINE = /^[0-9a-z]{8,9}(?: [0-9a-f]{16})+$/

/** Null for half a line, which a drive may bring. */
function saidIn(line: string): Said | null {
  if (!LINE.test(line)) return null
  const [at, hash, ...from] = line.split(' ') as [string, string, ...string[]]
  return { hash, from, at: Number.parseInt(at, 36) }
}
