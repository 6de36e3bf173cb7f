import { withPlainDigits } from './clock-time'

const ANY_TIME = /(?<!\p{Nd})\p{Nd}{1,2}(?::\p{Nd}{2}){1,2}(?!\p{Nd})/gu

/** Other ways to write `1:02:03`. */
const OTHERS: [RegExp, string][] = [
  // With a picture's number, as in films: `01:02:03:12`
  [/(?<![\d:])(\d{1,2}:\d\d:\d\d)[:;]\d\d(?![\d:])/g, '$1'],
  // `62'03"`, `62’03’’`
  [/(?<!\d)(\d{1,3})['’′](\d\d)(?:["”″]|['’′]{2})/g, '$1:$2'],
]
const WITH_DOTS: [RegExp, string] = [
  /(?<![\d.])(\d\d?)\.([0-5]\d)\.([0-5]\d)(?!\.?\d)/g,
  '$1:$2:$3',
]
/** No day begins with it. */
const FIRST_WITH_DOTS = /^(?:[^.]{0,80}[\s[(])?00?\.[0-5]\d\.[0-5]\d(?:[\])\s]|$)/
const FEWEST_WITH_DOTS = 3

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
  const areDotted = written.filter((line) => FIRST_WITH_DOTS.test(line)).length >= FEWEST_WITH_DOTS
  const others = areDotted ? [...OTHERS, WITH_DOTS] : OTHERS
  const lines = written.map((line) =>
    others.reduce(
      (text, [shape, plain]) =>
        text.replace(shape, (time) => noted(time.replace(new RegExp(shape.source), plain), time)),
      line.replace(ANY_TIME, (time) => noted(withPlainDigits(time), time)),
    ),
  )
  const asWritten = (text: string) =>
    times.size > 0 ? text.replace(ANY_TIME, (time) => times.get(time) ?? time) : text
  return { lines, asWritten }
}
