import { takingTurns } from '../lines/named-line'
import type { Turn } from '../lines/turn'
import { speakersAmongLines } from '../speakers/speakers-among-lines'
import { asAside, isAside } from './asides'
import {
  COUNTED_PART,
  ITEM_OF_LIST,
  isSurelyHeading,
  mayBeHeading,
  wordsOfHeading,
} from './heading-lines'

/** "Part 2", and "Shopping" below it. */
const MOST_LINES = 3

/** Behind a comma or a colon, something follows; a dash ends what was interrupted. */
const ENDED = /(?:[^\P{P},،、:：]|\p{S})$/u
/** A page's number, and somebody who says a time, end without a sign. */
const ENDS_IN_NUMBER = /^\P{L}*\p{N}\P{L}*$|\d:\d\d$/u

/** Of all turns: nearly everybody ends their sentences where a heading is told by its missing full stop. */
const NEARLY_ALL = 0.8
const FEWEST = 4

/**
 * Lines in which nobody says what stands between two turns: headings such as "Part 2: Shopping", and what happens
 * meanwhile. The same below the last turn: "End of interview", and what was noted afterwards.
 */
export function withHeadingsAside(
  lines: readonly string[],
  known: ReadonlySet<string>,
  inset: ReadonlySet<number>,
): readonly string[] {
  const { turns, speakers, others } = speakersAmongLines(lines, known)
  const isNumbered = numberedHeadings(turns, lines)
  const spoken = turns.filter(
    (turn) => speakers.has(turn.name) && !others.has(turn) && !isNumbered(turn),
  )
  if (spoken.length === 0) return lines
  const headingsUpTo = headingsAmong(spoken, lines)
  // Lines further in than the names go on with what is said.
  const headingAt = (end: number) => (inset.has(end) ? [] : headingsUpTo(end))
  const between = spoken.slice(1).flatMap(({ index }) => headingAt(indexAbove(index, lines)))
  const after = lines.flatMap((line, index) =>
    line && index > spoken.at(-1)!.index && !isAside(line) ? [index] : [],
  )
  const closing = after.slice(-MOST_LINES).flatMap(headingAt)[0] ?? lines.length
  const headings = new Set([...between, ...after.filter((index) => index >= closing)])
  return headings.size === 0
    ? lines
    : lines.map((line, index) =>
        headings.has(index) ? line.replace(wordsOfHeading(line), (words) => asAside(words)) : line,
      )
}

/** Tells which lines up to one are such headings, from the last turn on. */
function headingsAmong(
  spoken: readonly Turn[],
  lines: readonly string[],
): (end: number) => readonly number[] {
  const turnAt = new Map(spoken.map((turn) => [turn.index, turn]))
  const said = spoken
    .slice(1)
    .map(({ index }) => indexAbove(index, lines))
    .filter((index) => turnAt.has(index) || !mayBeHeading(lines[index]!))
  // In Thai, nothing ends a sentence: the page's numbers alone would.
  const areEnded =
    said.length >= FEWEST &&
    said.length * 4 > spoken.length &&
    said.filter((index) => ENDED.test(lines[index]!)).length >= NEARLY_ALL * said.length
  return (end) => {
    const own: number[] = []
    let above = end
    const isNext = () =>
      isSurelyHeading(wordsOfHeading(lines[above]!)) ||
      (mayBeHeading(lines[above]!) && (areEnded || own.length === 0))
    // Below a name that stands alone are its words.
    const isSaid = () => turnAt.get(indexAbove(above, lines))?.hasWords === false
    while (!turnAt.has(above) && !isSaid() && isNext()) {
      own.unshift(above)
      above = indexAbove(above, lines)
    }
    const certain = own.filter((index) => isSurelyHeading(wordsOfHeading(lines[index]!)))
    const written = own.filter((index) => !certain.includes(index)).map((index) => lines[index]!)
    const items = written.filter((line) => ITEM_OF_LIST.test(line)).length
    const isList = items > 1 || (items > 0 && ITEM_OF_LIST.test(lines[above]!))
    const areHeadings = areEnded
      ? (ENDED.test(lines[above]!) || ENDS_IN_NUMBER.test(lines[above]!)) &&
        written.length <= MOST_LINES
      : items > 0
    return areHeadings && !isList ? own : certain
  }
}

function indexAbove(index: number, lines: readonly string[]): number {
  let above = index - 1
  while (above > 0 && (!lines[above] || isAside(lines[above]!))) above--
  return above
}

/** `P1` and `P2` speak again, "Part 1: Shopping" and "Part 2: Travel" come once. */
function numberedHeadings(
  turns: readonly Turn[],
  lines: readonly string[],
): (turn: Turn) => boolean {
  const wordOf = (name: string) => {
    const found = COUNTED_PART.exec(name)
    return found && (found[1] || found[2] || '').trim()
  }
  const again = new Set([...takingTurns(turns.map(({ name }) => name))].map(wordOf))
  return ({ index, name }) => {
    const word = wordOf(name)
    return word !== null && !again.has(word) && mayBeHeading(lines[index]!)
  }
}
