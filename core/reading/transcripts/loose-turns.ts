import { factsAbove } from './facts-above'
import { withOthersSaid } from './said-colons'
import { speakingNames } from './speaking-names'
import { AHEAD, ANYBODY, mayBeName, type Turn, turnOn, usualTurns } from './turn'
import { countNames, takeTurns } from './turn-names'

/** A line that may begin a turn, in parts. */
export interface FoundTurn {
  index: number
  time: string
  name: string
  words: string
}

const DASH = String.raw`(?:\s*\.[-–—]|\s+[-–—]|[-–—](?=\s)|—)\s*`
/** In Hebrew and Arabic, too, questions and answers have a letter each. */
const LETTERS = String.raw`(?:\p{Lu}{1,3}|[א-תسج])\d{0,2}`
const form = (shape: string) =>
  new RegExp(`^(?<time>${AHEAD}?)(?<name>${shape}(?<words>\\S.*)$`, 'su')
/** Ways to write a turn that many sentences look like, and the share of all paragraphs that begin so. */
const SHAPES: [RegExp, number][] = [
  // `P1 – Ana – words`
  [form(`(?:\\p{L}*\\d+\\s*[-–—]\\s*)?${ANYBODY})${DASH}`), 1 / 3],
  // `Ana – words`, `Ana- words`, `Ana—words`, `Ana.- words`
  [form(`${ANYBODY})${DASH}`), 1 / 3],
  // `Ana:words`, and not `Interviewer:in 2: words`
  [form(`${ANYBODY}):(?!//|\\d\\d|[^\\s:]+(?: \\d+)?:\\s)`), 1 / 3],
  // `Ana> words`
  [form(`${ANYBODY})>\\s+`), 1 / 3],
  // The colons of Amharic
  [form(`${ANYBODY})[፦፡]\\s*`), 1 / 3],
  // `佐藤「words」`, in magazines
  [new RegExp(`^(?<time>)(?<name>${ANYBODY})「(?<words>.+)」$`, 'su'), 1 / 3],
  // `Q. words`, `Q) words`
  [form(`${LETTERS})[.)]\\s+`), 1 / 3],
  // `Q words`: "I think so", too
  [form(`${LETTERS})\\s+(?=\\p{L})`), 9 / 10],
]

/**
 * Lines as they are mostly written, `Ana: words`, where another sign stands behind the names, or none. There,
 * few names begin most paragraphs, and take turns.
 */
export function withColonsBehind(
  lines: readonly string[],
  speakers: Set<string>,
): readonly string[] {
  const filled = lines.flatMap((line, index) => (line ? [index] : []))
  const begun = filled.filter((index) => !lines[index - 1]).length
  const paragraphs = begun * 4 > filled.length ? begun : filled.length
  const usual = usualTurns(lines).size
  if (usual * 2 > filled.length) return lines
  const turns = SHAPES.map(([shape, share]) => {
    const mayBegin = filled.flatMap((index) => turnIn(lines[index]!, index, shape) ?? [])
    const found = mayBegin.length > usual ? speaking(mayBegin, lines) : []
    // "P1 – Maria" may stand alone above her words, and "Interviewer:in".
    const own = new Set(found.map(({ index }) => index))
    const areAbove = !filled.some((index, at) => own.has(index) && own.has(filled[at + 1] ?? -1))
    const isName =
      areAbove && new Set(found.map(({ index }) => lines[index])).size * 2 <= found.length
    return found.length >= share * paragraphs && !isName ? found : []
  }).reduce((most, found) => (found.length > most.length ? found : most))
  if (turns.length <= usual) return lines
  for (const { name } of turns) speakers.add(name)
  const changed = withOthersSaid(lines, new Set(turns.map(({ index }) => index)), speakers)
  for (const { index, time, name, words } of turns) changed[index] = `${time}${name}: ${words}`
  return changed
}

function turnIn(line: string, index: number, shape: RegExp): FoundTurn | null {
  const { time = '', name, words = '' } = shape.exec(line)?.groups ?? {}
  const isTurn = name && mayBeName(name) && turnOn(line, index)?.name !== name
  return isTurn ? { index, time, name, words } : null
}

/** The line as it will be written. */
export function asTurn({ index, name, time, words }: FoundTurn): Turn {
  const at = time.length
  const signAt = at + name.length
  return { index, name, at, signAt, isTimed: time !== '', hasWords: words !== '' }
}

/** Those of the lines that begin somebody's turn, where people take turns. */
export function speaking<T extends FoundTurn>(found: readonly T[], lines: readonly string[]): T[] {
  const all = found.map(asTurn)
  if (!takeTurns(countNames(all))) return []
  const facts = new Set(factsAbove(all, lines))
  const speakers = speakingNames(
    all.filter((turn) => !facts.has(turn)),
    lines,
  )
  const turns = found.filter(({ name }, at) => speakers.has(name) && !facts.has(all[at]!))
  const changes = turns.filter(({ name }, at) => name !== turns[at - 1]?.name).length
  return changes * 2 > turns.length ? turns : []
}
