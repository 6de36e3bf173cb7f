import { lineAbove } from '../lines/neighbours'
import { ASKS, type Turn } from '../lines/turn'

/** Further away, nobody replies to anybody. */
const NEAR = 8

/** Of all turns. Where more follow one of the same person, anybody may go on with a name. */
const GO_ON_SHARE = 1 / 20

interface Weights {
  /** What a turn between two of somebody else counts: less where people are named again as they go on. */
  between: number
  /** "Hm, yes.", said under several names: whoever says it, too, is somebody. */
  saidByMany: ReadonlySet<string>
}

/** Of what anybody may say, in signs: "I don't know." */
const LONGEST_COMMON = 14

const SENTENCE = /^.+?[.!。！।]/su

const wordsOf = ({ index, signAt }: Turn, lines: readonly string[]): string =>
  signAt > 0 ? lines[index]!.slice(signAt + 1, signAt + 2 + LONGEST_COMMON).trim() : ''

export function weightsAmong(turns: readonly Turn[], lines: readonly string[]): Weights {
  const again = turns.filter(({ name }, place) => name === turns[place - 1]?.name).length
  const saidBy = new Map<string, string>()
  const saidByMany = new Set<string>()
  for (const turn of turns) {
    const [words = ''] = SENTENCE.exec(wordsOf(turn, lines)) ?? []
    if (words && (saidBy.get(words) ?? turn.name) !== turn.name) saidByMany.add(words)
    saidBy.set(words, turn.name)
  }
  return { between: again > turns.length * GO_ON_SHARE ? 0.5 : 1, saidByMany }
}

/**
 * How many of a name's turns only a person takes: one that answers a question, says what others do, or stands
 * between two turns of somebody else, who would go on without a name. `counts` says how often each name comes,
 * and `speaking` who is known to be somebody.
 */
export function countReplies(
  places: readonly number[],
  turns: readonly Turn[],
  lines: readonly string[],
  counts: ReadonlyMap<string, number>,
  speaking: ReadonlySet<string>,
  { between, saidByMany }: Weights,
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
  const isCommon = (turn: Turn) => saidByMany.has(wordsOf(turn, lines))
  const isBetween = (place: number) => {
    const before = nextTo(place, -1)
    return before !== undefined && before === nextTo(place, 1)
  }
  const weightOf = (place: number): number => {
    const turn = turns[place]!
    if (answers(turn) || isCommon(turn)) return 1
    return isBetween(place) ? between : 0
  }
  return places.reduce((sum, place) => sum + weightOf(place), 0)
}
