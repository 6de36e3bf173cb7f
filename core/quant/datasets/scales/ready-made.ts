import { listed } from '../../model/answers'
import { inUsualLetters } from '../../model/other-letters'
import { byDegree } from './degrees'
import { byFrequency } from './frequencies'
import { byLadder } from './ladders'
import { byOpposites } from './opposites'
import { type PointWay, pointOf, wayOf, wordIn } from './point-of'
import { ratingsAmong } from './ratings'
import { byWhatDiffers } from './shared-words'
import type { Wording } from './wording'
import { WORDINGS } from './wordings'

/** A scale from low to high; each point with the ways to write it. */
type Scale = readonly (readonly string[])[]

const waysOf = (point: string): string[] => point.replace(/^\(|\)$/g, '').split('|')

const filled = (ways: readonly string[], word: string): string[] =>
  ways.map((way) => way.replaceAll('~', word).trim())

/** One with its middle and one without. */
const withAndWithout = (low: Scale, middle: readonly string[], high: Scale): Scale[] => [
  [...low, middle, ...high],
  [...low, ...high],
]

function wholeScales({ twoSided, fixed }: Wording): Scale[] {
  const opposite = twoSided.flatMap(({ ends, steps, middle }) =>
    listed(ends).flatMap((pair) => {
      const [low = '', high = ''] = pair.split('/')
      const between = waysOf(middle).map((way) =>
        way.replace(/(?<=^| )[+-](?= |$)/g, (end) => (end === '+' ? high : low)),
      )
      return steps.flatMap((step) => {
        const ways = listed(step).map(waysOf)
        const side = (word: string) => ways.map((each) => filled(each, word))
        return withAndWithout(side(low), between, side(high).reverse())
      })
    }),
  )
  return [...opposite, ...fixed.flatMap(spelledOut)]
}

/** With a middle in round brackets there are two of it. */
function spelledOut(scale: string): Scale[] {
  const points = listed(scale)
  const ways = points.map(waysOf)
  const middle = points.findIndex((point) => point.startsWith('('))
  if (middle < 0) return [ways]
  return withAndWithout(ways.slice(0, middle), ways[middle]!, ways.slice(middle + 1))
}

interface ReadyMade {
  /** The place that an answer has in each whole scale. */
  places: ReadonlyMap<string, ReadonlyMap<Scale, number>>
  oneSided: readonly { scale: Scale; ways: readonly PointWay[] }[]
  /** Those that need an answer between their ends and the middle. */
  leaning: ReadonlySet<Scale>
}

function readyMade(wordings: readonly Wording[]): ReadyMade {
  const places = new Map<string, Map<Scale, number>>()
  const leaning = wordings.flatMap((wording) => wording.leaning ?? []).flatMap(spelledOut)
  for (const scale of [...wordings.flatMap(wholeScales), ...leaning])
    for (const [place, ways] of scale.entries())
      for (const point of ways.map(pointOf)) {
        const scales = places.get(point) ?? new Map<Scale, number>()
        places.set(point, scales.set(scale, place))
      }
  const oneSided = wordings.flatMap((wording) =>
    wording.oneSided.map((text) => {
      const scale = listed(text).map(waysOf)
      const ways = scale.flatMap((point, place) => point.map((way) => wayOf(way, place)))
      return { scale, ways }
    }),
  )
  return { places, oneSided, leaning: new Set(leaning) }
}

let all: readonly ReadyMade[] | undefined

/** Above these there are no ready-made scales. */
const MOST_POINTS = 9
const LONGEST_POINT = 100

/** A scale, and where each of the answers stands on it. */
type Found = [scale: Scale, places: readonly (number | undefined)[]]

/** A word found in the form that `pointOf` gives, as it stands in the answer: `önemli`, not `onemli`. */
function asWritten(word: string, answer: string): string {
  const letters = [...answer.toLowerCase().normalize('NFC')]
  const places = letters.flatMap((letter, at) => Array<number>(pointOf(letter).length).fill(at))
  const found = letters.map(pointOf).join('').indexOf(word)
  if (found < 0 || word === '') return word
  const start = places[found]!
  let end = places[found + word.length - 1]! + 1
  const isWhole = (to: number) => pointOf(letters.slice(start, to).join('')) === word
  while (/\p{L}/u.test(letters[end] ?? '') && isWhole(end + 1)) end++ // `importante`
  return letters.slice(start, end).join('')
}

/** `first` is the first of the answers as it was written, they themselves are as `pointOf` gives them. */
function scalesOf(
  answers: readonly string[],
  first: string,
  { places, oneSided, leaning }: ReadyMade,
): Found[] {
  const each = answers.map((answer) => places.get(answer) ?? new Map<Scale, number>())
  const fewest = each.reduce((least, scales) => (scales.size < least.size ? scales : least))
  const whole = [...fewest.keys()].flatMap((scale): Found[] => {
    const found = each.map((scales) => scales.get(scale))
    const isBetween = (place = 0) => ![0, (scale.length - 1) / 2, scale.length - 1].includes(place)
    return leaning.has(scale) && !found.some(isBetween) ? [] : [[scale, found]]
  })
  const withWord = oneSided.flatMap(({ scale, ways }) => {
    const words = new Set(ways.map((way) => wordIn(answers[0]!, way)))
    return [...words].flatMap((word): Found[] => {
      if (word === null) return []
      const placeOf = (answer: string) => ways.find((way) => wordIn(answer, way) === word)?.place
      const found = answers.map(placeOf)
      if (found.includes(undefined)) return []
      const points = scale.map((point) => filled(point, asWritten(word, first)).filter(Boolean))
      return points.some((point) => point.length === 0) ? [] : [[points, found]]
    })
  })
  return [...whole, ...withWord]
}

/**
 * The ready-made scales that all of these answers are points of, each from low to high with the
 * points that nobody chose. One answer alone tells nothing.
 */
export function scalesWith(answers: readonly string[]): string[][] {
  if (answers.length < 2) return []
  const ratings = ratingsAmong(answers)
  if (ratings) return [ratings]
  if (answers.length > MOST_POINTS || answers.some(({ length }) => length > LONGEST_POINT))
    return []
  all ??= WORDINGS.map(readyMade)
  const points = answers.map(pointOf)
  for (const some of all) {
    const found = scalesOf(points, answers[0]!, some).flatMap(([scale, places]) => {
      if (places.includes(undefined) || new Set(places).size < places.length) return []
      return [written(scale, new Map(places.map((place, at) => [place!, answers[at]!])))]
    })
    const different = new Map(found.map((scale) => [scale.join('\n'), scale]))
    // Most scales have five points.
    if (different.size > 0)
      return [...different.values()].sort((a, b) => Math.abs(a.length - 5) - Math.abs(b.length - 5))
  }
  const ordered =
    byFrequency(points) ??
    byLadder(points) ??
    byDegree(points) ??
    byOpposites(points) ??
    byWhatDiffers(points, (rests) => {
      const [scale] = scalesWith(rests)
      return scale?.filter((point) => rests.includes(point))
    })
  return ordered
    ? [ordered.map((point) => answers[points.indexOf(point)]!)]
    : (inOtherWriting(answers, withoutRemark, true) ??
        inOtherWriting(answers, withBlanks, true) ??
        inOtherWriting(answers, inUsualLetters, false) ??
        [])
}

/** `Not disappointed (it isn’t that useful)` */
const REMARK = /(?<=\p{L}{2}) ?\([^()]{3,}\)$/u

/** `very_satisfied`, as forms for phones name it */
const withBlanks = (answer: string): string =>
  answer.replaceAll('_', ' ').replace(/(?<!\p{L})([dl]) (?=\p{L})/gu, "$1'")

const withoutRemark = (answer: string): string => answer.replace(REMARK, '')

/**
 * The scales that the answers are of when each is written otherwise, `withOthers` that nobody chose; null where
 * there is none.
 */
function inOtherWriting(
  answers: readonly string[],
  rewritten: (answer: string) => string,
  withOthers: boolean,
): string[][] | null {
  const others = answers.map(rewritten)
  if (others.every((answer, at) => answer === answers[at])) return null
  const scales = scalesWith(others).map((scale) =>
    scale.flatMap((point) => answers[others.indexOf(point)] ?? (withOthers ? point : [])),
  )
  return scales.length > 0 ? scales : null
}

/** Each point as it was answered, the others in the same manner. */
function written(scale: Scale, given: ReadonlyMap<number, string>): string[] {
  const isCapital = [...given.values()].every((answer) => /^\P{Ll}/u.test(answer))
  return scale.map((ways, at) => {
    const answer = given.get(at)
    if (answer !== undefined) return answer
    // "Totally disagree" stands opposite "Totally agree".
    const mirror = scale.length - 1 - at
    const opposite = given.get(mirror)?.toLowerCase()
    const way = scale[mirror]!.findIndex((each) => each.toLowerCase() === opposite)
    const text = ways[Math.max(0, way)] ?? ways[0]!
    return isCapital ? text.charAt(0).toUpperCase() + text.slice(1) : text
  })
}
