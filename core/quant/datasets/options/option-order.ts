import { withPlainDigits } from '../../../base/digits'
import { norm } from '../../model/answers'
import type { DecimalSign } from '../../model/dataset-records'
import { isMissingAnswer } from '../../model/missing-answers'
import { SAYS_NONE } from '../numbers/how-many'
import { numbersIn } from '../numbers/numbers'
import { besideNumber, timeUnit } from '../numbers/range-words'
import { scalesWith } from '../scales/ready-made'

const NUMBER = /\d+(?:[.,'’ \u00a0\u202f]\d{3})+(?!\d)|\d+(?:[.,]\d+)?/

/** How often something happens is no length of time: `1–2 times a week`. */
const RATE =
  /\b(?:times?|mal|fois|veces|volte|vezes|keer)\b.*\b(?:an?|per|pro|im|in der|par|por|al|alla|à|als?)\b/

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

/** Their places where every one has a number: ages, incomes, labelled points of a scale. */
function placesOf(options: readonly string[]): number[] | null {
  const places = options.map(optionPlace)
  if (!places.every((place) => place !== null) || !places.some(({ at }) => at !== 0)) return null
  const units = new Set(places.flatMap(({ unit }) => (unit ? [unit] : [])))
  if (units.size > 1 && options.some((option) => RATE.test(option))) return null
  return places.map(({ at, unit }) => (units.size > 1 ? at * (unit || 1) : at))
}

/** `3 - Once a week`: the number before the words counts, not those in them. */
function pointsOf(options: readonly string[]): number[] | null {
  const points = options.map(pointIn)
  return points.every((point) => point !== null) ? points.map(({ count }) => count) : null
}

/** A question's options from low to high, or null where nothing tells such an order. */
export function ordered(
  options: readonly string[],
  decimal?: DecimalSign,
): readonly string[] | null {
  const [scale] = scalesWith(options)
  if (scale) return scale.filter((point) => options.includes(point))
  const places = numbersIn(options, decimal) ?? pointsOf(options) ?? placesOf(options)
  if (!places) return null
  const order = new Map(options.map((option, at) => [option, places[at]!]))
  return [...options].sort(
    (a, b) => order.get(a)! - order.get(b)! || Number(isRange(a)) - Number(isRange(b)),
  )
}

/** Beside `18–24`, all else that names 18 says "under" in some language. */
const isRange = (option: string): boolean => /\d/.test(withBlanks(option).replace(NUMBER, ''))

/**
 * What people could choose, of all that an SPSS file has a label for. "Don't know" is none of it,
 * unless it is the middle of a scale, and "None" may always be.
 */
export function optionsAmong(labels: readonly string[]): string[] {
  const saysNothing = (label: string) => isMissingAnswer(norm(label)) && norm(label) !== 'none'
  const first = labels.findIndex((label) => !saysNothing(label))
  const last = labels.findLastIndex((label) => !saysNothing(label))
  return labels.filter((label, at) => !saysNothing(label) || 2 * at === first + last)
}

/** `4`, `1 - Poor`, `Extremely likely (10)`, but neither `1–2` nor `1 hour` */
const POINT =
  /^(\d\d?)(?:\s*[-–—=:.)(_]\s*(\p{L}.*?)\)?)?$|^(\p{L}[^\d]*?)\s*[-–—=:]\s*(\d\d?)$|^(.*\p{L}.*?)\s*\((\d\d?)\)$/u

/** What a point of a scale from 0 or 1 to at most 10 counts, and what is written beside it. */
export function pointIn(option: string): { count: number; label?: string } | null {
  const [, first, behind, before, last, inside, end] = POINT.exec(option) ?? []
  const count = Number(first ?? last ?? end ?? Number.NaN)
  return count <= 10 ? { count, label: behind ?? before ?? inside } : null
}

/**
 * The points of a scale of numbers with those that nobody chose, from 1 or 0 on: the place of each
 * is then what it counts. Null for other answers.
 */
export function countedPoints(options: readonly string[]): string[] | null {
  const points = new Map(options.map((option) => [pointIn(option)?.count, option]))
  if (points.has(undefined) || points.size < options.length || options.length === 0) return null
  const counts = [...points.keys()].map(Number)
  const first = Math.min(1, ...counts)
  const length = Math.max(...counts) - first + 1
  return Array.from({ length }, (_, at) => points.get(first + at) ?? String(first + at))
}
