import { hourOfDay } from './clock-time'

/** `[14.03.25, 15:04:00] Ana: words`, `14/3/25, 10:02 - Ana: words`, as phones export what was written on them. */
const DATED =
  /^\[?(\d{1,4}[./-]\d{1,2}[./-]\d{1,4})\.?,?\s+(\d{1,2}):(\d\d)(?::(\d\d))?(?:\s?([ap])\.?\s?m\.?)?(?:\]|\s+[-–—](?=\s))\s*/i

const FEWEST = 3
/** Of all lines: some write several in one message. */
const SHARE = 1 / 4

/** Lines with a date and a time before them as others write them: each day goes on with the hours of the one before. */
export function withoutDates(lines: readonly string[]): readonly string[] {
  const dated = lines.filter((line) => DATED.test(line)).length
  if (dated < FEWEST || dated < SHARE * lines.filter(Boolean).length) return lines
  const days: string[] = []
  return lines.map((line) =>
    line.replace(DATED, (_, date, hours, minutes, seconds = '00', half) => {
      if (days.at(-1) !== date) days.push(date)
      return `[${(days.length - 1) * 24 + hourOfDay(hours, half)}:${minutes}:${seconds}] `
    }),
  )
}
