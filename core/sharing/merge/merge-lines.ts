import { joinLines } from '../../base/join/join-lines'
import { joinProseLines, proseLines } from '../../base/join/join-prose'
import { stretches } from '../../base/join/stretches'
import { linesLabel } from './clash-words'
import type { Clashes } from './clashes'
import { joinRows } from './join-rows'

/** Merges line by line. Where `old` isn't known, nothing is taken for deleted. */
export function mergeLines(
  clashes: Clashes,
  old: string | null,
  first: string,
  second: string,
  { prose = false, rows = false } = {},
): string {
  const known = old === null ? null : proseLines(old)
  const repeats = new Map<string, number>()
  const join = prose ? joinProseLines : joinLines
  const text = join(known, proseLines(first), proseLines(second), picked).join('\n')
  return text && (first.endsWith('\n') || second.endsWith('\n')) ? `${text}\n` : text

  function picked(
    before: readonly string[],
    ...parts: [first: readonly string[], second: readonly string[], place: number]
  ): readonly string[] {
    const [first, second, place] = parts
    // Without its head, a row may have other columns by now.
    const joined = rows && known && place > 0 ? joinRows(before, first, second) : null
    if (joined) return joined
    const sides = [first.join('\n'), second.join('\n')] as const
    const words = sides.join('\0')
    const earlier = repeats.get(words) ?? 0
    repeats.set(words, earlier + 1)
    const [ours, theirs] = [clashes.ours(first, second), clashes.ours(second, first)]
    const label = linesLabel(place, ours.length)
    const pick = clashes.add(['lines', String(earlier)], { label, sides, prose: true })
    if (pick === 'theirs') return theirs
    if (pick === 'both') return [...first, ...second]
    if (typeof pick === 'object' && typeof pick?.text === 'string') return proseLines(pick.text)
    return ours
  }
}

/** Merges lines that each stand for themselves: what either side added or removed counts. */
export function mergeEntries(old: string | null, first: string, second: string): string {
  const lines = [proseLines(first), proseLines(second)] as const
  const merged: string[] = []
  for (const stretch of stretches(proseLines(old ?? ''), ...lines)) {
    const [ours, theirs] = [lines[0].slice(...stretch.ours), lines[1].slice(...stretch.theirs)]
    const isNew = (line: string) => !stretch.before.includes(line)
    merged.push(...ours.filter((line) => isNew(line) || theirs.includes(line)))
    merged.push(...theirs.filter((line) => isNew(line) && !ours.includes(line)))
    if (stretch.shared !== null) merged.push(lines[0][stretch.shared]!)
  }
  return merged.length > 0 ? `${merged.join('\n')}\n` : ''
}
