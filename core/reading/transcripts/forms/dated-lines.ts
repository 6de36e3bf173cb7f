import { hourOfDay } from '../lines/clock-time'
import { takingTurns } from '../lines/named-line'

const MOMENT = String.raw`(\d{1,4}[./-]\d{1,2}[./-]\d{1,4})\.?,?\s+(\d{1,2}):(\d\d)(?::(\d\d))?(?:\s?([ap])\.?\s?m\.?)?`
/** As phones export what was written on them, and meeting tools what was written beside the talk. */
const SHAPES = [
  // `[14.03.25, 15:04:00] Ana: words`, `14/3/25, 10:02 - Ana: words`, `2025-03-14 10:02 Ana: words`
  new RegExp(`^()\\[?${MOMENT}(?:\\]|\\s+[-–—](?=\\s)|(?=\\s+\\p{L}[^:]{0,80}:\\s))\\s*`, 'iu'),
  // `Ana, [14.03.2025 10:02]`, `Ana — 14.03.2025 10:02` above the words
  new RegExp(`^(\\p{L}[^:]{0,80}?),?\\s*(?:[[(]|[-–—]\\s)${MOMENT}[\\])]?$`, 'iu'),
]

const HAS_DATE = /\d[./-]\d{1,2}[./-]\d/

const FEWEST = 3
/** Of all lines: some write several in one message. */
const SHARE = 1 / 4

/** In a diary, a date tells something. */
const SPEAKS = /^[^:：]{1,80}[:：]/

/** Lines with a date and a time as others write them: each day goes on with the hours of the one before. */
export function withoutDates(lines: readonly string[]): readonly string[] {
  if (lines.filter((line) => HAS_DATE.test(line)).length < FEWEST) return lines
  const shape = SHAPES.find((each) => {
    const found = lines.flatMap((line, index) => {
      const [head, name] = each.exec(line) ?? []
      return head ? [{ index, name, words: line.slice(head.length) }] : []
    })
    // `[14.03.2025 10:02] Ana` above what she wrote
    const isAbove = (place: number) => found[place + 1]?.index !== found[place]!.index + 1
    const alone = takingTurns(found.map(({ words }, place) => (isAbove(place) ? words : null)))
    const dated = found.filter(
      ({ name, words }) => name || SPEAKS.test(words) || (alone.size > 1 && alone.has(words)),
    ).length
    return dated >= FEWEST && dated >= SHARE * lines.filter(Boolean).length
  })
  if (!shape) return lines
  const days: string[] = []
  return lines.map((line) =>
    line.replace(shape, (_, name, date, hours, minutes, seconds = '00', half) => {
      if (days.at(-1) !== date) days.push(date)
      const hour = (days.length - 1) * 24 + hourOfDay(hours, half)
      return `${name && `${name} `}[${hour}:${minutes}:${seconds}] `.trimStart()
    }),
  )
}
