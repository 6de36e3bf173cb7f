import { ANY_MARK, MARKS, withoutMarks } from '../lines/marks'
import { takingTurns } from '../lines/named-line'
import { indexBelow } from '../lines/neighbours'
import { withOthersSaid } from '../lines/said-colons'
import { AHEAD, ANYBODY, BEGINS_WITH_TIME, mayBeName, turnOn, usualTurns } from '../lines/turn'
import { countNames } from '../names/name-shapes'
import { formsAmong } from '../speakers/names-alike'
import { asTurn, type FoundTurn, turnsOfSpeakers } from './found-turns'

/** Or a slip of the finger. */
const COLON = String.raw`\s*[:：;]+`
/** Behind a colon, a dash is said. */
const SIGN = `(?:${COLON}${ANY_MARK.source}(?:${COLON})?|\\s*${ANY_MARK.source}(?:\\s*\\.?[-–—]\\s|\\.\\s|${COLON})?)`
const MARKED = new RegExp(`^(${AHEAD}?)${ANY_MARK.source}(${ANYBODY})${SIGN}\\s*(.*)$`, 'su')

/** Of all lines: answers have several paragraphs. */
const SHARE = 1 / 5
/** Of all marks. */
const NEARLY_ALL = 0.7
/** Of all lines whose names, or what looks like them, come again. */
const MOST_TURNS = 0.9

/** Lines in which names in bold, or as headings, have a colon where they tell who speaks. */
export function withColonsAtMarkedNames(
  lines: readonly string[],
  speakers: Set<string>,
): readonly string[] {
  const marked = lines.flatMap((line, index) => {
    const [, time = '', name = '', words = ''] = MARKED.exec(line) ?? []
    return mayBeName(name) ? [{ index, time, name, words }] : []
  })
  const begun = withoutTitles(marked, lines)
  const plain = lines.map((line) => (line.startsWith(MARKS.heading) ? '' : withoutMarks(line)))
  const turns = withNamesOfOwnPlace(turnsOfSpeakers(begun, plain), begun, lines)
  const filled = lines.filter(Boolean).length
  // `**Ana** 0:05` and `**Ana**, 0:05` are known without the marks.
  const isTime = ({ words }: FoundTurn) => BEGINS_WITH_TIME.test(words.replace(/^[,|·•]\s*/, ''))
  const areTimes = turns.filter(isTime).length * 2 > turns.length
  // "One more thing: …" may come twice within answers.
  const areMost =
    turns.length >= SHARE * filled && turns.length >= MOST_TURNS * usualTurns(plain).size
  if (areTimes || !areMost) return plain
  for (const { name } of turns) speakers.add(name)
  const changed = withOthersSaid(plain, new Set(turns.map(({ index }) => index)), speakers)
  for (const { index, time, name, words } of turns) {
    changed[index] = `${time}${name}: ${words}`.trim()
  }
  return changed
}

/** Where all but a few marks stand around somebody's name, those written alike do, too: they may speak once. */
function withNamesOfOwnPlace(
  turns: readonly FoundTurn[],
  marked: readonly FoundTurn[],
  lines: readonly string[],
): readonly FoundTurn[] {
  const [first] = turns
  if (!first || turns.length < NEARLY_ALL * marked.length) return turns
  const formOf = formsAmong(countNames(marked.map(asTurn)))
  const signsOf = ({ index, time, name, words }: FoundTurn) =>
    lines[index]!.slice(time.length, -words.length || undefined).replace(name, '')
  const own = new Set(turns)
  const signs = new Set(turns.map(signsOf))
  const isName = (turn: FoundTurn) =>
    turn.index > first.index && signs.has(signsOf(turn)) && formOf(turn.name) !== 'nobody'
  return marked.filter((turn) => own.has(turn) || isName(turn))
}

/** "Interview 2" comes once, above them all, or alone where words stand beside the names. */
function withoutTitles(marked: readonly FoundTurn[], lines: readonly string[]): FoundTurn[] {
  const areBeside = marked.filter(({ words }) => words).length * 2 > marked.length
  const again = takingTurns(marked.map(({ name }) => name))
  const begin = marked.find(({ name }) => again.has(name))?.index ?? 0
  const found = new Set(marked.map(({ index }) => index))
  // Below whoever speaks once stand words.
  const isAbove = (index: number) => {
    if (index >= begin) return false
    const next = indexBelow(index, lines)
    const isHeading = lines[index]!.startsWith(MARKS.heading)
    return isHeading || found.has(next) || turnOn(lines[next] ?? '', next) !== null
  }
  return marked.filter(
    ({ index, name, words }) => words || again.has(name) || (!areBeside && !isAbove(index)),
  )
}
