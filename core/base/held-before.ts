import { lcs } from './join/lcs'
import { ID_COMMENT } from './line-id'

/**
 * Which of the texts that the file held somebody else wrote theirs from. A program that read it before
 * a save lacks the words that this brought, and hasn't taken them out.
 */
export function heldBefore(
  theirs: string,
  held: readonly string[],
  /** What is said in a line, where its words also tell where it stands. */
  saidIn = (line: string): string => line,
): string {
  // Of two that say the same, the later one stands for both.
  const told = held.filter(
    (text, at) => at === held.length - 1 || says(text) !== says(held[at + 1]!),
  )
  let at = told.length - 1
  while (at > 0 && !hadSeen(theirs, told[at - 1]!, told[at]!, saidIn)) at--
  return told[at]!
}

/**
 * Whether a text goes on from the later of two, where no line of it tells: then its own words are fewer
 * than if it came from the earlier one, by more than half of those that the later one brought. Where that
 * only took some out, the text hasn't brought most of them back.
 */
function wentOn(text: Lines, earlier: Lines, later: Lines, saidIn: SaidIn): boolean {
  /** How many words in the changed lines of one weren't in those of the other. */
  const broughtBy = (now: Lines, before: Lines): number => {
    const words = wordsOf(now, before)
    return words.length - lcs(words, wordsOf(before, now)).length
  }
  const wordsOf = (lines: Lines, other: Lines) =>
    [...lines.keys()]
      .filter((line) => !other.has(line))
      .flatMap((line) => saidIn(line).match(WORD) ?? [])
  const known = broughtBy(text, earlier) - broughtBy(text, later)
  const brought = broughtBy(later, earlier)
  if (brought > 0) return 2 * known > brought
  // Who lacks a line that was only shortened never saw that: it may have been taken out of either.
  const isCut = [...later.keys()].every((line) => earlier.has(line))
  return (isCut || wordsOf(text, later).length > 0) && 2 * known > -broughtBy(earlier, later)
}

/**
 * Whether a text was written from the later of two. Only what stands in it tells that: what it lacks may
 * have been taken out of either, and nobody types again what was there before.
 */
function hadSeen(text: string, earlier: string, later: string, saidIn: SaidIn): boolean {
  const [before, after, now] = [earlier, later, text].map(countLines) as [Lines, Lines, Lines]
  const [old, fresh] = [sharedOnly(now, before, after), sharedOnly(now, after, before)]
  if (old > 0) return false
  // Both may have changed one value to the same.
  return fresh > 0
    ? 2 * fresh >= sharedOnly(after, after, before)
    : wentOn(now, before, after, saidIn)
}

/** Some scripts put no blanks between words: each of their signs counts. */
const WORD = /[\p{Ideographic}\p{sc=Hira}\p{sc=Kana}\p{sc=Thai}]|[\p{L}\p{N}]+/gu

type SaidIn = (line: string) => string
type Lines = ReadonlyMap<string, number>

/** The app names lines, and many programs take blanks off their ends: whose text it was isn't told by that. */
const says = (text: string): string =>
  text.replace(NAMES, '').replace(/(?<![^\S\n])[^\S\n]+$/gm, '')
const NAMES = RegExp(ID_COMMENT, 'g')

function countLines(text: string): Lines {
  const counts = new Map<string, number>()
  for (const line of says(text).split('\n')) if (line) counts.set(line, (counts.get(line) ?? 0) + 1)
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
