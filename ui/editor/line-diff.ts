import { lcs } from '../../core/base/join/lcs'

export interface DiffLine {
  /** `removed` lines are only in the first text, `added` ones only in the second. */
  kind: 'same' | 'removed' | 'added'
  text: string
}

/** How two texts differ, line by line. */
export function lineDiff(before: string, after: string): DiffLine[] {
  const [old, now] = [before.split('\n'), after.split('\n')]
  const lines: DiffLine[] = []
  const add = (kind: DiffLine['kind'], texts: readonly string[]) => {
    for (const text of texts) lines.push({ kind, text })
  }
  let [atOld, atNow] = [0, 0]
  for (const [inOld, inNow] of [...lcs(old, now), [old.length, now.length] as const]) {
    add('removed', old.slice(atOld, inOld))
    add('added', now.slice(atNow, inNow))
    add('same', old.slice(inOld, inOld + 1))
    ;[atOld, atNow] = [inOld + 1, inNow + 1]
  }
  return lines
}
