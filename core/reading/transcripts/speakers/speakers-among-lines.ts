import { type Turn, turnsOn } from '../lines/turn'
import { countNames, looksLikeName, takeTurns } from '../names/name-shapes'
import { turnsOfNobody } from './turns-of-nobody'

interface Speaking {
  /** All lines that begin with what may be a name. */
  turns: Turn[]
  /** Who takes turns, whatever they are called. */
  speakers: Set<string>
  /** Where the words before a colon are nobody's name. */
  others: Set<Turn>
}

/** `known` speak elsewhere in the file. */
export function speakersAmongLines(
  lines: readonly string[],
  known: ReadonlySet<string> = new Set(),
): Speaking {
  const all = turnsOn(lines).filter((turn) => turn !== null)
  const others = turnsOfNobody(
    all.filter(({ name }) => !known.has(name)),
    lines,
  )
  const turns = all.filter((turn) => !others.has(turn))
  const counts = countNames(turns)
  const areTurns = takeTurns(counts)
  const speakers = new Set<string>()
  for (const [name, count] of counts)
    if (known.has(name) || areTurns || (count > 1 && looksLikeName(name))) speakers.add(name)
  // `Ana Horvat (AH)`, who is `AH` from then on
  for (const name of counts.keys())
    if (speakers.has(/\(([^()]+)\)$/.exec(name)?.[1] ?? '')) speakers.add(name)
  return { turns: all, speakers, others }
}
