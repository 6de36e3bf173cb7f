import type { PrintedLine } from '../printed-lines'

/** So many letters make a place the same as another: Thai has more of them in a word. */
const BEFORE = 3
const BEFORE_IN_THAI = 5
const BEHIND = 2
/** Beyond these, a sentence says nothing more of a place within it. */
const FURTHEST = 20

const THAI = /\p{Script=Thai}/u

interface Place {
  /** The letters before it and behind it, and whether a blank parts them. */
  before: string
  behind: string
  isBlank: boolean
}

const keyOf = (above: string, line: string): string =>
  `${above.slice(THAI.test(above.slice(-1)) ? -BEFORE_IN_THAI : -BEFORE)}\n${line.slice(0, BEHIND)}`

/** In lines: so much may stand between a page's text and the next one's, notes and footer first, then the header. */
const BELOW = 8
const HEADER = 3

/** With which a line may go on: the one below it, or one of the next page's first. */
function nextOf(lines: readonly PrintedLine[], at: number): readonly PrintedLine[] {
  const { page } = lines[at]!
  const top = lines.slice(at, at + BELOW).findIndex((line) => line.page !== page)
  const next = lines.slice(at + 1, at + 2)
  return top < 0 ? next : [...next, ...lines.slice(at + top, at + top + HEADER)]
}

/** How many letters around two places are the same. */
function alike(above: string, line: string, { before, behind }: Place): number {
  let [last, first] = [0, 0]
  while (last < before.length && above.at(-1 - last) === before.at(-1 - last)) last++
  while (first < behind.length && line[first] === behind[first]) first++
  return last + first
}

/**
 * Tells what stands between the last word of a line and the first one of the next, where another line has both: true
 * for a blank, false for none, and null where no line has them. Where some do so and some so, those count that have the
 * most letters around them in common, and null says that these differ, too.
 */
export function seenElsewhere(
  lines: readonly PrintedLine[],
): (above: string, line: string) => boolean | null {
  const places = new Map<string, Place[]>()
  for (const [at, { text }] of lines.entries())
    for (const next of nextOf(lines, at)) places.set(keyOf(text, next.text), [])
  for (const { text } of lines)
    for (let at = 1; at < text.length - 1; at++) {
      const isBlank = text[at] === ' '
      const start = isBlank ? at + 1 : at
      const found = places.get(
        keyOf(text.slice(Math.max(0, at - BEFORE_IN_THAI), at), text.slice(start, start + BEHIND)),
      )
      found?.push({
        before: text.slice(Math.max(0, at - FURTHEST), at),
        behind: text.slice(start, start + FURTHEST),
        isBlank,
      })
    }
  return (above, line) => {
    const found = places.get(keyOf(above, line)) ?? []
    const counts = found.map((place) => alike(above, line, place))
    const most = counts.reduce((most, count) => Math.max(most, count), 0)
    const [best, ...others] = found.filter((_, at) => counts[at] === most)
    return best && others.every(({ isBlank }) => isBlank === best.isBlank) ? best.isBlank : null
  }
}
