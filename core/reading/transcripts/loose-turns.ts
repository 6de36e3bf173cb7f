import { withSaidColons } from './plain-signs'
import { AHEAD, ANYBODY, mayBeName, turnOn, usualTurns } from './turn'
import { HAS_SIGN, kindOf, looksLikeName } from './turn-names'

interface Found {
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
  // `Ana:words`
  [form(`${ANYBODY}):(?!//|\\d\\d)`), 1 / 3],
  // The colons of Amharic
  [form(`${ANYBODY})[፦፡]\\s*`), 1 / 3],
  // `Q. words`, `Q) words`
  [form(`${LETTERS})[.)]\\s+`), 1 / 3],
  // `Q words`: "I think so", too
  [form(`${LETTERS})\\s+(?=\\p{L})`), 9 / 10],
]

/** Of all turns: "So – yes" is said twice. */
const SPEAKING_SHARE = 1 / 30
/** The same for what doesn't look like a name, as "Maria, designer". */
const SURELY_SPEAKING = 1 / 20

/**
 * Lines as they are mostly written, `Ana: words`, where another sign stands behind the names, or none. There,
 * few names begin most paragraphs, and take turns.
 */
export function withColonsBehind(lines: readonly string[]): readonly string[] {
  const filled = lines.flatMap((line, index) => (line ? [index] : []))
  const begun = filled.filter((index) => !lines[index - 1]).length
  const paragraphs = begun * 4 > filled.length ? begun : filled.length
  const turns = SHAPES.map(([shape, share]) => {
    const found = speaking(filled.flatMap((index) => turnIn(lines[index]!, index, shape) ?? []))
    // "P1 – Maria" may stand alone above her words.
    const isName =
      new Set(found.map(({ words }) => words)).size <= new Set(found.map(({ name }) => name)).size
    return found.length >= share * paragraphs && !isName ? found : []
  }).reduce((most, found) => (found.length > most.length ? found : most))
  if (turns.length <= usualTurns(lines).size) return lines
  const changed = lines.map(withSaidColons)
  for (const { index, time, name, words } of turns) changed[index] = `${time}${name}: ${words}`
  return changed
}

function turnIn(line: string, index: number, shape: RegExp): Found | null {
  const { time = '', name, words = '' } = shape.exec(line)?.groups ?? {}
  const isTurn = name && mayBeName(name) && turnOn(line, index)?.name !== name
  return isTurn ? { index, time, name, words } : null
}

/** Those of the lines that begin somebody's turn. */
export function speaking<T extends { name: string }>(found: readonly T[]): T[] {
  const counts = new Map<string, number>()
  for (const { name } of found) counts.set(name, (counts.get(name) ?? 0) + 1)
  const speakers = new Set(
    [...counts].flatMap(([name, count]) => {
      const share = looksLikeName(name) ? SPEAKING_SHARE : SURELY_SPEAKING
      return count > 1 && count >= found.length * share ? [name] : []
    }),
  )
  const kinds = new Set([...speakers].filter((name) => HAS_SIGN.test(name)).map(kindOf))
  const turns = found.filter(({ name }) => speakers.has(name) || kinds.has(kindOf(name)))
  const changes = turns.filter(({ name }, at) => name !== turns[at - 1]?.name).length
  return speakers.size > 1 && changes * 2 > turns.length ? turns : []
}
