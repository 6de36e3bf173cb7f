import { withPlainDigits } from '../../../base/digits'
import { type OtherTime, onWholeDay, RARE_TIMES } from './rare-times'

/** In the scripts whose digits are known: quicker than asking for all of them. */
const ANY_DIGIT = /[\d٠-๙０-９]/
const ANY_TIME = /(?<!\p{Nd})\p{Nd}{1,2}(?::\p{Nd}{2}){1,2}(?:-\p{Nd}(?=#))?(?!\p{Nd}| ?[AP]M)/gu
const IN_PLAIN_DIGITS = new RegExp(ANY_TIME.source.replaceAll('\\p{Nd}', '\\d'), 'gu')

/** Other ways to write `1:02:03`. */
const OTHERS: OtherTime[] = [
  // With a picture's number, as in films: `01:02:03:12`
  [/(?<![\d:])(\d{1,2}:\d\d:\d\d)[:;]\d\d(?!:?\d)/g, (_, time) => time!],
  // `62'03"`, `62’03’’`
  [
    /(?<!\d)(\d{1,3})['’′](\d\d)(?:["”″]|['’′]{2})/g,
    (_, minutes, seconds) => `${minutes}:${seconds}`,
  ],
  // `[0'12]`
  [/(?<=[[(])(\d{1,3})['’′]([0-5]\d)(?=[\])])/g, (_, minutes, seconds) => `${minutes}:${seconds}`],
  // By the clock. Nobody says the seconds, or brackets.
  [/(?<=[[(])(\d{1,2})(:\d\d) ([ap])m(?=[\])])/gi, onWholeDay],
  [/(?<![\d:])(\d{1,2})(:\d\d:\d\d) ?([ap](?=\.? ?m)|[AP](?=\.? ?M))\.? ?[mM]\b\.?/g, onWholeDay],
]

/** No clock with halves has that hour: Ana Müller speaks behind `00:00:05 AM`. */
const NO_HALF = /(?<![\d:])(?:00?|1[3-9]|2\d)(?::\d\d){1,2} ?[ap]\.? ?m\b/i

/** Digits of other scripts, or one of the others' signs. Most files have neither, and are left at once. */
const MAY_BE_OTHER = /[٠-๙０-９]|\d['’′]\d\d|:\d\d:\d\d[:;]\d|:\d\d ?[ap]\.? ?m\b/i

const FEWEST_LINES = 3

export interface PlainTimes {
  lines: readonly string[]
  /** Gives times that are said back as they were written. */
  asWritten(text: string): string
}

/** Lines with their times as all forms know them, whatever digits and signs they are written in. */
export function withPlainTimes(written: readonly string[]): PlainTimes {
  const times = new Map<string, string>()
  const noted = (plain: string, time: string): string => {
    if (plain === time || !times.has(plain)) times.set(plain, time)
    return plain
  }
  const withDigits = written.filter((line) => ANY_DIGIT.test(line))
  const areHalves = !withDigits.some((line) => NO_HALF.test(line))
  // Somebody may say "۱۴:۳۰" in a chat whose own times are `14:30`.
  const inPlain = new Set(withDigits.flatMap((line) => line.match(IN_PLAIN_DIGITS) ?? []))
  const withPlainTime = (time: string) => {
    const plain = withPlainDigits(time)
    return plain !== time && inPlain.has(plain) ? time : noted(plain, time)
  }
  const onSome = RARE_TIMES.flatMap(({ line, other }) =>
    withDigits.filter((each) => line.test(each)).length >= FEWEST_LINES ? [other] : [],
  )
  const others = [...OTHERS, ...onSome].filter(([, plain]) => areHalves || plain !== onWholeDay)
  if (onSome.length === 0 && !withDigits.some((line) => MAY_BE_OTHER.test(line)))
    return { lines: written, asWritten: (text) => text }
  const lines = written.map((line) =>
    ANY_DIGIT.test(line)
      ? others.reduce(
          (text, [shape, plain]) =>
            text.replace(shape, (time, ...parts) => noted(plain(time, ...parts), time)),
          line.replace(ANY_TIME, withPlainTime),
        )
      : line,
  )
  const isChanged = [...times].some(([plain, time]) => plain !== time)
  const asWritten = (text: string) =>
    isChanged ? text.replace(ANY_TIME, (time) => times.get(time) ?? time) : text
  return { lines, asWritten }
}
