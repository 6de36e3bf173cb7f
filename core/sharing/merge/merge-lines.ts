import type { Clashes } from './clashes'
import { lcs } from './match-lines'

const linesOf = (text: string): string[] => (text ? text.replace(/\n$/, '').split('\n') : [])

/** Merges line by line. Without a base, nothing is taken for deleted. */
export function mergeLines(
  clashes: Clashes,
  base: string | null,
  ours: string,
  theirs: string,
): string {
  const our = linesOf(ours)
  const their = linesOf(theirs)
  const old = base === null ? lcs(our, their).map(([at]) => our[at]!) : linesOf(base)
  const inOurs = new Map(lcs(old, our))
  const inTheirs = new Map(lcs(old, their))
  const merged: string[] = []
  const repeats = new Map<string, number>()

  let [atOld, atOur, atTheir] = [0, 0, 0]
  for (let stable = 0; stable <= old.length; stable++) {
    // The rest of all three counts as what stands before a line after the last.
    const endOur = stable < old.length ? inOurs.get(stable) : our.length
    const endTheir = stable < old.length ? inTheirs.get(stable) : their.length
    if (endOur === undefined || endTheir === undefined) continue
    add(old.slice(atOld, stable), our.slice(atOur, endOur), their.slice(atTheir, endTheir))
    if (stable < old.length) merged.push(old[stable]!)
    ;[atOld, atOur, atTheir] = [stable + 1, endOur + 1, endTheir + 1]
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

const isSame = (a: readonly string[], b: readonly string[]): boolean =>
  a.length === b.length && a.every((line, at) => line === b[at])
