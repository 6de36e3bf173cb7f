import { inOutline } from './outline'
import { stretches } from './stretches'

/** What stands in place of lines that both sides changed; `place` lines stand before it. */
export type Settle = (
  before: readonly string[],
  ours: readonly string[],
  theirs: readonly string[],
  place: number,
) => readonly string[]

/** One list of lines from what two people made of it. `old` is null when nobody knows that. */
export function joinLines(
  old: string[] | null,
  ours: string[],
  theirs: string[],
  settle: Settle,
  isProse = false,
): string[] {
  const joined: string[] = []
  for (const stretch of stretches(old, ours, theirs, isProse)) {
    const { before, shared } = stretch
    const [our, their] = [ours.slice(...stretch.ours), theirs.slice(...stretch.theirs)]
    const isOurs = isSame(their, before) || isSame(our, their)
    const lines = isSame(our, before)
      ? their
      : isOurs
        ? our
        : settle(before, our, their, joined.length)
    for (const line of lines) joined.push(line)
    if (shared !== null) joined.push(ours[shared]!)
  }
  return joined
}

/**
 * Joined prose without what now stands in it more often than on either side: a line that came by
 * two ways, and to two places below one heading.
 */
export function withoutRepeats(
  joined: readonly string[],
  ...sides: (readonly string[])[]
): readonly string[] {
  const counts = sides.map((lines) => countWords(inOutline(lines)))
  const most = (line: string) => Math.max(...counts.map((count) => count.get(line) ?? 0))
  const isTooOften = ([line, count]: [string, number]) => count > most(line) && most(line) > 0
  const places = inOutline(joined)
  const left = new Map(
    [...countWords(places)].filter(isTooOften).map(([line]) => [line, most(line)]),
  )
  if (left.size === 0) return joined
  const once: string[] = []
  for (const [at, line] of joined.entries()) {
    const more = left.get(places[at]!)
    if (more !== undefined) left.set(places[at]!, more - 1)
    const isRepeat = more !== undefined && more <= 0
    // Nor two empty lines where it stood.
    if (!isRepeat && (line.trim() || once.at(-1)?.trim() !== '')) once.push(line)
  }
  return once
}

function countWords(lines: readonly string[]): Map<string, number> {
  const counts = new Map<string, number>()
  for (const line of lines) if (/\p{L}/u.test(line)) counts.set(line, (counts.get(line) ?? 0) + 1)
  return counts
}

const isSame = (a: readonly string[], b: readonly string[]): boolean =>
  a.length === b.length && a.every((line, at) => line === b[at])
