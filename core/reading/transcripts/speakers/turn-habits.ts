import { lineAbove } from '../lines/neighbours'
import { ASKS, BEGINS_WITH_TIME, IS_TIME, type Turn } from '../lines/turn'
import { SMALL } from '../names/name-shapes'

/** Nearly all: somebody may forget an empty line. */
const NEARLY_ALL = 0.95
const HARDLY_ANY = 0.1
/** Fewer tell nothing. */
const FEWEST_TURNS = 4
/** To know how long answers are. */
const ENOUGH_TURNS = 15
const FEWEST_LINES = 2

/** Or there is nothing above. A line that was broken ends anywhere. */
const ENDED = /^$|[\p{P}\p{S}]$/u

const SMALL_WORDS = new RegExp(`^\\s*${SMALL}`, 'u')

/** "For example: last week" */
export const goesOnSmall = ({ index, signAt }: Turn, lines: readonly string[]): boolean =>
  signAt > 0 && SMALL_WORDS.test(lines[index]!.slice(signAt + 1))

/** Between two letters stands an apostrophe. */
const QUOTED = /^\s*["“”„«»‘「『](?:[^"“”„«»‘’「」『』]|(?<=\p{L})’(?=\p{L}))*["“”«»’」』]\P{L}*$/u

type Habit = (turn: Turn) => boolean

export interface Habits {
  /** What these turns lack that nearly all others have. */
  missing(turns: readonly Turn[]): number
  /** What they have as all others do, and hardly any paragraph within an answer. */
  telling(turns: readonly Turn[]): number
  /** Each of them has more paragraphs, as few others do. */
  goOn(turns: readonly Turn[]): boolean
  /** One of them asks, and not below another question, which it would go on with. */
  ask(turns: readonly Turn[]): boolean
  /** Each has quotation marks around all of its words, as few others do. */
  quote(turns: readonly Turn[]): boolean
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
  const hasTime: Habit = ({ isTimed }) => isTimed
  const standsApart: Habit = ({ index }) => isApart(index)
  const isBelowTime = (index: number) => IS_TIME.test(lineAbove(index, lines))
  const standsBelow: Habit = ({ index }) => isBelowTime(index)
  const habits: Habit[] = [
    hasTime,
    standsApart,
    standsBelow,
    (turn) => turn === turns[0] || !isApart(turn.index),
    ({ hasWords }) => hasWords,
    ({ hasWords }) => !hasWords,
    // Above the first stand titles.
    (turn) => turn === turns[0] || isEnded(turn.index),
    (turn) => !goesOnSmall(turn, lines),
  ]
  const kept = habits.filter(
    (has) => usual.length >= FEWEST_TURNS && usual.filter(has).length >= NEARLY_ALL * usual.length,
  )
  const areTimedWithin = within.some((index) => BEGINS_WITH_TIME.test(lines[index]!))
  const areApartWithin =
    within.length < FEWEST_LINES || within.filter(isApart).length >= HARDLY_ANY * within.length
  const areBelowWithin = within.some((index) => isBelowTime(index))
  const telling = kept.filter(
    (has) =>
      (has === hasTime && !areTimedWithin) ||
      (has === standsApart && !areApartWithin) ||
      (has === standsBelow && !areBelowWithin),
  )
  const goesOn = ({ index, hasWords }: Turn) => {
    let next = index + 1
    while (next < lines.length && !lines[next]) next++
    return hasWords && next < lines.length && !begun.has(next)
  }
  const areShort = usual.length >= ENOUGH_TURNS && usual.filter(goesOn).length * 3 < usual.length
  const isQuoted = ({ index, signAt }: Turn) =>
    signAt > 0 && QUOTED.test(lines[index]!.slice(signAt + 1))
  const areQuoted = usual.filter(isQuoted).length * 2 > usual.length
  return {
    missing: (own) => kept.filter((has) => own.filter(has).length * 2 < own.length).length,
    telling: (own) => telling.filter((has) => own.every(has)).length,
    goOn: (own) => areShort && own.every(goesOn),
    ask: (own) =>
      own.some(({ index }) => ASKS.test(lines[index]!) && !ASKS.test(lineAbove(index, lines))),
    quote: (own) => !areQuoted && own.every(isQuoted),
  }
}
