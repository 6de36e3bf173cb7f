import { textChanges } from './text-changes'

/**
 * Which of the texts that the file held somebody else wrote theirs from. A program that read it before
 * a save lacks the words that this brought, and hasn't taken them out.
 */
export function heldBefore(
  theirs: string,
  held: readonly string[],
  wentOn: WentOn = wroteOn,
): string {
  let at = held.length - 1
  while (at > 0 && !hadSeen(theirs, held[at - 1]!, held[at]!, wentOn)) at--
  return held[at]!
}

/** Whether a text is the later one with some words changed, where no line of it tells. */
type WentOn = (text: string, earlier: string, later: string) => boolean

const wroteOn: WentOn = (text, earlier, later) =>
  3 * typedSince(later, text) < typedSince(earlier, text) ||
  textChanges(earlier, later).every(
    ({ from, to, start, end }) =>
      leftAlone(text, later, start, end) !== false && leftAlone(text, earlier, from, to) !== true,
  )

/** Whether a text still has the words in a part of what was there before; null where it has none. */
function leftAlone(text: string, before: string, start: number, end: number): boolean | null {
  const isInWord = (at: number) => /^\S\S$/.test(before.slice(Math.max(0, at - 1), at + 1))
  while (isInWord(start)) start--
  while (isInWord(end)) end++
  if (start === end) return null
  return !textChanges(before, text).some(({ from, to }) => from < end && to > start)
}

/**
 * Whether a text was written from the later of two. Only what stands in it tells that: what it lacks may
 * have been taken out of either, and nobody types again what was there before.
 */
function hadSeen(text: string, earlier: string, later: string, wentOn: WentOn): boolean {
  const [before, after, now] = [earlier, later, text].map(countLines) as [Lines, Lines, Lines]
  const [old, fresh] = [sharedOnly(now, before, after), sharedOnly(now, after, before)]
  if (old > 0) return false
  // Both may have changed one value to the same.
  return fresh > 0 ? 2 * fresh >= sharedOnly(after, after, before) : wentOn(text, earlier, later)
}

type Lines = ReadonlyMap<string, number>

function countLines(text: string): Lines {
  const counts = new Map<string, number>()
  for (const line of text.split('\n'))
    if (line.trim()) counts.set(line, (counts.get(line) ?? 0) + 1)
  return counts
}

/** How many lines a text has from one version that aren't in the other. */
function sharedOnly(text: Lines, one: Lines, other: Lines): number {
  let shared = 0
  for (const [line, count] of one) {
    const before = other.get(line) ?? 0
    shared += Math.max(0, Math.min(count, text.get(line) ?? 0) - before)
  }
  return shared
}

const typedSince = (before: string, after: string): number =>
  textChanges(before, after).reduce((sum, { start, end }) => sum + end - start, 0)
