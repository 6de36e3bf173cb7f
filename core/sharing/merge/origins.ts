import { type HeldText, UNKNOWN } from './known-start'

/** What a machine says of a version: which ones it was written over or merged from. */
export interface Said {
  hash: string
  from: readonly string[]
  /** When it was written, in milliseconds. */
  at: number
  /**
   * Ben's agent may have written it and say nothing, but it took the place of Ana's text here: a drive
   * lets only what came from a text do that, else it keeps a copy.
   */
  isSeen?: boolean
}

/** Somebody may go back to an older text: the same words are another version then. */
export interface KnownVersion {
  hash: string
  at: number
  /** Null where nobody said anything. */
  from: readonly KnownVersion[] | null
  /** Whoever wrote it may still say more. */
  isSeen?: boolean
  /** A copy holds it again, as somebody took back its merge. */
  isPutBack?: boolean
}

/** Where versions came from, by all that any machine said. */
export class Origins {
  private readonly versions = new Map<string, KnownVersion[]>()

  constructor(said: Iterable<Said>) {
    const all = [...said].sort((a, b) => a.at - b.at)
    for (const each of all) if (!each.isSeen) this.add(each)
    for (const each of all) if (each.isSeen) this.addSeen(each)
  }

  private add({ hash, from, at }: Said): void {
    // Only a copy that is there again is said to come from itself.
    if (from.length === 1 && from[0] === hash) {
      this.latest(hash, at).isPutBack = true
      return
    }
    const known = this.versions.get(hash) ?? []
    const last = known.at(-1)
    // Two machines may merge the same, which comes out alike, or put back what was there.
    if (from.length !== 1 && known.some((each) => isFrom(each, from))) return
    const before = from.map((each) => this.latest(each, at - 1))
    if (last?.from === null && !before.some((each) => pastOf([each]).has(last))) last.from = before
    else this.versions.set(hash, [...known, { hash, at, from: before }])
  }

  /** Counts where whoever wrote a version says nothing, and by whom saw it first: others may have missed some. */
  private addSeen({ hash, from, at }: Said): void {
    const version = this.latest(hash, at)
    if (version.from) return
    const before = from.map((each) => this.latest(each, at - 1))
    if (!pastOf(before).has(version)) Object.assign(version, { from: before, isSeen: true })
  }

  private latest(hash: string, at: number): KnownVersion {
    const known = this.versions.get(hash)?.at(-1)
    if (known) {
      // Ben says last what he wrote over the plan, which was there before an agent of mine wrote in it.
      if (!known.from) known.at = Math.min(known.at, at)
      return known
    }
    const version: KnownVersion = { hash, at, from: null }
    this.versions.set(hash, [version])
    return version
  }

  /** What a file held here, with all that it came from, the oldest first. */
  past(held: readonly Pick<Said, 'hash' | 'at'>[]): KnownVersion[] {
    for (const { hash, at } of held) this.latest(hash, at)
    const versions = held.flatMap(({ hash }) => this.versions.get(hash)!)
    return [...pastOf(versions)].sort((a, b) => a.at - b.at)
  }
}

/** The versions whose texts are here, and which of them each came from. */
export function heldOf(
  versions: readonly KnownVersion[],
  texts: ReadonlyMap<string, string>,
): HeldText[] {
  const here = versions.filter(({ hash }) => texts.has(hash))
  const places = new Map(here.map((version, place) => [version, place]))
  return here.map(({ hash, from, isSeen }) => {
    const text = texts.get(hash)!
    if (!from) return { text }
    return { text, from: nearest(from, places), ...(isSeen && { isSeen }) }
  })
}

/** Those that are here, or else what they came from. */
function nearest(
  from: readonly KnownVersion[],
  places: ReadonlyMap<KnownVersion, number>,
): number[] {
  const found = new Set(from)
  const here: number[] = []
  for (const each of found) {
    const place = places.get(each)
    if (place !== undefined) here.push(place)
    else if (each.from === null) here.push(UNKNOWN)
    else for (const before of each.from) found.add(before)
  }
  return here
}

/** With all that they came from. */
export function pastOf(versions: Iterable<KnownVersion>): ReadonlySet<KnownVersion> {
  const found = new Set(versions)
  for (const each of found) for (const from of each.from ?? []) found.add(from)
  return found
}

const isFrom = (version: KnownVersion, from: readonly string[]): boolean =>
  from.length === 0 ||
  (version.from?.length === from.length && version.from.every(({ hash }) => from.includes(hash)))
