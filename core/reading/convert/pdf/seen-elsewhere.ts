import type { PrintedLine } from './printed-lines'

/** So many letters make a place the same as another: Thai has more of them in a word. */
const BEFORE = 3
const BEFORE_IN_THAI = 5
const BEHIND = 2

const THAI = /\p{Script=Thai}/u

const placeBetween = (above: string, line: string): string =>
  `${above.slice(THAI.test(above.slice(-1)) ? -BEFORE_IN_THAI : -BEFORE)}\n${line.slice(0, BEHIND)}`

/**
 * Tells what stands between the last word of a line and the first one of the next, where another line has both: true
 * for a blank, false for none, and null where no line has them, or some do so and some so.
 */
export function seenElsewhere(
  lines: readonly PrintedLine[],
): (above: string, line: string) => boolean | null {
  const places = new Map<string, Set<boolean>>()
  for (const [at, { text }] of lines.slice(1).entries())
    places.set(placeBetween(lines[at]!.text, text), new Set())
  for (const { text } of lines)
    for (let at = 1; at < text.length - 1; at++) {
      const isBlank = text[at] === ' '
      const behind = isBlank ? at + 1 : at
      const before = text.slice(Math.max(0, at - BEFORE_IN_THAI), at)
      places.get(placeBetween(before, text.slice(behind, behind + BEHIND)))?.add(isBlank)
    }
  return (above, line) => {
    const [isBlank, other] = places.get(placeBetween(above, line)) ?? []
    return isBlank === undefined || other !== undefined ? null : isBlank
  }
}
