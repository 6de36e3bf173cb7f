import { STOPS } from '../lines/sentence-ends'
import { STAMP, type Turn, turnOn } from '../lines/turn'
import { isCommonName } from '../names/common-names'
import { countNames, looksLikeName, SMALL, withoutRole } from '../names/name-shapes'
import { formsAmong } from './names-alike'

const IS_TIME = new RegExp(`^${STAMP}$`)
const MOST_WORDS = 5
/** In Thai, a whole sentence is one word. */
const LONGEST = 60
const NEARLY_ALL = 0.9
const HARDLY_ANY = 0.1

const wordsOf = ({ index, signAt }: Turn, lines: readonly string[]): string =>
  lines[index]!.slice(signAt + 1).trim()

const IN_SENTENCE = new RegExp(`^${SMALL}|[${STOPS}]$`, 'u')

/** A number's full stop ends no sentence. */
const ENDS_SAID = new RegExp(`[\\p{L}\\p{M}][${STOPS}][^\\p{L}\\p{N}]*$`, 'u')

/** A full stop may shorten a word behind a number, or a name: "45 Min.", "Ana H." */
const IS_UNENDED = new RegExp(`(?:[^${STOPS};#]|\\d\\S*(?:\\s+\\S+){0,2}\\.|\\s\\p{Lu}\\.)$`, 'u')

/** In place of a full stop, people are polite. */
export const ENDS_IN_THAI = /(?:ครับ|ค่ะ|คะ)$/

/** Lines with a sign other than a colon behind a name begin a turn, too. */
type Begun = ReadonlySet<number>

/** A sentence goes on there. */
const goesOn = (index: number, lines: readonly string[], begun: Begun): boolean =>
  IN_SENTENCE.test(lines[index] ?? '') && !begun.has(index) && !turnOn(lines[index]!, index)

/** "Datum: 3. Mai", "Dauer: 45 Min.", "Present: Ana Horvat, Bo Ray, Cy Lee": no sentence. */
const isFact = (turn: Turn, lines: readonly string[], begun: Begun): boolean =>
  tellsFact(turn, lines) && !goesOn(turn.index + 1, lines, begun)

function tellsFact(turn: Turn, lines: readonly string[]): boolean {
  const written = wordsOf(turn, lines)
  // "Why? (laughs)" is said, and "“So.”"
  const words = written.replace(/\s*[[(（【][^\])）】]*[\])）】]$|["”“»」』]+$/, '') || written
  // Two facts may share a line: "Ana→Length: 45 min 12 s"
  const parts = words.split(/[,،、]\s*|\t\s*(?:[^\t:：]+[:：])?\s*/).map(withoutRole)
  return (
    IS_UNENDED.test(words) &&
    !ENDS_IN_THAI.test(words) &&
    parts.every((part) => part.length <= LONGEST && part.split(/\s+/).length <= MOST_WORDS)
  )
}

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
  const below = lines.findIndex((line, other) => other > index && line)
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
  const words = wordsOf(turn, lines)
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
  const above = new Map<string, Turn>()
  const areBeside = turns.filter(({ hasWords }) => hasWords).length * 2 > turns.length
  // "Beginn: 14:00" is a fact, but not where all write `Ana: 0:05` above their words.
  const isTime = (turn: Turn) => IS_TIME.test(wordsOf(turn, lines))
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
    const words = wordsOf(turn, lines)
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
  const found = [...above.values()].slice(0, said < 0 ? undefined : said)
  const formOf = formsAmong(counts)
  // `P7` may speak once, but "Participant: Participant 1, Participant 2" tells who was there.
  const isList = (turn: Turn) =>
    wordsOf(turn, lines)
      .split(/[,،、]\s*/)
      .every((name) => name !== turn.name && counts.has(name))
  const isOnce = (turn: Turn) =>
    counts.get(turn.name) === 1 &&
    (formOf(turn.name) !== 'alike' || isList(turn) || isCommonName(wordsOf(turn, lines)))
  const facts = found.slice(0, found.findLastIndex(isOnce) + 1)
  // "Date: 3 May", and below it "I: Ana Horvat", "B: Bo"
  const behindFacts = found.slice(facts.length)
  if (behindFacts.length > 0 && tellWhoIsWho(behindFacts, turns.slice(facts.length), lines, begun))
    return found
  if (facts.length === 0) return []
  const block = blockAbove(found, turns, lines)
  if (block.some(isOnce) && block.length >= facts.length) return block
  // "Present: Ana, Bo", and both speak below
  if (facts.some((turn) => isList(turn) && /[,،、]/.test(wordsOf(turn, lines)))) return facts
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

/** "54, nurse", "weiblich, 34 Jahre" */
export const HAS_AGE = /^(?=.*[,،、，])(?:.*[\s,،、，])?\p{Nd}{2}(?![\p{Nd}:.])/u

/** "Ana: 54, nurse", "Bo: 47, nurse" above all that they say */
export function whoTakesPart(turns: readonly Turn[], lines: readonly string[]): readonly Turn[] {
  const isPerson = (turn: Turn) =>
    turn.signAt >= 0 &&
    !turn.isTimed &&
    HAS_AGE.test(wordsOf(turn, lines)) &&
    !ENDS_SAID.test(lines[turn.index]!) &&
    tellsFact(turn, lines)
  const counts = countNames(turns)
  const isAbove = (turn: Turn) => isPerson(turn) || counts.get(turn.name) === 1
  const above = turns.findIndex((turn) => !isAbove(turn))
  const begin = turns.slice(0, above).findIndex(isPerson)
  const length = turns.slice(begin).findIndex((turn) => !isPerson(turn))
  const people = begin < 0 ? [] : turns.slice(begin, begin + length)
  return people.length > 1 && new Set(people.map(({ name }) => name)).size === length ? people : []
}

/** "I: Ana Horvat", "B: Bo", and below it they speak. They may begin with "Hello", too. */
function tellWhoIsWho(
  found: readonly Turn[],
  turns: readonly Turn[],
  lines: readonly string[],
  begun: Begun,
): boolean {
  const below = turns.slice(found.length)
  if (found.every((turn) => HAS_AGE.test(wordsOf(turn, lines)))) return true
  const names = found.map((turn) =>
    wordsOf(turn, lines)
      .split(/[,،、(（]/)[0]!
      .trim(),
  )
  const isApart = blockAbove(found, turns, lines).length === found.length
  const areNames =
    names.some(isCommonName) || (found.length > 1 && isApart && names.every(looksLikeName))
  const areKnown = found.length > 1 && names.every(isCommonName)
  return (
    areNames &&
    lines.slice(found[0]!.index, found.at(-1)!.index + 1).filter(Boolean).length === found.length &&
    // In Thai, most that is said looks like a fact.
    (areKnown ||
      below.filter((turn) => isFact(turn, lines, begun)).length <= below.length * HARDLY_ANY)
  )
}

/** Those up to the first empty line, where turns stand apart from each other, or don't, and these do otherwise. */
function blockAbove(
  found: readonly Turn[],
  turns: readonly Turn[],
  lines: readonly string[],
): Turn[] {
  // Below the last fact may stand who was there: "Ana, Bo".
  const isLast = ({ index }: Turn, at: number) =>
    lines.slice(index + 1, found[at + 1]?.index ?? index + 2).includes('')
  const end = found.findIndex(isLast) + 1
  // Above the first one stands the block's empty line.
  const below = turns.slice(end + 1)
  const apart = below.filter(({ index }) => !lines[index - 1]).length
  const isOther =
    apart < below.length * HARDLY_ANY || (end > 1 && apart > below.length * NEARLY_ALL)
  return isOther ? found.slice(0, end) : []
}
