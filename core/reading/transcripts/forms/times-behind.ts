import { clockSeconds } from '../lines/clock-time'
import { ENDS } from '../lines/sentence-ends'
import { turnsOn } from '../lines/turn'
import { isNobody } from '../names/nobody'

/** `#00:01:02-5#`: a time as transcribers' programs put it where a paragraph ends, with parts of a second. */
const STAMP = /#((?:\d{1,2}:)?\d{1,2}:\d{2})(?:[-.,](\d{1,3}))?#/g
/** The same by hand; right behind a name, words follow. */
const IN_BRACKETS = /(?<![:：]\s*)\s[[(]((?:\d{1,2}:)?\d{1,2}:\d{2})[\])]$/

/** Where lines are broken at some width, it may have no more room. */
const ON_NEXT_LINE = /(?:^|(?<![:：]\s*)\s)[[(]((?:\d{1,2}:)?\d{1,2}:\d{2})[\])]$/
/** `[Ana] words` */
const IN_SQUARE = /^[[【][^\]】]{1,60}[\]】]/
/** `Int.` is a name. */
const ENDS_SENTENCE = new RegExp(`(?:[${ENDS}]|\\s\\S+\\.)$`, 'u')
const FEWEST = 6
const NEARLY_ALL = 0.9
/** To each time, where answers have several paragraphs. */
const MOST_LINES = 6

/** Lines with the times at which they begin and end before them, as others write it. */
export function withTimesFirst(written: readonly string[]): readonly string[] {
  const lines = withPlainStamps(written)
  const ended = lines.findIndex((line) => line.search(STAMP) >= 0)
  if (ended < 0) return lines
  // Above it may stand a title.
  const first = turnsOn(lines).findLastIndex((turn, index) => turn && index <= ended)
  const isNamed = (line: string, index: number) =>
    turnsOn(lines)[index] !== null || IN_SQUARE.test(line)
  const stamped = lines.filter((line) => line.search(STAMP) >= 0).length
  const areNamed =
    lines.filter((line, index) => line.search(STAMP) >= 0 && isNamed(line, index)).length * 2 >
    stamped
  let begun: string | null = null
  return lines.map((line, index) => {
    if (index === Math.max(0, first)) begun = '00:00:00'
    const stamps = [...line.matchAll(STAMP)]
    const times = stamps.map(([, time, part]) => (part ? `${time}.${part}` : time!))
    const words = line.replace(STAMP, ' ').trim()
    if (stamps[0]?.index === 0) begun = times.shift()!
    const [start, end] = [begun, times.at(-1)]
    begun = end ?? (words ? null : begun)
    // Headings, and paragraphs within an answer, have none.
    const isWithin = !end && areNamed && !isNamed(line, index)
    if (!words || !start || isWithin) return words
    const isAnew = end && clockSeconds(end)! < clockSeconds(start)!
    return `[${isAnew ? '00:00:00' : start}${end ? ` --> ${end}` : ''}] ${words}`
  })
}

/**
 * `Ana: words [0:05]`, where many who speak end so, or the times go on from one to the next: somebody may say "after
 * work (18:15)". Other answers have several paragraphs.
 */
function withPlainStamps(lines: readonly string[]): readonly string[] {
  const ended = lines.flatMap((line) => IN_BRACKETS.exec(line)?.[1] ?? [])
  if (ended.length === 0) return lines
  const spoken = lines.filter((_, index) => {
    const turn = turnsOn(lines)[index]
    return turn && turn.signAt > 0 && !isNobody(turn.name)
  })
  const areMany = spoken.filter((line) => IN_BRACKETS.test(line)).length * 3 > spoken.length
  const later = ended.filter(
    (time, at) => at > 0 && Number(clockSeconds(time)) >= Number(clockSeconds(ended[at - 1]!)),
  ).length
  // `Ana [0:05]` stands above her words.
  const before = lines.flatMap((line) =>
    IN_BRACKETS.test(line) ? line.replace(IN_BRACKETS, '') : [],
  )
  const areWords =
    new Set(before).size * 2 > ended.length || before.every((words) => ENDS_SENTENCE.test(words))
  const goOn = areWords && ended.length >= FEWEST && later >= NEARLY_ALL * (ended.length - 1)
  return areMany || (goOn && ended.length * MOST_LINES > lines.filter(Boolean).length)
    ? lines.map((line, index) =>
        line.replace(lines[index - 1] ? ON_NEXT_LINE : IN_BRACKETS, ' #$1#').trim(),
      )
    : lines
}
