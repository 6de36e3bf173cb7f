import { linesOfOthers } from './lines-of-others'
import { type Turn, turnOn } from './turn'
import { countNames, HAS_SIGN, kindOf, looksLikeName, takeTurns } from './turn-names'

interface Speaking {
  /** All lines that begin with what may be a name. */
  turns: Turn[]
  /** Who takes turns, whatever they are called. */
  speakers: Set<string>
  /** Where the words before a colon are nobody's name. */
  others: Set<Turn>
}

/** Whoever has so many of all turns speaks, though "Maria, designer" might as well be "No, never". */
const SPEAKING_SHARE = 1 / 20
const FEWEST_TURNS = 5

/** `known` speak elsewhere in the file. */
export function speakingAmong(
  lines: readonly string[],
  known: ReadonlySet<string> = new Set(),
): Speaking {
  const all = lines.flatMap((line, index) => (line && turnOn(line, index)) || [])
  const others = linesOfOthers(
    all.filter(({ name }) => !known.has(name)),
    lines,
  )
  const turns = all.filter((turn) => !others.has(turn))
  const counts = countNames(turns)
  const speakers = new Set<string>()
  const often = Math.max(FEWEST_TURNS, turns.length * SPEAKING_SHARE)
  for (const [name, count] of counts)
    if (
      known.has(name) ||
      (count > 1 && (looksLikeName(name) || (takeTurns(counts) && count >= often)))
    )
      speakers.add(name)
  for (const { name, isTimed } of takeTurns(counts) ? turns : [])
    if (isTimed && looksLikeName(name)) speakers.add(name)
  const kinds = new Set([...speakers].map(kindOf))
  for (const name of counts.keys())
    if (HAS_SIGN.test(name) && looksLikeName(name) && kinds.has(kindOf(name))) speakers.add(name)
  return { turns: all, speakers, others }
}
