import type { Clashes } from './clashes'
import { stretches } from './stretches'

const linesOf = (text: string): string[] => (text ? text.replace(/\n$/, '').split('\n') : [])

/** Merges line by line. Without a base, nothing is taken for deleted. */
export function mergeLines(
  clashes: Clashes,
  base: string | null,
  ours: string,
  theirs: string,
): string {
  const [our, their] = [linesOf(ours), linesOf(theirs)]
  const known = base === null ? null : linesOf(base)
  const merged: string[] = []
  const repeats = new Map<string, number>()

  for (const { before, ours, theirs, shared } of stretches(known, our, their)) {
    add(before, our.slice(...ours), their.slice(...theirs))
    if (shared !== null) merged.push(our[shared]!)
  }
  const text = merged.join('\n')
  return text && (ours.endsWith('\n') || theirs.endsWith('\n')) ? `${text}\n` : text

  function add(before: string[], mine: string[], yours: string[]): void {
    const isMine = isSame(yours, before) || isSame(mine, yours)
    const lines = isSame(mine, before) ? yours : isMine ? mine : picked(mine, yours)
    for (const line of lines) merged.push(line)
  }

  function picked(mine: string[], yours: string[]): string[] {
    const sides = { ours: mine.join('\n'), theirs: yours.join('\n') }
    const words = `${sides.ours}\0${sides.theirs}`
    const earlier = repeats.get(words) ?? 0
    repeats.set(words, earlier + 1)
    const label = mine.length
      ? `Lines ${merged.length + 1}–${merged.length + mine.length}`
      : `After line ${merged.length}`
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

const isSame = (a: readonly string[], b: readonly string[]): boolean =>
  a.length === b.length && a.every((line, at) => line === b[at])
