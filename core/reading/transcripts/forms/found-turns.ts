import type { Turn } from '../lines/turn'
import { countNames, takeTurns } from '../names/name-shapes'
import { factsAbove } from '../speakers/facts-above'
import { speakingNames } from '../speakers/speaking-names'

/** A line that may begin a turn, in parts. */
export interface FoundTurn {
  index: number
  time: string
  name: string
  words: string
}

/** Of all paragraphs: some answers have several. */
const MOST_ALONE = 2 / 3
const FEWEST_ALONE = 4

/** Somebody dictates, and nobody else speaks: their name stands before each paragraph. */
export const speaksAlone = (names: readonly string[], paragraphs: number): boolean =>
  names.length >= Math.max(FEWEST_ALONE, MOST_ALONE * paragraphs) && new Set(names).size === 1

/** The line as it will be written. */
export function asTurn({ index, name, time, words }: FoundTurn): Turn {
  const at = time.length
  const signAt = at + name.length
  return { index, name, at, signAt, isTimed: time !== '', hasWords: words !== '' }
}

/** Those of the lines that begin somebody's turn, where people take turns. */
export function turnsOfSpeakers<T extends FoundTurn>(
  found: readonly T[],
  lines: readonly string[],
): T[] {
  const all = found.map(asTurn)
  if (!takeTurns(countNames(all))) return []
  const facts = new Set(factsAbove(all, lines))
  const speakers = speakingNames(
    all.filter((turn) => !facts.has(turn)),
    lines,
  )
  const turns = found.filter(({ name }, at) => speakers.has(name) && !facts.has(all[at]!))
  const changes = turns.filter(({ name }, at) => name !== turns[at - 1]?.name).length
  return changes * 2 > turns.length ? turns : []
}
