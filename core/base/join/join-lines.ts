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
): string[] {
  const joined: string[] = []
  for (const stretch of stretches(old, ours, theirs)) {
    const { before, shared } = stretch
    const [mine, yours] = [ours.slice(...stretch.ours), theirs.slice(...stretch.theirs)]
    const isMine = isSame(yours, before) || isSame(mine, yours)
    const lines = isSame(mine, before)
      ? yours
      : isMine
        ? mine
        : settle(before, mine, yours, joined.length)
    for (const line of lines) joined.push(line)
    if (shared !== null) joined.push(ours[shared]!)
  }
  return joined
}

/**
 * Joined prose without what stands in it too often: a line that came by two ways, and to two places.
 * `old` is null when nobody knows what both began with; else what each of them added counts.
 */
export function withoutRepeats(
  joined: readonly string[],
  old: readonly string[] | null,
  ...sides: [readonly string[], readonly string[]]
): readonly string[] {
  const [ours, theirs] = sides.map(countWords) as [Map<string, number>, Map<string, number>]
  const before = old && countWords(old)
  const most = (line: string) => {
    const [mine, yours] = [ours.get(line) ?? 0, theirs.get(line) ?? 0]
    return Math.max(mine, yours, before ? mine + yours - (before.get(line) ?? 0) : 0)
  }
  const isTooOften = ([line, count]: [string, number]) => count > most(line) && most(line) > 0
  const left = new Map(
    [...countWords(joined)].filter(isTooOften).map(([line]) => [line, most(line)]),
  )
  if (left.size === 0) return joined
  const once: string[] = []
  for (const line of joined) {
    const more = left.get(line)
    if (more !== undefined) left.set(line, more - 1)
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
