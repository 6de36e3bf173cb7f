import { asAside, isAside } from './asides'
import { hasColon, takingTurns } from './speaker-name'
import { speakingAmong } from './speaking-among'
import { AHEAD, type Turn } from './turn'
import { SMALL } from './turn-names'

const MOST_WORDS = 8
const LONGEST = 80
/** "Part 2", and "Shopping" below it. */
const MOST_LINES = 3

/** Behind a comma, a colon or a dash, something follows. */
const ENDED = /(?:[^\P{P},،、:：\p{Pd}]|\p{S})$/u
const BEGINS_SMALL = new RegExp(`^\\P{L}*${SMALL}`, 'u')

/** `Part 2`, `Part 2: Shopping`, `2. rész`, `第二部：買い物`. Colons that are said have signs of their own here. */
const COUNTED =
  /^第? ?((?:[\p{L}\p{M}]+ )?[\p{L}\p{M}]* ?)(?:\p{N}{1,2}|(?<=第)[一二三四五六七八九十]+)(?:\. [\p{L}\p{M}]+|\p{L}{0,2})(?:(?:\s*[:：\p{Co}]\s*| [–—-] )[^\s\d].*)?$/u
/** `2. Shopping`: several are a list. */
const ITEM = /^\p{N}{1,2}[.)]\s/u
/** `--- Break ---`, `== Shopping ==` */
const FRAMED = /^([-–—=*_~#+])\1*\s*\p{L}.*\1$/su
/** "(Phone rings)", "（電話が鳴る）". "[laughs]" and "（笑）" are theirs who speak. */
const HAPPENS =
  /^[[(（【](?:\p{Lu}[^\s\])）】]*\s|(?=(?:\P{L}*\p{Lo}){6})[^\])）】]+\s|(?=.*\p{Script=Han}{2})(?:\P{L}*\p{Lo}){3}|(?:\P{L}*\p{Script=Thai}){10})[^\])）】]*[\])）】]$/u
const TIME_AHEAD = new RegExp(`^${AHEAD}`, 'u')

/** Of all turns: nearly everybody ends their sentences where a heading is told by its missing full stop. */
const NEARLY_ALL = 0.9
const FEWEST = 4

/**
 * Lines in which nobody says what stands between two turns: headings such as "Part 2: Shopping", and what happens
 * meanwhile.
 */
export function withHeadingsAside(
  lines: readonly string[],
  known: ReadonlySet<string>,
): readonly string[] {
  const { turns, speakers, others } = speakingAmong(lines, known)
  const isNumbered = numberedHeadings(turns, lines)
  const spoken = turns.filter(
    (turn) => speakers.has(turn.name) && !others.has(turn) && !isNumbered(turn),
  )
  const turnAt = new Map(spoken.map((turn) => [turn.index, turn]))
  const last = spoken.slice(1).map(({ index }) => indexAbove(index, lines))
  const within = last.filter((index) => !turnAt.has(index))
  if (within.length === 0) return lines
  const said = last.filter((index) => turnAt.has(index) || !mayBeHeading(lines[index]!))
  const areEnded =
    said.length >= FEWEST &&
    said.filter((index) => ENDED.test(lines[index]!)).length >= NEARLY_ALL * said.length
  const headings = new Set<number>()
  for (const end of within) {
    const own: number[] = []
    let above = end
    const isNext = () =>
      isCertain(wordsOf(lines[above]!)) ||
      (mayBeHeading(lines[above]!) && (areEnded || own.length === 0))
    while (!turnAt.has(above) && isNext()) {
      own.push(above)
      above = indexAbove(above, lines)
    }
    if (turnAt.get(above)?.hasWords === false) continue
    const certain = own.filter((index) => isCertain(wordsOf(lines[index]!)))
    const written = own.filter((index) => !certain.includes(index)).map((index) => lines[index]!)
    const items = written.filter((line) => ITEM.test(line)).length
    const isList = items > 1 || (items > 0 && ITEM.test(lines[above]!))
    const areHeadings = areEnded
      ? ENDED.test(lines[above]!) && written.length <= MOST_LINES
      : written.some((line) => ITEM.test(line) || COUNTED.test(wordsOf(line)))
    for (const index of areHeadings && !isList ? own : certain) headings.add(index)
  }
  return headings.size === 0
    ? lines
    : lines.map((line, index) =>
        headings.has(index) ? line.replace(wordsOf(line), (words) => asAside(words)) : line,
      )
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
  const wordOf = (name: string) => COUNTED.exec(name)?.[1]?.trim()
  const again = new Set([...takingTurns(turns.map(({ name }) => name))].map(wordOf))
  return ({ index, name }) => {
    const word = wordOf(name)
    return Boolean(word) && !again.has(word) && mayBeHeading(lines[index]!)
  }
}

/** Some programs write a time before these, too. */
const wordsOf = (line: string): string => {
  const words = line.replace(TIME_AHEAD, '')
  return COUNTED.test(words) || isCertain(words) ? words : line
}

const isCertain = (words: string): boolean => FRAMED.test(words) || HAPPENS.test(words)

function mayBeHeading(line: string): boolean {
  const words = wordsOf(line)
  return (
    words.length <= LONGEST &&
    words.split(/\s+/).length <= MOST_WORDS &&
    /\p{L}/u.test(words) &&
    /[\p{L}\p{M}\p{N}]$/u.test(words) &&
    (COUNTED.test(words) || !(BEGINS_SMALL.test(words) || hasColon(words)))
  )
}
