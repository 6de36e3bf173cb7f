import { ASKS, BEGINS_WITH_TIME, type Turn } from '../lines/turn'
import { countNames, looksLikeName, SMALL, takeTurns } from '../names/name-shapes'
import { isNobody } from '../names/nobody'
import { factsAbove } from './facts-above'
import { speakingNames } from './speaking-names'
import { goesOnSmall } from './turn-habits'

type Counts = ReadonlyMap<string, number>

/** Somebody dictates, below "Date: 3 May". */
const FEWEST_ALONE = 4

/** In brackets: "[laughs] 7:15", but not `[anna.weber] 7:15` or `[dr. Weber] 7:15`. */
const SOUND = new RegExp(`^${SMALL}[^\\p{N}\\p{Lu}.]*$`, 'u')

/** Among the lines that look as if somebody began to speak, those whose colon stands in what is said or told. */
export function turnsOfNobody(turns: readonly Turn[], lines: readonly string[]): Set<Turn> {
  const counts = countNames(turns)
  const said = withoutSpeakers(turns, counts, lines)
  if (said.length > 0) return new Set(said)
  const sounds = turns.filter(({ name, signAt }) => signAt === 0 && SOUND.test(name))
  const [most = 0] = counts.values()
  const isOneOfMany = counts.size > 1 && most > (counts.size > 2 ? 1 : FEWEST_ALONE - 1)
  if (!takeTurns(counts) && !isOneOfMany)
    return new Set([
      ...sounds,
      // "I: Ana Horvat", and below it only she speaks.
      ...(most >= FEWEST_ALONE ? factsAbove(turns, lines) : []),
      ...turns.filter(({ name, signAt }) => signAt >= 0 && isNobody(name)),
    ])
  const others = new Set([...sounds, ...factsAbove(turns, lines)])
  const left = turns.filter((turn) => !others.has(turn))
  const speaking = speakingNames(left, lines)
  return new Set([...others, ...left.filter(({ name }) => !speaking.has(name))])
}

/**
 * Speech recognition may write times and words alone: "0:09 One thing: the price". Where most passages begin
 * so, and hardly any name comes again, nobody speaks there, unless the first one has a name.
 */
function withoutSpeakers(turns: readonly Turn[], counts: Counts, lines: readonly string[]): Turn[] {
  const begun = lines.flatMap((line, index) =>
    line && (!lines[index - 1] || BEGINS_WITH_TIME.test(line)) ? [index] : [],
  )
  const again = turns.filter(({ name }) => counts.get(name)! > (looksLikeName(name) ? 1 : 2))
  const own = turns.length - factsAbove(turns, lines).length
  const areTurns = countNames(again).size > 1 && again.length * 2 > own
  const [first] = turns
  if (!first) return []
  const isAnswered = ASKS.test(lines[first.index]!) && turns[1]?.index === begun[1]
  const isNamed =
    first.index === begun[0] &&
    (isAnswered || looksLikeName(first.name)) &&
    !goesOnSmall(first, lines)
  const isSaid = turns.length * 2 < begun.length && !areTurns && !isNamed
  return isSaid ? turns.filter(({ signAt }) => signAt >= 0) : []
}
