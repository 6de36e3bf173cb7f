import { type Turn, turnOn } from './turn'

interface Speaking {
  /** All lines that begin with what may be a name. */
  turns: Turn[]
  /** Who takes turns, whatever they are called. */
  speakers: Set<string>
  /** Where the words before a colon belong to what somebody else says. */
  answers: Set<Turn>
}

/** "Zum Beispiel: …" comes once or twice in an interview; a partner who adds something comes more often. */
const MOST_WITHIN = 2
/** Of the turns of the two who say nearly everything. */
const WITHIN_SHARE = 1 / 4
/** Whoever has so many of all turns with somebody else speaks, though "no, never" looks like no name. */
const SPEAKING_SHARE = 1 / 5
const FEWEST_TURNS = 3

const PARTICLES =
  /^(?:a[fl]|and|bin|con|d[aeiuo]|de[lnr]|dos|el|en|et|e|i|ibn|la|le|mit|o[fgr]|och|oder|te[nr]|the|und|v[ao]n|with|y|zu)$/

/** Each word has a capital letter, or a sign: `Doe, John`, `P3 – Maria`. Some scripts know none. */
const looksLikeName = (name: string): boolean => {
  const words = name.split(/\s+/)
  const isCapital = (word: string) => !/^\P{L}*\p{Ll}/u.test(word) || PARTICLES.test(word)
  return !/[、，،]/.test(name) && (words.length === 1 || words.every(isCapital))
}

export function speakingAmong(lines: readonly string[]): Speaking {
  const all = lines.flatMap((line, index) => (line && turnOn(line, index)) || [])
  const answers = belowNames(all, lines)
  const turns = all.filter((turn) => !answers.has(turn))
  const counts = countNames(turns)
  const speakers = new Set<string>()
  const isAlone = [...counts.values()].filter((count) => count > 1).length < 2
  const often = isAlone ? Infinity : Math.max(FEWEST_TURNS, turns.length * SPEAKING_SHARE)
  for (const [name, count] of counts)
    if (count > 1 && (looksLikeName(name) || count >= often)) speakers.add(name)
  return { turns: all, speakers, answers: new Set([...answers, ...betweenTwo(turns, counts)]) }
}

function countNames(turns: readonly Turn[]): Map<string, number> {
  const counts = new Map<string, number>()
  for (const { name } of turns) counts.set(name, (counts.get(name) ?? 0) + 1)
  return counts
}

/** Right below a name that stands alone are that person's words, also where those hold a colon. */
function belowNames(turns: readonly Turn[], lines: readonly string[]): Set<Turn> {
  const counts = countNames(turns)
  const elsewhere = new Set<string>()
  const below: Turn[] = []
  for (const [place, turn] of turns.entries()) {
    const above = turns[place - 1]
    const isBelow =
      above &&
      !above.hasWords &&
      counts.get(above.name)! > 1 &&
      turn.hasWords &&
      turn.colonAt >= 0 &&
      lines.slice(above.index + 1, turn.index).every((line) => !line)
    if (isBelow) below.push(turn)
    else elsewhere.add(turn.name)
  }
  return new Set(below.filter(({ name }) => !elsewhere.has(name)))
}

/**
 * Where two say nearly everything, words before a colon that come once or twice, and only between one's
 * turn and the other's, are no third person.
 */
function betweenTwo(turns: readonly Turn[], counts: ReadonlyMap<string, number>): Turn[] {
  const [first, second] = [...counts].sort(([, a], [, b]) => b - a)
  if (!first || !second) return []
  const main = new Set([first[0], second[0]])
  const rare = Math.min(MOST_WITHIN, second[1] - 1)
  const isRare = (turn?: Turn) => turn !== undefined && counts.get(turn.name)! <= rare
  const after: (string | undefined)[] = []
  for (const [index, { name }] of [...turns.entries()].reverse())
    after[index] = main.has(name) ? name : after[index + 1]
  const outside = new Set<string>()
  const within: Turn[] = []
  let before: string | undefined
  let runs = 0
  for (const [index, turn] of turns.entries()) {
    if (main.has(turn.name)) before = turn.name
    if (!isRare(turn)) continue
    if (!isRare(turns[index - 1])) runs++
    if (!turn.isTimed && before && after[index] && before !== after[index]) within.push(turn)
    else outside.add(turn.name)
  }
  const areTwo = runs <= (first[1] + second[1]) * WITHIN_SHARE
  return within.filter(({ name }) => areTwo && !outside.has(name))
}
