import type { PrintedLine } from '../printed-lines'
import { asianWords, isWordsEnd } from './asian-words'
import { oddsOfThaiBlank } from './thai-words'

/** How often a word has a blank beside it, and how often another word. */
type Count = [blanks: number, words: number]

/** What two words tell, beside what one does. */
const TWO = 0.5
/** So many places of any kind are added to those of a word, which may be there by chance. */
const CHANCE = 4

/**
 * Thai has blanks only between its sentences and clauses, and no line's end shows one. Tells where there is more
 * likely one than none: by the words around the place, by what stands around the text's other blanks, and at the ends
 * of its paragraphs.
 */
export function thaiBlanks(
  lines: readonly PrintedLine[],
  endsParagraph: (line: PrintedLine) => boolean,
): (above: string, line: string) => boolean {
  const counts = new Map<string, Count>()
  const all: Count = [0, 0]
  const add = (before: readonly string[], behind: readonly string[], kind: 0 | 1) => {
    all[kind]++
    for (const key of keysOf(before, behind)) {
      const count = counts.get(key) ?? [0, 0]
      count[kind]++
      counts.set(key, count)
    }
  }
  for (const line of lines) {
    const words = thaiWords(line.text)
    for (const [at, word] of words.entries()) {
      const isBlank = word === ' '
      const before = words.slice(Math.max(0, at - FURTHEST), at)
      const behind = words.slice(isBlank ? at + 1 : at, at + 1 + FURTHEST)
      if (isWordsEnd(before.at(-1) ?? '', behind[0] ?? '')) add(before, behind, isBlank ? 0 : 1)
    }
    if (endsParagraph(line) && words.length > 2) add(words.slice(-FURTHEST), [], 0)
  }
  const usual = (all[0] + 1) / (all[1] + 10)
  const oddsOf = (key: string) => {
    const [blanks, words] = counts.get(key) ?? [0, 0]
    return Math.log((blanks + CHANCE * usual) / (words + CHANCE) / usual)
  }
  return (above, line) => {
    const before = thaiWords(above.slice(-FAR)).slice(-FURTHEST)
    const behind = thaiWords(line.slice(0, FAR)).slice(0, FURTHEST)
    const own = keysOf(before, behind).map((key) => oddsOf(key) * (key.startsWith('1') ? 1 : TWO))
    return own.reduce((sum, each) => sum + each, oddsOfThaiBlank(before.at(-1)!, behind[0]!)) > 0
  }
}

/** In letters. */
const FAR = 40

const thaiWords = (text: string): string[] => Array.from(asianWords(text), ({ segment }) => segment)

const FURTHEST = 4
/** So many words on one side of a place tell of it together. */
const FEWEST_TO_MOST = [1, 2, 3, 4]

/** The last word before a place and the first one behind it, each alone and with the next ones. */
const keysOf = (before: readonly string[], behind: readonly string[]): string[] => [
  ...FEWEST_TO_MOST.map((count) => `${count}${before.slice(-count).join('')}^`),
  ...(behind.length > 0
    ? FEWEST_TO_MOST.map((count) => `${count}^${behind.slice(0, count).join('')}`)
    : []),
]
