import type { Settle } from './join-lines'
import { matchLines, mostAlike, type Pair } from './lcs'
import { likenessOf } from './sentences'

/** What one side made of the old lines `from` to `to`; where both are one, it put some before that. */
interface Edit {
  isOurs: boolean
  from: number
  to: number
  lines: readonly string[]
}

/**
 * Settles line by line what two people changed side by side: only what both did to one line, or put at
 * one place, is left to `otherwise`.
 */
export const byLine =
  (otherwise: Settle): Settle =>
  (before, ours, theirs, place) => {
    const edits = [ours, theirs]
      .flatMap((lines, side) => editsOf(before, lines, side === 0))
      .sort((a, b) => a.from - b.from || a.to - b.to)
    const joined: string[] = []
    const add = (lines: readonly string[]) => {
      for (const line of lines) joined.push(line)
    }
    let done = 0
    for (let at = 0; at < edits.length; ) {
      const first = edits[at++]!
      const { from } = first
      let { to } = first
      const met = [first]
      for (; at < edits.length; at++) {
        const next = edits[at]!
        // Two that only touch are two changes.
        if (next.from >= to && !(next.from === from && next.to === to)) break
        to = Math.max(to, next.to)
        met.push(next)
      }
      add(before.slice(done, from))
      const sideOf = (isOurs: boolean) => {
        let [lines, kept]: [string[], number] = [[], from]
        for (const edit of met.filter((each) => each.isOurs === isOurs)) {
          lines = lines.concat(before.slice(kept, edit.from), edit.lines)
          kept = edit.to
        }
        return lines.concat(before.slice(kept, to))
      }
      const [our, their] = [sideOf(true), sideOf(false)]
      const isClash = met.length > 1 && our.join('\n') !== their.join('\n')
      if (isClash) add(otherwise(before.slice(from, to), our, their, place + joined.length))
      else add(first.isOurs ? our : their)
      done = to
    }
    add(before.slice(done))
    return joined
  }

/** What changed, each old line by itself where it is still known in the new ones. */
function editsOf(before: readonly string[], now: readonly string[], isOurs: boolean): Edit[] {
  const edits: Edit[] = []
  let [from, start] = [0, 0]
  const changeUntil = (to: number, end: number) => {
    const lines = now.slice(start, end)
    if (to > from || end > start) edits.push({ isOurs, from, to, lines })
    ;[from, start] = [to, end]
  }
  const ends: Pair = [before.length, now.length]
  for (const [toOld, toNow] of [...matchLines(before, now), ends]) {
    const [fromOld, fromNow] = [from, start]
    const likeness = (a: number, b: number) => likenessOf(before[fromOld + a]!, now[fromNow + b]!)
    for (const [a, b] of mostAlike(toOld - fromOld, toNow - fromNow, likeness)) {
      changeUntil(fromOld + a, fromNow + b)
      changeUntil(fromOld + a + 1, fromNow + b + 1)
    }
    changeUntil(toOld, toNow)
    ;[from, start] = [toOld + 1, toNow + 1]
  }
  return edits
}
