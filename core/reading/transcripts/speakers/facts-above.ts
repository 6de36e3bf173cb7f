import { indexBelow } from '../lines/neighbours'
import { STAMP, type Turn, turnOn } from '../lines/turn'
import { isCommonName } from '../names/common-names'
import { countNames } from '../names/name-shapes'
import { type Begun, ENDS_SAID, isFact, tellsFact, wordsBehindName } from './fact-lines'
import { formsAmong } from './names-alike'
import { blockAbove, tellWhoIsWho } from './who-is-who'

const IS_TIME = new RegExp(`^${STAMP}$`)
const NEARLY_ALL = 0.9
const HARDLY_ANY = 0.1

/**
 * Above it all may stand who was there, and when. Those lines begin with a name of their own each, and some
 * of them with one that nobody is called: "Interviewer: Max" may be one of them. Four things tell them from
 * what is said: a date or a number, a block of their own, sentences below, or two who say all the rest.
 */
export function factsAbove(turns: readonly Turn[], lines: readonly string[]): Turn[] {
  const [first, second] = turns
  if (first && isTimeOfFact(first, lines)) return [first, ...factsAbove(turns.slice(1), lines)]
  const begun = new Set(turns.map(({ index }) => index))
  const isAgain = first && first.name === second?.name && isNameAlone(first, lines, begun)
  const below = isAgain ? turns.slice(1) : turns
  const found = factsAmong(below, lines, begun)
  return isAgain ? [first, ...found] : found
}

/** "Length→45:12", and another fact below it: below `Ana→0:05` stand her words. */
const isTimeOfFact = ({ index, isTimed, hasWords }: Turn, lines: readonly string[]): boolean => {
  const below = indexBelow(index, lines)
  return (
    isTimed &&
    !hasWords &&
    lines[index]!.includes('\t') &&
    below > 0 &&
    (lines[below]!.includes('\t') || turnOn(lines[below]!, below) !== null)
  )
}

/** "Interviewer: Max", and below it the Interviewer asks; but "Max 0:01" begins a turn. */
const isNameAlone = (turn: Turn, lines: readonly string[], begun: Begun): boolean => {
  const words = wordsBehindName(turn, lines)
  return (
    turn.signAt >= 0 &&
    !turn.isTimed &&
    isCommonName(words) &&
    !/\d:\d\d$/.test(words) &&
    isFact(turn, lines, begun)
  )
}

function factsAmong(turns: readonly Turn[], lines: readonly string[], begun: Begun): Turn[] {
  const counts = countNames(turns)
  const found = mayBeFacts(turns, lines, begun, counts)
  const formOf = formsAmong(counts)
  // `P7` may speak once, but "Participant: Participant 1, Participant 2" tells who was there.
  const isList = (turn: Turn) =>
    wordsBehindName(turn, lines)
      .split(/[,،、]\s*/)
      .every((name) => name !== turn.name && counts.has(name))
  const isOnce = (turn: Turn) =>
    counts.get(turn.name) === 1 &&
    (formOf(turn.name) !== 'alike' || isList(turn) || isCommonName(wordsBehindName(turn, lines)))
  const facts = found.slice(0, found.findLastIndex(isOnce) + 1)
  // "Date: 3 May", and below it "I: Ana Horvat", "B: Bo"
  const behindFacts = found.slice(facts.length)
  if (behindFacts.length > 0 && tellWhoIsWho(behindFacts, turns.slice(facts.length), lines, begun))
    return found
  if (facts.length === 0) return []
  const block = blockAbove(found, turns, lines)
  if (block.some(isOnce) && block.length >= facts.length) return block
  // "Present: Ana, Bo", and both speak below
  if (facts.some((turn) => isList(turn) && /[,،、]/.test(wordsBehindName(turn, lines))))
    return facts
  const below = turns.slice(facts.length)
  const spoken = below.filter(({ hasWords }) => hasWords)
  const alike = spoken.filter((turn) => isFact(turn, lines, begun)).length
  const behind = found.length - facts.length
  const areSentences = alike - behind <= spoken.length * HARDLY_ANY
  if (areSentences) return found
  const hasNumber = facts.some(
    (turn) => isOnce(turn) && /\p{N}/u.test(lines[turn.index]!.slice(turn.signAt)),
  )
  const [first = 0, second = 0] = countNames(below).values()
  const areTwo =
    first + second >= below.length * NEARLY_ALL && facts.filter(isOnce).length * 2 > facts.length
  return hasNumber || alike * 4 < spoken.length || areTwo ? facts : []
}

/** From the first line on, all that look like facts: those who speak below may be among them. */
function mayBeFacts(
  turns: readonly Turn[],
  lines: readonly string[],
  begun: Begun,
  counts: ReadonlyMap<string, number>,
): Turn[] {
  const above = new Map<string, Turn>()
  const areBeside = turns.filter(({ hasWords }) => hasWords).length * 2 > turns.length
  // "Beginn: 14:00" is a fact, but not where all write `Ana: 0:05` above their words.
  const isTime = (turn: Turn) => IS_TIME.test(wordsBehindName(turn, lines))
  // Below "Length: 45:12", the first turn begins at once.
  const isFollowed = (turn: Turn) => {
    const next = turns[turns.indexOf(turn) + 1]
    return next === undefined || lines.slice(turn.index + 1, next.index).some(Boolean)
  }
  const areTimes = turns.filter(isTime).length * 2 > turns.length
  for (const turn of turns) {
    const { name, signAt, isTimed, hasWords } = turn
    // "Participants:", and below it "AR: Ana, 34"
    const isHeading = areBeside && !hasWords
    // Below "Age: 54", the last of several, may stand "We met in her kitchen."
    const words = wordsBehindName(turn, lines)
    const isSure = above.size > 0 || /\p{N}/u.test(words) || isCommonName(words)
    const isLast = isSure && counts.get(name) === 1 && tellsFact(turn, lines)
    const isOne = signAt >= 0 && !isTimed && (isHeading || isLast || isFact(turn, lines, begun))
    if (!isOne || above.has(name) || (areTimes && isTime(turn) && isFollowed(turn))) break
    above.set(name, turn)
  }
  // "Y1: Yes, (2.5) of course." looks like a date.
  const said = [...above.values()].findIndex(
    (turn) => counts.get(turn.name)! > 1 && ENDS_SAID.test(lines[turn.index]!),
  )
  return [...above.values()].slice(0, said < 0 ? undefined : said)
}
