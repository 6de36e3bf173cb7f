import { norm } from '../../model/answers'
import type { DecimalSign } from '../../model/dataset-records'
import { isMissingAnswer } from '../../model/missing-answers'
import { numbersIn } from '../numbers/numbers'
import { isRange, optionPlace } from '../numbers/range-places'
import { scalesWith } from '../scales/ready-made'

/** How often something happens is no length of time: `1–2 times a week`. */
const RATE =
  /\b(?:times?|mal|fois|veces|volte|vezes|keer)\b.*\b(?:an?|per|pro|im|in der|par|por|al|alla|à|als?)\b/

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
  const points = options.map(scalePointIn)
  return points.every((point) => point !== null) ? points.map(({ count }) => count) : null
}

/** A question's options from low to high, or null where nothing tells such an order. */
export function optionsInOrder(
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

/**
 * What people could choose, of all that an SPSS file has a label for. "Don't know" is none of it,
 * unless it is the middle of a scale, and "None" may always be.
 */
export function optionsOfLabels(labels: readonly string[]): string[] {
  const saysNothing = (label: string) => isMissingAnswer(norm(label)) && norm(label) !== 'none'
  const first = labels.findIndex((label) => !saysNothing(label))
  const last = labels.findLastIndex((label) => !saysNothing(label))
  return labels.filter((label, at) => !saysNothing(label) || 2 * at === first + last)
}

/** `4`, `1 - Poor`, `Extremely likely (10)`, but neither `1–2` nor `1 hour` */
const POINT =
  /^(\d\d?)(?:\s*[-–—=:.)(_]\s*(\p{L}.*?)\)?)?$|^(\p{L}[^\d]*?)\s*[-–—=:]\s*(\d\d?)$|^(.*\p{L}.*?)\s*\((\d\d?)\)$/u

/** What a point of a scale from 0 or 1 to at most 10 counts, and what is written beside it. */
export function scalePointIn(option: string): { count: number; label?: string } | null {
  const [, first, behind, before, last, inside, end] = POINT.exec(option) ?? []
  const count = Number(first ?? last ?? end ?? Number.NaN)
  return count <= 10 ? { count, label: behind ?? before ?? inside } : null
}

/**
 * The points of a scale of numbers with those that nobody chose, from 1 or 0 on: the place of each
 * is then what it counts. Null for other answers.
 */
export function allPointsOf(options: readonly string[]): string[] | null {
  const points = new Map(options.map((option) => [scalePointIn(option)?.count, option]))
  if (points.has(undefined) || points.size < options.length || options.length === 0) return null
  const counts = [...points.keys()].map(Number)
  const first = Math.min(1, ...counts)
  const length = Math.max(...counts) - first + 1
  return Array.from({ length }, (_, at) => points.get(first + at) ?? String(first + at))
}
