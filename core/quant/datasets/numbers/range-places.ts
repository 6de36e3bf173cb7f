import { withPlainDigits } from '../../../base/digits'
import { SAYS_NONE } from './how-many'
import { besideNumber, timeUnit } from './range-words'

const NUMBER = /\d+(?:[.,'’ \u00a0\u202f]\d{3})+(?!\d)|\d+(?:[.,]\d+)?/

/** `★★★☆☆`, `⭐⭐⭐` */
const STARS = /^([★⭐🌟]\ufe0f?)+[☆✩]*$/u

/** "Less than an hour", "Moins d'un an" */
const ONE =
  /(?<!\p{L})(?:an?|one|ein(?:e[mnr]?)?|une?|un[oa]|uma?|een|één|et|ett|en|jeden|jedn[aeué]\p{L}*|одн\p{L}+) (?=\p{L})|(?<=(?:niż|من|než|чем) |פחות מ|יותר מ)(?=\p{L})/u

/** Before "2–10", where it is asked how many work there */
const ONLY_ME =
  /^(?:just|only) me$|^(?:nur )?ich(?: allein)?$|^(?:seulement |juste )?moi$|^(?:solo|só|apenas) (?:yo|io|eu)$|^alleen ik(?:zelf)?$|^(?:bara|bare|kun) (?:jag|mig|jeg|meg)$|^tylko ja$|^только я$/u

/** `1万元以上`, `5–10k`: what a number is counted in */
const COUNTED_IN: readonly [word: RegExp, times: number][] = (
  [
    ['k|tsd|tys|thousand|тыс\\p{L}*|тис|bin|nghìn|ribu|rb|천|千', 1e3],
    ['[万萬만]', 1e4],
    ['lakhs?|लाख', 1e5],
    ['mio|mln|millions?|млн|triệu|juta|jt|백만', 1e6],
  ] as const
).map(([word, times]) => [
  new RegExp(
    `^(?: ?[-–—~〜至到] ?\\d[\\d.,]*)? ?(?:${word})(?![\\p{Script=Latin}\\p{Script=Cyrillic}])`,
    'iu',
  ),
  times,
])
const timesIn = (behind: string): number => COUNTED_IN.find(([word]) => word.test(behind))?.[1] ?? 1

function besideOne(option: string): { at: number; unit: number } | null {
  const one = ONE.exec(option)
  if (!one) return null
  const behind = option.slice(one.index + one[0].length)
  const unit = timeUnit(behind.split(' ')[0]!)
  return unit ? { at: 1 + besideNumber(option.slice(0, one.index), behind), unit } : null
}

/** `18_000_35_999`, as forms for phones name an option: a sum ends with its thousands. */
const withBlanks = (option: string): string =>
  option.replace(/(?<=_000)_(?!000)(?=[\d_]*_999)/, '-').replaceAll('_', ' ')

/** Where "Under 18", "18–24", "65+" or "1 - Poor" stands; null where an option has no number. */
export function optionPlace(written: string): { at: number; unit: number } | null {
  const option = withBlanks(withPlainDigits(written))
  if (STARS.test(option)) return { at: option.match(/[★⭐🌟]/gu)!.length, unit: 0 }
  const [figures] = NUMBER.exec(option) ?? []
  if (figures === undefined) {
    const count = SAYS_NONE.test(option) ? 0 : ONLY_ME.test(option) ? 1 : null
    return count === null ? besideOne(option) : { at: count, unit: 0 }
  }
  const isParted = /\d[.,'’ \u00a0\u202f]\d{3}$/.test(figures)
  const number = Number(isParted ? figures.replace(/\D/g, '') : figures.replace(',', '.'))
  const before = option.slice(0, option.indexOf(figures))
  const behind = option.slice(before.length + figures.length)
  return { at: number * timesIn(behind) + besideNumber(before, behind), unit: timeUnit(behind) }
}

/** `18–24`: all else that names 18 says "under" or "over" in some language. */
export const isRange = (option: string): boolean =>
  /\d/.test(withBlanks(option).replace(NUMBER, ''))
