import { joinLines } from '../../base/join/join-lines'
import { linesOf, wordByWord } from '../../base/join/join-prose'
import { stretches } from '../../base/join/stretches'
import type { Clashes } from './clashes'

/** Merges line by line. Without a base, nothing is taken for deleted. */
export function mergeLines(
  clashes: Clashes,
  base: string | null,
  ours: string,
  theirs: string,
  { prose = false } = {},
): string {
  const [our, their] = [linesOf(ours), linesOf(theirs)]
  const known = base === null ? null : linesOf(base)
  const repeats = new Map<string, number>()
  const text = joinLines(known, our, their, prose && known ? wordByWord(picked) : picked).join('\n')
  return text && (ours.endsWith('\n') || theirs.endsWith('\n')) ? `${text}\n` : text

  function picked(
    _before: readonly string[],
    mine: readonly string[],
    yours: readonly string[],
    place: number,
  ): readonly string[] {
    const sides = { ours: mine.join('\n'), theirs: yours.join('\n') }
    const words = `${sides.ours}\0${sides.theirs}`
    const earlier = repeats.get(words) ?? 0
    repeats.set(words, earlier + 1)
    const label = mine.length ? `Lines ${place + 1}–${place + mine.length}` : `After line ${place}`
    const parts = ['lines', sides.ours, sides.theirs, String(earlier)]
    const pick = clashes.add(parts, { label, ...sides, prose: true })
    if (pick === 'theirs') return yours
    if (pick === 'both') return [...mine, ...yours]
    if (typeof pick === 'object' && typeof pick?.text === 'string') return linesOf(pick.text)
    return mine
  }
}

/** Merges lines that each stand for themselves: what either side added or removed counts. */
export function mergeEntries(base: string | null, ours: string, theirs: string): string {
  const [our, their] = [linesOf(ours), linesOf(theirs)]
  const merged: string[] = []
  for (const stretch of stretches(linesOf(base ?? ''), our, their)) {
    const [mine, yours] = [our.slice(...stretch.ours), their.slice(...stretch.theirs)]
    const isNew = (line: string) => !stretch.before.includes(line)
    merged.push(...mine.filter((line) => isNew(line) || yours.includes(line)))
    merged.push(...yours.filter((line) => isNew(line) && !mine.includes(line)))
    if (stretch.shared !== null) merged.push(our[stretch.shared]!)
  }
  return merged.length > 0 ? `${merged.join('\n')}\n` : ''
}
