import { textChanges } from './text-changes'

/**
 * Which of the texts that the file held somebody else wrote theirs from. A program that read it before
 * a save lacks the words that this brought, and hasn't taken them out.
 */
export function heldBefore(theirs: string, held: readonly string[]): string {
  let at = held.length - 1
  let changed = sizeOfChange(held[at]!, theirs)
  while (at > 0) {
    const before = sizeOfChange(held[at - 1]!, theirs)
    if (before >= changed) break
    changed = before
    at--
  }
  return held[at]!
}

const sizeOfChange = (before: string, after: string): number =>
  textChanges(before, after).reduce(
    (sum, { from, to, start, end }) => sum + to - from + end - start,
    0,
  )
