import type { Turn } from './turn'
import { lineAbove } from './turn-habits'

export const ASKS = /[?？؟;\u037e]$/

/** Further away, nobody replies to anybody. */
const NEAR = 8

/** Of all turns. Where more follow one of the same person, anybody may go on with a name. */
const GO_ON_SHARE = 1 / 20

/** What a turn between two of somebody else counts: less where people are named again as they go on. */
export function weightBetween(turns: readonly Turn[]): number {
  const again = turns.filter(({ name }, place) => name === turns[place - 1]?.name).length
  return again > turns.length * GO_ON_SHARE ? 0.5 : 1
}

/**
 * How many of a name's turns only a person takes: one that answers a question, or stands between two turns of
 * somebody else, who would go on without a name. `counts` says how often each name comes, and `speaking` who
 * is known to be somebody;
 * `between` is what the second counts.
 */
export function countReplies(
  places: readonly number[],
  turns: readonly Turn[],
  lines: readonly string[],
  counts: ReadonlyMap<string, number>,
  speaking: ReadonlySet<string>,
  between: number,
): number {
  const nextTo = (place: number, step: number): string | undefined => {
    const { name } = turns[place]!
    for (let other = place + step; Math.abs(other - place) <= NEAR; other += step) {
      const found = turns[other]?.name
      if (!found) return undefined
      // Whoever speaks much less may be nobody, too.
      const isSure = speaking.has(found) && counts.get(found)! * 2 >= places.length
      if (found !== name && isSure) return found
    }
    return undefined
  }
  const answers = ({ index }: Turn) =>
    ASKS.test(lineAbove(index, lines)) && !ASKS.test(lines[index]!)
  const isBetween = (place: number) => {
    const before = nextTo(place, -1)
    return before !== undefined && before === nextTo(place, 1)
  }
  return places.reduce(
    (sum, place) => sum + (answers(turns[place]!) ? 1 : isBetween(place) ? between : 0),
    0,
  )
}
