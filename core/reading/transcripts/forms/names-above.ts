import { ENDS_UNMARKED } from '../../unmarked-questions'
import { ASKS_IN_THAI } from '../columns/unnamed-columns'
import { takingTurns } from '../lines/named-line'
import { withSaidColons } from '../lines/said-colons'
import { ENDS } from '../lines/sentence-ends'
import { BEGINS_WITH_TIME, IS_TIME, mayBeName, type Turn } from '../lines/turn'
import { isCommonName, isShortRole } from '../names/common-names'
import { isCased, looksLikeName } from '../names/name-shapes'
import { ENDS_IN_THAI } from '../speakers/fact-lines'
import { speakersAmongLines } from '../speakers/speakers-among-lines'
import { speakingNames } from '../speakers/speaking-names'

/** Without a blank. The longest roles have fewer letters. */
const SENTENCE_IN_THAI = /\p{Script=Thai}{26}/u

/** "Ana H." is a name, too. */
const IS_SAID = new RegExp(String.raw`(?<!\s\p{Lu})\.$|[${ENDS},;]$|:(?:\s|$)|：`, 'u')

const isName = (line: string): boolean =>
  mayBeName(line) &&
  !ENDS_UNMARKED.test(line) &&
  !ENDS_IN_THAI.test(line) &&
  !ASKS_IN_THAI.test(line) &&
  !SENTENCE_IN_THAI.test(line) &&
  (isShortRole(line) || !IS_SAID.test(line))

/** Each word has a capital letter. */
const isHeader = (line: string): boolean => isName(line) && isCased(line) && looksLikeName(line)

/** Fewer may as well be short answers. */
const FEWEST = 4
/** A form's headings come less often. */
const MANY = 12

/** Whether somebody dictates whose name stands above so many paragraphs. */
export const mayDictate = (name: string, times: number): boolean =>
  isCommonName(name) || (times >= MANY && isHeader(name))

/**
 * Lines in which a name that stands alone above its words has a colon. Only that few names do so again and
 * again tells, above a quarter of all lines or most paragraphs.
 */
export function withColonsAtNamesAbove(
  lines: readonly string[],
  speakers: Set<string>,
): readonly string[] {
  const filled = lines.flatMap((line, index) => (line ? [index] : []))
  const written = filled.map((index) => lines[index]!)
  const besideTimes = namesBesideTimes(written)
  const again = besideTimes ?? namesAgain(written)
  const [alone = ''] = again
  if (again.size === 1 && (besideTimes || standsAlone(alone, lines))) {
    speakers.add(alone)
    return lines.map((line) => (line === alone ? `${line}:` : withSaidColons(line)))
  }
  const turns = written.flatMap((line, place) => (again.has(line) ? [place] : []))
  // Without empty lines between them, there are no paragraphs.
  const begun = filled.filter((index) => !lines[index - 1])
  const named = begun.filter((index) => again.has(lines[index]!)).length
  const headed = begun.filter((index) => isHeader(lines[index]!) && lines[index + 1]).length
  const areParagraphs = named * 2 >= turns.length && Math.max(named, headed) * 4 >= begun.length * 3
  const areMany = besideTimes !== null || turns.length * 4 >= filled.length || areParagraphs
  const areFew = besideTimes !== null || again.size * 2 <= turns.length
  if (again.size < 2 || !areFew || !areMany) return lines
  const usual = speakersAmongLines(lines)
  const told = usual.turns.filter(
    (turn) => usual.speakers.has(turn.name) && !usual.others.has(turn),
  )
  if (!besideTimes && told.length * 2 > turns.length) return lines
  // Somebody may speak once.
  const above = written.flatMap((line, place): Turn[] => {
    const near = [written[place - 1] ?? '', written[place + 1] ?? '']
    const isAbove =
      again.has(line) ||
      (place > turns[0]! && isName(line) && near[1] && !near.some((other) => again.has(other)))
    const isTimed = near.some((other) => BEGINS_WITH_TIME.test(other))
    const index = filled[place]!
    return isAbove ? [{ index, name: line, at: 0, signAt: -1, isTimed, hasWords: false }] : []
  })
  const speaking = besideTimes ?? speakingNames(above, lines)
  for (const name of speaking) speakers.add(name)
  const spoken = new Set(above.flatMap(({ name, index }) => (speaking.has(name) ? [index] : [])))
  return lines.map((line, index) => (spoken.has(index) ? `${line}:` : withSaidColons(line)))
}

/** Whoever dictates, and has a name above each paragraph. Below the headings "Notes", nobody speaks. */
function standsAlone(name: string, lines: readonly string[]): boolean {
  const filled = lines.slice(lines.indexOf(name)).filter(Boolean)
  const turns = filled.filter((line) => line === name).length
  return mayDictate(name, turns) && turns >= FEWEST && turns * 3 >= filled.length
}

/** Those that come again, and never next to each other: "Okay" comes again, too, but next to names. */
function namesAgain(written: readonly string[]): Set<string> {
  const again = takingTurns(written)
  const places = new Map([...again].filter(isName).map((line): [string, number[]] => [line, []]))
  for (const [place, line] of written.entries()) places.get(line)?.push(place)
  const names = new Set<string>()
  for (const [line, own] of [...places].sort(([, a], [, b]) => b.length - a.length)) {
    const near = own.map((place) => [written[place - 1] ?? '', written[place + 1] ?? ''])
    const beside = near.filter((lines) => lines.some((each) => each === line || names.has(each)))
    // In captions that roll up, each line comes again with the same two around it.
    const isRolling = own.length > 2 && new Set(near.flat()).size <= 2
    if (beside.length * 2 < own.length && !isRolling) names.add(line)
  }
  return names
}

/**
 * Names that stand alone below each time, or above each; null where other lines do, too. Somebody may speak once
 * there.
 */
function namesBesideTimes(written: readonly string[]): ReadonlySet<string> | null {
  for (const step of [-1, 1]) {
    const beside = written.filter((_, place) => IS_TIME.test(written[place + step] ?? ''))
    const names = new Set(beside)
    if (beside.length > FEWEST && names.size * 3 <= beside.length * 2 && beside.every(isName))
      return names
  }
  return null
}
