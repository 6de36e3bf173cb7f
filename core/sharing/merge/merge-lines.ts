import { joinTable } from '../../base/join/join-entries'
import { joinLines, type Settle } from '../../base/join/join-lines'
import { joinProseLines, proseLines } from '../../base/join/join-prose'
import { stretches } from '../../base/join/stretches'
import { linesLabel } from './clash-words'
import type { Clashes } from './clashes'

/** Merges line by line. Where `old` isn't known, nothing is taken for deleted. */
export function mergeLines(
  clashes: Clashes,
  old: string | null,
  first: string,
  second: string,
  { prose = false } = {},
): string {
  const known = old === null ? null : proseLines(old)
  const join = prose ? joinProseLines : joinLines
  const lines = join(known, proseLines(first), proseLines(second), lineClash(clashes))
  return asText(lines, first, second)
}

/** Merges a table row by row: who answers and who corrects an answer may do so side by side. */
export function mergeTable(clashes: Clashes, old: string, first: string, second: string): string {
  const [olds, firsts, seconds] = [proseLines(old), proseLines(first), proseLines(second)]
  const settle = lineClash(clashes)
  const placeOf = (rows: readonly string[], side: readonly string[]) =>
    side.indexOf(rows[0]?.split('\n')[0] ?? '')
  // Rows that both added stand in the order of the two: the last one's go below the first one's.
  const lines = joinTable([olds, seconds, firsts], (before, other, one) => {
    const places = [placeOf(one, firsts), placeOf(other, seconds)] as const
    const ours = clashes.ours(...places)
    return settle(before, one, other, ours < 0 ? Math.max(...places) : ours)
  })
  return asText(lines, first, second)
}

function asText(lines: readonly string[], first: string, second: string): string {
  const text = lines.join('\n')
  return text && (first.endsWith('\n') || second.endsWith('\n')) ? `${text}\n` : text
}

/** What stands where both changed the same lines: what was picked, else ours. */
function lineClash(clashes: Clashes): Settle {
  const repeats = new Map<string, number>()
  return (_before, first, second, place) => {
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
