import { BEGINS_WITH_TIME, IS_TIME, type Turn } from './turn'
import { SMALL } from './turn-names'

/** Nearly all: somebody may forget an empty line. */
const NEARLY_ALL = 0.95
const HARDLY_ANY = 0.1
/** Fewer tell nothing. */
const FEWEST_TURNS = 4
/** To know how long answers are. */
const ENOUGH_TURNS = 15
const FEWEST_LINES = 2
/** Of a talk in which no answer goes on in another paragraph. */
const FEWEST_WHOLE = 6

/** Or there is nothing above. A line that was broken ends anywhere. */
const ENDED = /^$|[\p{P}\p{S}]$/u

const SMALL_WORDS = new RegExp(`^\\s*${SMALL}`, 'u')

/** "For example: last week" */
export const goesOnSmall = ({ index, signAt }: Turn, lines: readonly string[]): boolean =>
  signAt > 0 && SMALL_WORDS.test(lines[index]!.slice(signAt + 1))

type Habit = (turn: Turn) => boolean

export interface Habits {
  /** Answers have one paragraph each, all through the talk. */
  areWhole: boolean
  /** What these turns lack that nearly all others have. */
  missing(turns: readonly Turn[]): number
  /** What they have as all others do, and hardly any paragraph within an answer. */
  telling(turns: readonly Turn[]): number
  /** Each of them has more paragraphs, as few others do. */
  goOn(turns: readonly Turn[]): boolean
}

/**
 * Whoever wrote a file began its turns in one way: behind a time, below an empty line, with a capital letter.
 * `usual` are turns for certain, and `turns` all lines that may be some.
 */
export function habitsOf(
  usual: readonly Turn[],
  turns: readonly Turn[],
  lines: readonly string[],
): Habits {
  const begun = new Set(turns.map(({ index }) => index))
  const within = lines.flatMap((line, index) => (line && !begun.has(index) ? [index] : []))
  const isApart = (index: number) => !lines[index - 1]
  const isEnded = (index: number) => {
    const above = lineAbove(index, lines)
    return ENDED.test(above) || IS_TIME.test(above)
  }
  const habits: Habit[] = [
    ({ isTimed }) => isTimed,
    ({ index }) => isApart(index),
    (turn) => turn === turns[0] || !isApart(turn.index),
    ({ hasWords }) => hasWords,
    ({ hasWords }) => !hasWords,
    // Above the first stand titles.
    (turn) => turn === turns[0] || isEnded(turn.index),
    (turn) => !goesOnSmall(turn, lines),
  ]
  const areKept = habits.map(
    (has) => usual.length >= FEWEST_TURNS && usual.filter(has).length >= NEARLY_ALL * usual.length,
  )
  const isRare = (has: (index: number) => boolean) =>
    within.length >= FEWEST_LINES && within.filter(has).length < HARDLY_ANY * within.length
  const areTelling = [
    areKept[0] && !within.some((index) => BEGINS_WITH_TIME.test(lines[index]!)),
    areKept[1] && isRare(isApart),
  ]
  const goesOn = ({ index, hasWords }: Turn) => {
    let next = index + 1
    while (next < lines.length && !lines[next]) next++
    return hasWords && next < lines.length && !begun.has(next)
  }
  const areShort = usual.length >= ENOUGH_TURNS && usual.filter(goesOn).length * 3 < usual.length
  const [begin = 0, end = 0] = [turns[0]?.index, turns.at(-1)?.index]
  const isBetween = (index: number) => index > begin && index < end
  return {
    areWhole:
      turns.length >= FEWEST_WHOLE &&
      !within.some((index) => isBetween(index) && !IS_TIME.test(lines[index]!)),
    missing: (own) =>
      habits.filter((has, place) => areKept[place] && own.filter(has).length * 2 < own.length)
        .length,
    telling: (own) => habits.filter((has, place) => areTelling[place] && own.every(has)).length,
    goOn: (own) => areShort && own.every(goesOn),
  }
}

export function lineAbove(index: number, lines: readonly string[]): string {
  let above = index - 1
  while (above > 0 && !lines[above]) above--
  return lines[above] ?? ''
}
