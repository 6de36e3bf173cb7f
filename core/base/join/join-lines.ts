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

const isSame = (a: readonly string[], b: readonly string[]): boolean =>
  a.length === b.length && a.every((line, at) => line === b[at])
