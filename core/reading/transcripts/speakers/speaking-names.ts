import type { Turn } from '../lines/turn'
import { isCommonName } from '../names/common-names'
import { countNames, isCased } from '../names/name-shapes'
import { formsAmong, type NameForm } from './names-alike'
import { countReplies, weightsAmong } from './replies'
import { habitsOf } from './turn-habits'

/**
 * What speaks for a person and, below 0, for words within an answer, such as "For example: …". None of it is
 * certain alone: a partner may never be asked anything, and some write names in small letters.
 */
const POINTS = {
  /** Answers a question, or stands between two turns of somebody else. Counts twice at most. */
  reply: 2,
  /** Nobody has spoken yet whose words it could be. */
  first: 3,
  /** Begins as the others' turns do, and as no other paragraph does. */
  telling: 4,
  /** Lacks what the others' turns have. */
  missing: -3,
  /** Has further paragraphs each time, as few others do. Counts thrice at most, and less in a group. */
  goesOn: -1,
  /** Comes once or twice, and never replies. In a group anybody may. */
  rare: -1,
  /** Many people are called so. */
  common: 3,
  /** Stands in the notes above on who was there. */
  listed: 4,
  /** Asks something. Below a question, "On a scale from 1 to 10: …" goes on with it. */
  asks: 2,
  /** "Refunds: …", where others say "refunds", too. */
  said: -3,
  /** `Wouter: "Never!"`, where others speak without such marks, is told by them. */
  quoted: -5,
}

/** The same for a name's form. */
const POINTS_OF_FORM = { alike: 3, any: 0, unlike: -1, noName: -3, nobody: -5 }

/** However often they come. */
const TELLING: readonly NameForm[] = ['alike', 'nobody']

/** "Zum Beispiel: …" comes once or twice in an interview; a partner who adds something comes more often. */
const MOST_WITHIN = 2
/** The same of the turns of whoever comes second. */
const WITHIN_SHARE = 1 / 4
/** Of all turns, said by others than the two who say most. */
const GROUP_SHARE = 1 / 10

type Places = [name: string, places: number[]]

/** Each step that mends a file's lines asks who speaks in them, mostly without having changed any. */
const known = new WeakMap<readonly string[], { turns: readonly Turn[]; names: Set<string> }>()

/** Of all names that lines begin with, those that somebody has. */
export function speakingNames(
  turns: readonly Turn[],
  lines: readonly string[],
): ReadonlySet<string> {
  const before = known.get(lines)
  const isSame = before?.turns.length === turns.length
  if (isSame && turns.every((turn, at) => turn === before.turns[at])) return before.names
  const names = namesAmong(turns, lines)
  known.set(lines, { turns, names })
  return names
}

/** Two that come most often speak; all others are held against them, the most frequent first. */
function namesAmong(turns: readonly Turn[], lines: readonly string[]): Set<string> {
  const counts = countNames(turns)
  const places = new Map<string, number[]>([...counts.keys()].map((name) => [name, []]))
  for (const [place, { name }] of turns.entries()) places.get(name)!.push(place)
  const speaking = new Set(counts.keys())
  const formOf = formsAmong(counts)
  const weights = weightsAmong(turns, lines)
  const repliesOf = (own: readonly number[]) =>
    countReplies(own, turns, lines, counts, speaking, weights)
  // In a small group, "Honestly: …" may come as often as anybody.
  const all = [...places]
  const first = all.find(([name]) => formOf(name) !== 'nobody')
  const rest = all.filter((each) => each !== first)
  const isSure = ([name, own]: Places) => formOf(name) !== 'nobody' && repliesOf(own) > 0
  const second = rest.find(isSure) ?? rest[0]
  if (!first || !second) return speaking
  const usual = turns.filter(({ name }) => name === first[0] || name === second[0])
  const habits = habitsOf(usual, turns, lines)
  const ofSecond = second[1].length
  let saidByOthers = 0
  for (const [name, own] of rest) {
    if (name === second[0]) continue
    const replies = repliesOf(own)
    const isGroup = saidByOthers >= turns.length * GROUP_SHARE
    const isFew = own.length <= MOST_WITHIN && own.length < ofSecond
    const isRare = isFew && own.length <= ofSecond * WITHIN_SHARE
    const form = formOf(name)
    const ownTurns = own.map((place) => turns[place]!)
    const missing = habits.missing(ownTurns)
    const further = Math.min(own.length, 3) - Number(isGroup)
    const points = pointsFor({
      // Fully where at least half of the turns are replies.
      reply: Math.min(replies, 2) * Math.min(1, (2 * replies) / own.length),
      first: own[0] === 0 && missing === 0,
      telling: habits.telling(ownTurns),
      missing,
      goesOn: habits.goOn(ownTurns) ? further : 0,
      rare: isRare && replies === 0 && !isGroup,
      common: isCommonName(name),
      listed: isPresent(name, lines.slice(0, turns[0]!.index)),
      asks: (form === 'any' || form === 'unlike') && habits.ask(ownTurns),
      quoted: isFew && habits.quote(ownTurns),
      said: isFew && !isCommonName(name) && isSaidIn(lines, name),
    })
    // In a group, a child or a colleague may say something, too.
    const isOther = isGroup && form === 'unlike' && isCased(name)
    const ofForm = (isFew && !isOther) || TELLING.includes(form) ? POINTS_OF_FORM[form] : 0
    if (points + ofForm < 0) speaking.delete(name)
    else if (replies > 0) saidByOthers += own.length
  }
  return speaking
}

/** "Present: Ana, Xanthe" */
const isPresent = (name: string, above: readonly string[]): boolean =>
  above.some((line) => line.indexOf(name) > 0 || line.startsWith(`${name},`))

type Reason = keyof typeof POINTS

/** `found` says how often each reason counts. */
const pointsFor = (found: Record<Reason, number | boolean>): number =>
  Object.entries(found).reduce(
    (sum, [reason, count]) => sum + POINTS[reason as Reason] * Number(count),
    0,
  )

/** In signs: "I" is a word in many languages. */
const SHORTEST_SAID = 4
/** Lines. Who is talked to by name is so less often. */
const MANY_SAID = 5

/**
 * Whether a word that begins with a capital letter stands elsewhere without it, or one of a script without these
 * again and again.
 */
function isSaidIn(lines: readonly string[], name: string): boolean {
  const word = name.toLowerCase()
  if (word === name.toUpperCase() && name.length > 1)
    return lines.filter((line) => line.includes(name)).length > MANY_SAID
  if (word === name || name.length < SHORTEST_SAID || !/^[\p{L}\p{M}]+$/u.test(name)) return false
  const alone = new RegExp(`(?<![\\p{L}\\p{M}])${word}(?![\\p{L}\\p{M}])`, 'u')
  return lines.some((line) => line.includes(word) && alone.test(line))
}
