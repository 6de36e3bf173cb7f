import { STOPS } from '../lines/sentence-ends'
import { type Turn, turnOn } from '../lines/turn'
import { SMALL, withoutRole } from '../names/name-shapes'

const MOST_WORDS = 5
/** In Thai, a whole sentence is one word. */
const LONGEST = 60

export const wordsBehindName = ({ index, signAt }: Turn, lines: readonly string[]): string =>
  lines[index]!.slice(signAt + 1).trim()

const IN_SENTENCE = new RegExp(`^${SMALL}|[${STOPS}]$`, 'u')

/** A number's full stop ends no sentence. */
export const ENDS_SAID = new RegExp(`[\\p{L}\\p{M}][${STOPS}][^\\p{L}\\p{N}]*$`, 'u')

/** A full stop may shorten a word behind a number, or a name: "45 Min.", "Ana H." */
const IS_UNENDED = new RegExp(`(?:[^${STOPS};#]|\\d\\S*(?:\\s+\\S+){0,2}\\.|\\s\\p{Lu}\\.)$`, 'u')

/** In place of a full stop, people are polite. */
export const ENDS_IN_THAI = /(?:ครับ|ค่ะ|คะ)$/

/** Lines with a sign other than a colon behind a name begin a turn, too. */
export type Begun = ReadonlySet<number>

/** A sentence goes on there. */
const goesOn = (index: number, lines: readonly string[], begun: Begun): boolean =>
  IN_SENTENCE.test(lines[index] ?? '') && !begun.has(index) && !turnOn(lines[index]!, index)

/** "Datum: 3. Mai", "Dauer: 45 Min.", "Present: Ana Horvat, Bo Ray, Cy Lee": no sentence. */
export const isFact = (turn: Turn, lines: readonly string[], begun: Begun): boolean =>
  tellsFact(turn, lines) && !goesOn(turn.index + 1, lines, begun)

export function tellsFact(turn: Turn, lines: readonly string[]): boolean {
  const written = wordsBehindName(turn, lines)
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
