import { listed } from '../../model/answers'
import { WORDINGS, type Wording } from './wordings'

/** A scale from low to high; each point with the ways to write it. */
type Scale = readonly (readonly string[])[]

interface KnownScale {
  points: Scale
  /** Where an answer stands. */
  places: ReadonlyMap<string, number>
}

/** `Satisfait(e)` and `satisfaite` are one point, `Teils, teils` has a comma of its own. */
const pointOf = (answer: string): string =>
  answer
    .toLowerCase()
    .normalize('NFD')
    .replace(/\p{M}|,|\([aeo]\)|[·/][aeo]\b/gu, '')
    .replace(/[’‘]/g, "'")
    .replace(/[–—]/g, '-')
    .replace(/(fait|tant|llent|mauvais|content)e\b/g, '$1')
    .replace(/\b(bon|moyen)ne\b/g, '$1')

const known = (points: Scale): KnownScale => ({
  points,
  places: new Map(points.flatMap((ways, at) => ways.map((way) => [pointOf(way), at]))),
})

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
  const others = fixed.flatMap((scale) => {
    const points = listed(scale)
    const ways = points.map(waysOf)
    const middle = points.findIndex((point) => point.startsWith('('))
    if (middle < 0) return [ways]
    return withAndWithout(ways.slice(0, middle), ways[middle]!, ways.slice(middle + 1))
  })
  return [...opposite, ...others]
}

interface ReadyMade {
  /** The whole scales that have a point. */
  byPoint: ReadonlyMap<string, readonly Scale[]>
  oneSided: readonly Scale[]
}

function readyMade(): ReadyMade {
  const byPoint = new Map<string, Scale[]>()
  for (const scale of WORDINGS.flatMap(wholeScales))
    for (const point of scale.flat().map(pointOf)) {
      const scales = byPoint.get(point)
      if (scales) scales.push(scale)
      else byPoint.set(point, [scale])
    }
  const oneSided = WORDINGS.flatMap((wording) =>
    wording.oneSided.map((scale) => listed(scale).map(waysOf)),
  )
  return { byPoint, oneSided }
}

let all: ReadyMade | undefined

/** What stands for `~` when the answer is written this way. */
function wordIn(answer: string, way: string): string | null {
  const [before = '', after = ''] = pointOf(way).split('~')
  if (answer === `${before}${after}`.trim()) return ''
  const isIt =
    answer.length > before.length + after.length &&
    answer.startsWith(before) &&
    answer.endsWith(after)
  return isIt ? answer.slice(before.length, answer.length - after.length) : null
}

function withTheirWord(scale: Scale, answer: string): KnownScale[] {
  const words = new Set(scale.flat().map((way) => wordIn(answer, way)))
  return [...words].flatMap((word) => {
    if (word === null) return []
    const points = scale.map((ways) => filled(ways, word).filter(Boolean))
    return points.every((ways) => ways.length > 0) ? [known(points)] : []
  })
}

/** Above it there are no ready-made scales. */
const MOST_POINTS = 8

/**
 * The ready-made scales that all of these answers are points of, each from low to high with the
 * points that nobody chose. One answer alone tells nothing.
 */
export function scalesWith(answers: readonly string[]): string[][] {
  if (answers.length < 2 || answers.length > MOST_POINTS) return []
  all ??= readyMade()
  const { byPoint, oneSided } = all
  const points = answers.map(pointOf)
  const [fewest = []] = points
    .map((point) => byPoint.get(point) ?? [])
    .sort((a, b) => a.length - b.length)
  const scales = [
    ...fewest.map(known),
    ...oneSided.flatMap((scale) => withTheirWord(scale, points[0]!)),
  ]
  const found = scales.flatMap((scale) => {
    const places = points.map((point) => scale.places.get(point))
    if (places.includes(undefined) || new Set(places).size < places.length) return []
    return [written(scale, new Map(places.map((place, at) => [place!, answers[at]!])))]
  })
  const different = new Map(found.map((scale) => [scale.join('\n'), scale]))
  // Most scales have five points.
  return [...different.values()].sort((a, b) => Math.abs(a.length - 5) - Math.abs(b.length - 5))
}

/** Each point as it was answered, the others in the same manner. */
function written({ points }: KnownScale, given: ReadonlyMap<number, string>): string[] {
  const isCapital = [...given.values()].every((answer) => /^\P{Ll}/u.test(answer))
  return points.map((ways, at) => {
    const answer = given.get(at)
    if (answer !== undefined) return answer
    // "Totally disagree" stands opposite "Totally agree".
    const mirror = points.length - 1 - at
    const way = points[mirror]!.map(pointOf).indexOf(pointOf(given.get(mirror) ?? ''))
    const text = ways[Math.max(0, way)] ?? ways[0]!
    return isCapital ? text.charAt(0).toUpperCase() + text.slice(1) : text
  })
}
