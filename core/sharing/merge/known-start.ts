import { mergeText } from './merge-text'

/** A text that somebody had: one that a file held, or that a drive kept beside it. */
export interface HeldText {
  text: string
  /** The places of those it came from; absent where nobody said anything. */
  from?: readonly number[]
  /** Whoever wrote it may still say more of that. */
  isSeen?: boolean
}

/** Stands for a text that isn't here and of which nobody said anything. */
export const UNKNOWN = -1

export interface Start {
  /** What two texts began with; null when they have nothing in common, as far as anybody knows. */
  text: string | null
  /** Whether all is said of what came after it. */
  isCertain: boolean
}

/** The latest text that two sides both had, of those that are known here, the oldest first. */
export function knownStart(
  file: string,
  held: readonly HeldText[],
  ours: string,
  theirs: string,
): Start {
  const sides = [ours, theirs].map((side) => held.findLastIndex(({ text }) => text === side))
  const [our, their] = sides as [number, number]
  if (our < 0 || their < 0) return { text: null, isCertain: false }
  const pasts = pastsOf(held)
  const latest = latestOf(pasts, withTakenBack(held, pasts, our), withTakenBack(held, pasts, their))
  const shared = new Set(latest.flatMap((place) => [...pasts[place]!]))
  const isSaid = (place: number) =>
    shared.has(place) || (isWhole(held[place]!) && !held[place]!.isSeen)
  // Ben's text is an earlier one of Ana's. He may have gone back to it, and say so any moment.
  const isEarlier = our !== their && latest.some((place) => sides.includes(place))
  const isCertain = !isEarlier && sides.every((side) => [...pasts[side]!].every(isSaid))
  return { text: startOf(file, held, pasts, latest), isCertain }
}

const isWhole = ({ from }: HeldText): boolean => from !== undefined && !from.includes(UNKNOWN)

/** For each text, those that whoever made it had, itself among them. */
type Pasts = readonly ReadonlySet<number>[]

function pastsOf(held: readonly HeldText[]): Pasts {
  const lines = held.map(({ text }) => linesIn(text))
  // Nobody says what Ben wrote his text over. Where it holds all of an earlier one, he took out nothing of
  // that. To begin with the last that he is known to have had would delete others' words: his text may
  // have been put aside before he got those.
  const holds = (place: number) => {
    const earlier = lines
      .slice(0, place)
      .map((each) => (isPart(each, lines[place]!) ? each.size : 0))
    const most = Math.max(1, ...earlier)
    return earlier.lastIndexOf(most)
  }
  const from = held.map((each, place) =>
    isWhole(each) ? each.from! : [...(each.from ?? []), holds(place)],
  )
  return held.map((_, place) => {
    const past = new Set([place])
    for (const each of past) for (const before of from[each]!) if (before >= 0) past.add(before)
    return past
  })
}

const linesIn = (text: string): ReadonlySet<string> =>
  new Set(text.split('\n').flatMap((line) => line.trim() || []))

const isPart = (lines: ReadonlySet<string>, all: ReadonlySet<string>): boolean =>
  [...lines].every((line) => all.has(line))

/**
 * What a side had, and what others took back since: Ana changed a text and went back to it, while Ben
 * wrote over it. A drive puts his text over hers without a copy, so he wrote over her change, too.
 */
function withTakenBack(held: readonly HeldText[], pasts: Pasts, side: number): ReadonlySet<number> {
  const past = new Set(pasts[side])
  const texts = new Set([...past].map((place) => held[place]!.text))
  for (const [place, { text }] of held.entries()) {
    if (!texts.has(text) || pasts[side]!.has(place) || pasts[place]!.has(side)) continue
    const latest = latestOfBoth(pasts, side, place)
    if (latest.length === 1 && held[latest[0]!]!.text === text)
      for (const before of pasts[place]!) past.add(before)
  }
  return past
}

const latestOfBoth = (pasts: Pasts, one: number, other: number): number[] =>
  latestOf(pasts, pasts[one]!, pasts[other]!)

function latestOf(pasts: Pasts, one: ReadonlySet<number>, other: ReadonlySet<number>): number[] {
  const shared = [...one].filter((place) => other.has(place))
  const isBefore = (place: number) =>
    shared.some((later) => later !== place && pasts[later]!.has(place))
  return shared.filter((place) => !isBefore(place))
}

/**
 * Ana and Ben may have merged the same texts, each in their own way: then what both merges began with.
 * `known` are those found already: with three people, each such merge would double the work.
 */
function startOf(
  file: string,
  held: readonly HeldText[],
  pasts: Pasts,
  latest: readonly number[],
  known = new Map<string, string | null>(),
): string | null {
  const key = latest.join()
  const found = known.get(key)
  if (found !== undefined) return found
  // In the same order on every machine.
  const [first, ...others] = latest.toSorted((a, b) => (held[a]!.text < held[b]!.text ? -1 : 1))
  if (first === undefined) return null
  let { text } = held[first]!
  for (const each of others) {
    const start = startOf(file, held, pasts, latestOfBoth(pasts, first, each), known)
    text = mergeText(file, start, text, held[each]!.text).text
  }
  known.set(key, text)
  return text
}
