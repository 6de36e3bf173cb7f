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
import { fileMark, lineOf, NO_TEXT, saidInLines, shortOf } from './origin-lines'
import { saidByHistory } from './said-by-history'
import { SeenOrigins } from './seen-origins'

const KEPT_MS = 30 * 24 * 60 * 60_000
/** With the change itself, or a drive brings that first; but not with each of many. */
export const TOLD_AFTER_MS = 300

const NOTHING: readonly Said[] = []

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
  said: ReadonlyMap<string, readonly Said[]>
}

/** A version that a file held here, by its whole hash. */
export interface Held {
  hash: string
  at: number
}

/**
 * Where the team's versions came from. Each machine says what it wrote each of its own over, or merged
 * it from, in files that only it writes, one a day: a line a version, with its time, its hash and
 * theirs. Of what a drive's copy may be taken for, another says in which file it was written. Every file
 * there counts, whatever it is called: a drive makes copies of these, too.
 */
export class OriginRecord {
  private files: readonly SaidFile[] = []
  /** What the History tells, by entry. */
  private entries = new Map<string, { size: number; said: readonly Said[] }>()
  private readonly merges: Said[] = []
  private readonly seen: SeenOrigins
  /** What isn't in a file yet. */
  private untold: Said[] = []
  private isTold = false
  private machine = ''
  private readonly telling = createChain()
  private timer: NodeJS.Timeout | undefined
  private readonly toldAfterMs: number

  constructor(private readonly host: Host) {
    this.toldAfterMs = host.toldAfterMs ?? TOLD_AFTER_MS
    this.seen = new SeenOrigins(this.toldAfterMs, () => this.changed())
  }

  /** Files changed: soon tells the others what was written here. */
  changed(): void {
    this.timer ??= setTimeout(() => {
      this.timer = undefined
      void this.tell().catch(() => undefined) // a drive that is away for a moment
    }, this.toldAfterMs).unref()
  }

  /** A text took the place of another: told where nobody else says where it came from. */
  saw(hash: string, before: string): void {
    this.seen.add(hash, before)
  }

  merged(text: string, sides: readonly string[]): void {
    const said = { hash: sha256(text), from: sides.map(sha256), at: Date.now() }
    this.merges.push(said)
    this.untold.push(said)
    this.changed()
  }

  /**
   * A drive put Ana's text beside the plan, as Ben's took its place: that didn't come from hers, though it
   * was seen so. `replacedNow` is what the plan held until a moment ago: her agent may have gone on from
   * it, and its text been put aside before anybody saw it there.
   */
  async putAside(text: string, replacedNow?: Held): Promise<void> {
    const past = await this.past([{ hash: sha256(text), at: Date.now() }])
    // She may have saved twice within a second: then Ben's was seen to take the place of her first.
    const replaced = this.wrote(text) ? past.map(({ hash }) => hash) : [shortOf(sha256(text))]
    if (replacedNow && (this.isUnsaidSince(text, past, replacedNow) || !(await this.isSaid(text))))
      replaced.push(shortOf(replacedNow.hash))
    if (this.seen.takeBack(replaced, new Set(past.map(({ hash }) => hash)))) await this.tell()
  }

  /** Whether a text was once written here. */
  wrote(text: string): boolean {
    const hash = sha256(text)
    return this.own().some(
      (each) => each.hash === hash && !each.isSeen && !each.from.includes(hash),
    )
  }

  /** Also what agents wrote while the app was closed. */
  tell = (): Promise<void> => this.telling.run(() => this.write())

  private async write(isLast = false): Promise<void> {
    await this.read()
    const written = this.untold.splice(0)
    const seen = this.seen.takeDue(isLast)
    const own = this.files.filter((file) => file.name.startsWith(this.machine))
    const name = `${this.machine}-${dayOf(Date.now())}.txt`
    const old = own.find((file) => file.name === name)?.text ?? ''
    const before = this.seen.corrected(old)
    if (written.length + seen.length === 0 && before === old) return
    // After a start, the History tells again what was told before.
    const told = this.isTold ? [before] : own.map(({ text }) => text)
    const known = new Set(told.flatMap((text) => text.split('\n')))
    const isSaid = ({ hash }: Said) => this.files.some(({ said }) => said.has(shortOf(hash)))
    const lines = [...written, ...seen.filter((each) => !isSaid(each))].map(lineOf)
    const news = [...new Set(lines)].filter((line) => !known.has(line))
    const path = `${ORIGINS_FOLDER}/${name}`
    try {
      if (news.length > 0 || before !== old)
        await writeInside(
          this.host.root,
          path,
          `${before}${news.map((line) => `${line}\n`).join('')}`,
        )
      this.isTold = true
    } catch (problem) {
      this.untold.unshift(...written)
      this.seen.wait(seen)
      throw problem
    }
  }

  async close(): Promise<void> {
    clearTimeout(this.timer)
    this.seen.close()
    await this.telling.run(() => this.write(true)).catch(() => undefined)
  }

  /** All that these versions came from, the oldest first. */
  async past(held: readonly Held[]): Promise<KnownVersion[]> {
    await this.read()
    const own = new Map<string, Said[]>()
    for (const each of this.own()) {
      const said = { ...each, hash: shortOf(each.hash), from: each.from.map(shortOf) }
      own.set(said.hash, [...(own.get(said.hash) ?? []), said])
    }
    const saidOf = (hash: string): Said[] => {
      const told: Said[] = []
      for (const { said } of this.files)
        for (const each of said.get(hash) ?? NOTHING) told.push(each)
      const isTold = ({ at }: Said) => told.some((each) => each.at === at)
      return [...told, ...(own.get(hash) ?? []).filter((each) => !isTold(each))]
    }
    const found = new Set(held.map(({ hash }) => shortOf(hash)))
    const all: Said[] = []
    for (const hash of found)
      for (const said of saidOf(hash)) {
        all.push(said)
        for (const each of said.from) found.add(each)
      }
    return new Origins(all).past(held.map(({ hash, at }) => ({ hash: shortOf(hash), at })))
  }

  isSaid = async (text: string): Promise<boolean> => (await this.comesFrom(text, text)) !== null

  /** Whether only a teammate's machine says that it wrote a text. */
  isByOthers = async (text: string): Promise<boolean> =>
    (await this.isSaid(text)) && !this.wrote(text)

  /** Whether a text came from another, as far as anybody said; null when nobody did. */
  async comesFrom(text: string, other: string): Promise<boolean | null> {
    const [hash, before] = [text, other].map(sha256) as [string, string]
    const past = await this.past([{ hash, at: Date.now() }])
    const version = past.findLast((each) => each.hash === shortOf(hash))!
    if (!version.from || version.isSeen) return null
    return [...pastOf([version])].some((each) => each.hash === shortOf(before))
  }

  /** Whether somebody says that they wrote a text in a file of this name. */
  async wasWrittenIn(path: string, text: string): Promise<boolean> {
    await this.read()
    return this.isAnySaid([fileMark(path, sha256(text))])
  }

  /** Whether a text, or one that it came from, was first written in a file of this name. */
  async beganIn(path: string, text: string): Promise<boolean> {
    return this.isAnySaid((await this.hashesBefore(text)).map((hash) => fileMark(path, hash)))
  }

  /** Whether two texts go back to one. */
  async haveSameStart(one: string, other: string): Promise<boolean> {
    const past = new Set(await this.hashesBefore(one))
    return (await this.hashesBefore(other)).some((hash) => past.has(hash))
  }

  private isAnySaid(hashes: readonly string[]): boolean {
    const own = new Set(this.own().map(({ hash }) => hash))
    const isSaid = (hash: string) => this.files.some(({ said }) => said.has(shortOf(hash)))
    return hashes.some((hash) => own.has(hash) || isSaid(hash))
  }

  /** Of all that a text came from, and its own. Many a new file is empty first, which tells nothing. */
  private async hashesBefore(text: string): Promise<string[]> {
    const hash = sha256(text)
    const past = await this.past([{ hash, at: Date.now() }])
    const version = past.findLast((each) => each.hash === shortOf(hash))!
    return [...pastOf([version])].flatMap((each) => (each.hash === NO_TEXT ? [] : each.hash))
  }

  /** Whether a text came from a merge that had another as its copy or in its file; null when it didn't. */
  async mergedAs(part: string, text: string): Promise<'copy' | 'file' | null> {
    const [hash, merged] = [text, part].map((each) => shortOf(sha256(each)))
    const past = await this.past([{ hash: sha256(text), at: Date.now() }])
    const versions = [...pastOf([past.findLast((each) => each.hash === hash)!])]
    const isSide = (at: number) =>
      versions.some(({ from }) => from?.[1] && from[at]!.hash === merged)
    if (isSide(1)) return 'copy'
    return isSide(0) ? 'file' : null
  }

  /** Whether the merge of a copy that holds a text was taken back. */
  async isTakenBack(copy: string): Promise<boolean> {
    const hash = sha256(copy)
    const past = await this.past([{ hash, at: Date.now() }])
    return past.findLast((each) => each.hash === shortOf(hash))!.isPutBack === true
  }

  /** Whether another machine merged a copy into what became a text. */
  async isMergedElsewhere(copy: string, text: string): Promise<boolean> {
    const [hash, now] = [copy, text].map(sha256) as [string, string]
    const past = await this.past([hash, now].map((each) => ({ hash: each, at: Date.now() })))
    const version = past.findLast((each) => each.hash === shortOf(hash))
    const merges = past.filter(({ from }) => from?.[1] === version)
    const others = this.files.filter(({ name }) => !name.startsWith(this.machine))
    const isSaid = (merge: KnownVersion) =>
      others.some(({ said }) => said.get(merge.hash)?.some(({ from }) => from[1] === shortOf(hash)))
    return merges.some(isSaid)
  }

  /** Whether a version came from another that was seen before, or the other way round, or may have. */
  async mayBeRelated(text: string, other: Held): Promise<boolean> {
    const hashes = [sha256(text), other.hash]
    const pair = hashes.map(shortOf)
    const past = await this.past(hashes.map((hash) => ({ hash, at: Date.now() })))
    const [one, two] = pair.map((each) => past.findLast((version) => version.hash === each)!)
    const before = pastOf([one!])
    if (!one!.from || this.isUnsaidSince(text, before, other)) return true
    return before.has(two!) || pastOf([two!]).has(one!)
  }

  /**
   * Ana went on from what her agent wrote since then, and nobody says what that came from. Of Ben's text
   * it means nothing: the first that is said of the plan comes from one that nobody says anything of.
   */
  private isUnsaidSince(text: string, past: Iterable<KnownVersion>, { at: time }: Held): boolean {
    return this.wrote(text) && [...past].some(({ from, at }) => !from && at > time)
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

  /** Whether another machine has said anything. */
  async hasOthers(): Promise<boolean> {
    await this.read()
    return this.files.some(({ name }) => !name.startsWith(this.machine))
  }

  private own(): Said[] {
    const written = [...this.entries.values()].flatMap(({ said }) => said)
    return [...written, ...this.merges, ...this.seen.all]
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
      if (known) files.push(known)
      else {
        const text = await readInside(root, path, 'utf8').catch(() => '')
        files.push({ name, state, text, said: saidInLines(text) })
      }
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

const dayOf = (time: number): string => new Date(time).toISOString().slice(0, 10)
