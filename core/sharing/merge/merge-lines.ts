import { joinLines } from '../../base/join/join-lines'
import { joinProseLines, linesOf } from '../../base/join/join-prose'
import { stretches } from '../../base/join/stretches'
import type { Clashes } from './clashes'

/** Merges line by line. Without a base, nothing is taken for deleted. */
export function mergeLines(
  clashes: Clashes,
  base: string | null,
  one: string,
  other: string,
  { prose = false } = {},
): string {
  const [first, second] = [linesOf(one), linesOf(other)]
  const known = base === null ? null : linesOf(base)
  const repeats = new Map<string, number>()
  const join = prose ? joinProseLines : joinLines
  const text = join(known, first, second, picked).join('\n')
  return text && (one.endsWith('\n') || other.endsWith('\n')) ? `${text}\n` : text

  function picked(
    _before: readonly string[],
    mine: readonly string[],
    yours: readonly string[],
    place: number,
  ): readonly string[] {
    const sides = [mine.join('\n'), yours.join('\n')] as const
    const words = sides.join('\0')
    const earlier = repeats.get(words) ?? 0
    repeats.set(words, earlier + 1)
    const [ours, theirs] = [clashes.ours(mine, yours), clashes.ours(yours, mine)]
    const label = ours.length ? `Lines ${place + 1}–${place + ours.length}` : `After line ${place}`
    const pick = clashes.add(['lines', String(earlier)], { label, sides, prose: true })
    if (pick === 'theirs') return theirs
    if (pick === 'both') return [...mine, ...yours]
    if (typeof pick === 'object' && typeof pick?.text === 'string') return linesOf(pick.text)
    return ours
  }
}

/** Merges lines that each stand for themselves: what either side added or removed counts. */
export function mergeEntries(base: string | null, one: string, other: string): string {
  const [first, second] = [linesOf(one), linesOf(other)]
  const merged: string[] = []
  for (const stretch of stretches(linesOf(base ?? ''), first, second)) {
    const [mine, yours] = [first.slice(...stretch.ours), second.slice(...stretch.theirs)]
    const isNew = (line: string) => !stretch.before.includes(line)
    merged.push(...mine.filter((line) => isNew(line) || yours.includes(line)))
    merged.push(...yours.filter((line) => isNew(line) && !mine.includes(line)))
    if (stretch.shared !== null) merged.push(first[stretch.shared]!)
  }
  return merged.length > 0 ? `${merged.join('\n')}\n` : ''
}
