import { clockSeconds } from '../lines/clock-time'

/** "1 hour 2 minutes 3 seconds", in any language: figures and a word each. */
const SPELLED = /^\d{1,3}\P{Nd}+(?:\d{1,2}\P{Nd}+){0,2}$/u

const secondsIn = (spelled: string): number =>
  (spelled.match(/\d+/g) ?? []).reduce((sum, number) => 60 * sum + Number(number), 0)

/** Copied from a meeting's page, a transcript has the time in words above each `0:05`, for those who listen to it. */
export const withoutSpelledTimes = (lines: readonly string[]): readonly string[] =>
  lines.map((line, index) => {
    const below = lines.slice(index + 1, index + 3).find(Boolean) ?? ''
    const isSpelled = SPELLED.test(line) && /\p{L}/u.test(line) && /^[\d:]+$/.test(below)
    return isSpelled && secondsIn(line) === clockSeconds(below) ? '' : line
  })
