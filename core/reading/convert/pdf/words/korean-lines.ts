import type { PrintedLine } from '../printed-lines'
import { oddsOfBlank } from './korean-syllables'
import { partsCommonWords } from './korean-words'

const PAIR = /(\p{Script=Hangul})(?=( ?)(\p{Script=Hangul}))/gu
/** Behind a figure or another script, it begins no word: 20%가. */
const LAST = /(?:[\d%)\p{Script=Latin}](?=\p{Script=Hangul}))?\p{Script=Hangul}*$/u
const FIRST = /^\p{Script=Hangul}*/u

/** "Will be held" and "because" are two words, whatever stands before: 열릴 예정입니다. */
const BEGINNING = /^(?:예정|때문)/

/** What the text's own words count for, beside what all of Korean tells. */
const WHOLE = -4
const WORD = 1
const SIDE_BY_SIDE = 1.5
/** Where a line may end anywhere, so many of the ends are between words. */
const BETWEEN = 0.35
/** In letters: what a full line leaves free, however long the next word is. */
const FREE = 5
/** No single end counts for more. */
const MOST = 3
/** In letters: a line that ends anywhere leaves less free before its next syllable, or as much and a blank. */
const SYLLABLE = 1
const BLANK = 0.4

/** How much it counts. */
const HAD_ROOM = 4

/** Whether the next syllable had room, so that probably only a blank before it had none. */
function hadRoom(above: PrintedLine, line: PrintedLine): boolean {
  const free = (above.edge! - above.end) / above.size
  // No line begins with what follows it there.
  const needed = /^.[.,!?)%”"]/.test(line.text) ? 2 * SYLLABLE : SYLLABLE
  return free > needed && free < needed + BLANK
}

/** As much as three ends that are surely between words: then only a narrow cell parts one, beyond doubt. */
const CERTAIN = 3
const NO_DOUBT = -6

/**
 * Korean has blanks between its words, but many programs end a line within one, and without a hyphen. Tells whether
 * two lines do so: by the syllables around the place, and by the text's other words. `isUndrawn` is for those between
 * which a blank would have been drawn.
 */
export function partedKorean(
  lines: readonly PrintedLine[],
): (above: PrintedLine, line: PrintedLine, isUndrawn: boolean) => boolean {
  const words = new Set<string>()
  /** Above zero where one more often ends a word than both are in one. */
  const pairs = new Map<string, number>()
  for (const { text } of lines) {
    if (!/\p{Script=Hangul}/u.test(text)) continue
    for (const word of text.split(' ').slice(1, -1)) words.add(word.replace(/[.,!?]+$/, ''))
    for (const [, first = '', blank, second = ''] of text.matchAll(PAIR))
      pairs.set(first + second, (pairs.get(first + second) ?? 0) + (blank ? 1 : -1))
  }
  const oddsOf = ({ text: above }: PrintedLine, { text: line }: PrintedLine): number => {
    const [before, behind] = [LAST.exec(above)![0], FIRST.exec(line)![0]]
    const isBetween = partsCommonWords(before, behind)
    if (isBetween !== null) return isBetween ? -NO_DOUBT : NO_DOUBT
    const pair = Math.sign(pairs.get(before.slice(-1) + behind.slice(0, 1)) ?? 0)
    return (
      oddsOfBlank(before, behind) +
      (words.has(before + behind) ? WHOLE : 0) +
      (words.has(before) ? WORD : 0) +
      (words.has(behind) ? WORD : 0) +
      (BEGINNING.test(behind) ? -NO_DOUBT : 0) +
      SIDE_BY_SIDE * pair
    )
  }
  /** Above zero where all ends are between words: each counts by how much more likely that makes it. */
  let whole = 0
  for (const [at, line] of lines.slice(1).entries()) {
    const above = lines[at]!
    // What ends early, or in another cell, doesn't go on.
    if (above.column !== line.column || above.edge! - above.end > FREE * above.size) continue
    if (!LAST.exec(above.text)![0] || !FIRST.exec(line.text)![0]) continue
    const chance = above.endsInBlank ? 1 : 1 / (1 + Math.exp(-oddsOf(above, line)))
    whole += Math.max(-MOST, Math.log(chance / BETWEEN))
  }
  return (above, line, isUndrawn) =>
    whole > CERTAIN
      ? oddsOf(above, line) <= NO_DOUBT
      : isUndrawn || (whole < 0 && oddsOf(above, line) + (hadRoom(above, line) ? HAD_ROOM : 0) <= 0)
}
