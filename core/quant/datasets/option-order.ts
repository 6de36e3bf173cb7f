/*
 * Sorts a question's options from low to high. `inOrder` tries three readings in turn and takes
 * the first that fits every option: a known rating scale, plain numbers, then numbers within words
 * such as ages or lengths of time. Each reading gives one place per option, at the option's own
 * index, and the sort compares these places alone. Where no reading fits all options, they stay as
 * they came. The words are matched in lower case only, so options have to arrive that way.
 */
import { listed } from '../model/answers'
import type { DecimalSign } from '../model/dataset-records'
import { numbersIn } from './numbers'

/** From low to high, in the words of the survey platforms. */
const SCALES = [
  'strongly disagree, disagree, somewhat disagree, neither agree nor disagree, neutral, somewhat agree, agree, strongly agree',
  'very dissatisfied, dissatisfied, somewhat dissatisfied, neither satisfied nor dissatisfied, neutral, somewhat satisfied, satisfied, very satisfied',
  'extremely unlikely, very unlikely, unlikely, somewhat unlikely, neither likely nor unlikely, neutral, somewhat likely, likely, very likely, extremely likely',
  'never, rarely, sometimes, often, very often, always',
  'very poor, poor, fair, average, good, very good, excellent',
  'not at all, slightly, somewhat, moderately, very, extremely',
  'very difficult, difficult, somewhat difficult, neither easy nor difficult, neutral, somewhat easy, easy, very easy',
  'not at all important, slightly important, somewhat important, moderately important, important, very important, extremely important',
  'stimme überhaupt nicht zu, stimme gar nicht zu, stimme nicht zu, stimme eher nicht zu, stimme weder zu noch nicht zu, weder noch, teils teils, teils/teils, neutral, stimme teilweise zu, stimme eher zu, stimme zu, stimme voll zu, stimme völlig zu, stimme voll und ganz zu',
  'trifft überhaupt nicht zu, trifft gar nicht zu, trifft nicht zu, trifft eher nicht zu, weder noch, teils teils, teils/teils, neutral, trifft teilweise zu, trifft eher zu, trifft zu, trifft voll zu, trifft völlig zu, trifft voll und ganz zu',
  'äußerst unzufrieden, sehr unzufrieden, unzufrieden, eher unzufrieden, weder zufrieden noch unzufrieden, weder noch, teils teils, teils/teils, neutral, eher zufrieden, zufrieden, sehr zufrieden, äußerst zufrieden',
  'äußerst unwahrscheinlich, sehr unwahrscheinlich, unwahrscheinlich, eher unwahrscheinlich, weder wahrscheinlich noch unwahrscheinlich, weder noch, neutral, eher wahrscheinlich, wahrscheinlich, sehr wahrscheinlich, äußerst wahrscheinlich',
  'nie, fast nie, selten, gelegentlich, manchmal, oft, häufig, sehr oft, sehr häufig, meistens, fast immer, immer',
  'sehr schlecht, schlecht, eher schlecht, mittelmäßig, durchschnittlich, eher gut, gut, sehr gut, ausgezeichnet, hervorragend',
  'überhaupt nicht, gar nicht, kaum, wenig, etwas, teilweise, mäßig, ziemlich, stark, sehr, sehr stark, äußerst',
  'sehr schwierig, sehr schwer, schwierig, schwer, eher schwierig, eher schwer, weder einfach noch schwierig, weder leicht noch schwer, weder noch, neutral, eher einfach, eher leicht, einfach, leicht, sehr einfach, sehr leicht',
  'überhaupt nicht wichtig, gar nicht wichtig, nicht wichtig, unwichtig, eher unwichtig, weniger wichtig, etwas wichtig, neutral, eher wichtig, wichtig, sehr wichtig, äußerst wichtig',
  "pas du tout d'accord, pas d'accord, plutôt pas d'accord, ni d'accord ni pas d'accord, ni d'accord ni en désaccord, neutre, plutôt d'accord, d'accord, tout à fait d'accord",
  'très insatisfait, pas du tout satisfait, insatisfait, plutôt insatisfait, plutôt pas satisfait, ni satisfait ni insatisfait, neutre, plutôt satisfait, satisfait, très satisfait, tout à fait satisfait',
  'très improbable, pas du tout probable, improbable, peu probable, plutôt improbable, ni probable ni improbable, neutre, plutôt probable, assez probable, probable, très probable, extrêmement probable',
  'jamais, presque jamais, rarement, occasionnellement, de temps en temps, parfois, souvent, très souvent, presque toujours, toujours',
  'très mauvais, mauvais, plutôt mauvais, médiocre, moyen, plutôt bon, assez bon, bon, très bon, excellent',
  'pas du tout, très peu, un peu, modérément, moyennement, assez, beaucoup, tout à fait, énormément, extrêmement',
  'très difficile, difficile, plutôt difficile, ni facile ni difficile, neutre, plutôt facile, assez facile, facile, très facile',
  'pas du tout important, pas important, peu important, moyennement important, assez important, plutôt important, important, très important, extrêmement important',
].map(listed)

/** `Satisfait(e)` and `satisfaite` are one point, `teils, teils` has a comma of its own. */
const pointOf = (answer: string): string =>
  answer
    .replace(/[’‘]/g, "'")
    .replace(/,|\(e\)|·e/g, '')
    .replace(/(fait|tant|llent|mauvais)e\b/g, '$1')
    .replace(/\b(bon|moyen)ne\b/g, '$1')

/** The scale that all of these answers are points of; one answer alone tells nothing. */
export function scaleOf(answers: readonly string[]): ((answer: string) => number) | null {
  if (answers.length < 2) return null
  // The answers may be a part of the scale, so points that nobody chose do no harm. One answer
  // outside it rules the scale out, and of several that fit, the first in the list wins.
  const scale = SCALES.find((points) => answers.every((answer) => points.includes(pointOf(answer))))
  // The place is the index in the scale: of the first one, `disagree` is 1, `neutral` 4 and
  // `agree` 6. An answer that wasn't among those checked may get -1.
  return scale ? (answer) => scale.indexOf(pointOf(answer)) : null
}

/**
 * Groups of three digits come first, or `1,000` would be read as the decimal `1,000`, which is 1.
 * The lookahead keeps `1,0000` from passing as thousands.
 */
const NUMBER = /\d+(?:[.,'’ \u00a0\u202f]\d{3})+(?!\d)|\d+(?:[.,]\d+)?/
const BELOW =
  /<|\bunder\b|less than|below|younger than|fewer than|\bunter\b|weniger als|jünger als|moins de/
/**
 * `bis` counts only at the start or before `zu`: in `18 bis 24` it stands between two ends of a
 * range.
 */
const UP_TO = /≤|up to|until|bis zu|^bis|jusqu/
const ABOVE = /(?:^|[^=])>|over \d|more than|above|older than|über|mehr als|älter als|plus de/
const NONE = /^(?:never|no|none|nie|nein|keine?|jamais|non|aucune?)$/

/** In minutes. */
const TIMES: readonly [unit: RegExp, length: number][] = [
  [/\bmin/, 1],
  [/\b(?:hour|stunde|heure|h\b)/, 60],
  [/\b(?:day|tag|jour)/, 1440],
  [/\b(?:week|woche|semaine)/, 10_080],
  [/\b(?:month|monat|mois)/, 43_800],
  [/\b(?:year|jahr|ans?\b|année)/, 525_600],
]

/** Where "Under 18", "18–24", "65+" or "1 - Poor" stands; null where an option has no number. */
function placeOf(option: string): { at: number; unit: number } | null {
  // Only the first number counts, so a range stands where it begins: `18–24` at 18.
  const [written] = NUMBER.exec(option) ?? []
  if (written === undefined) return NONE.test(option) ? { at: 0, unit: 0 } : null
  // Three digits behind the last sign mean thousands, whichever sign it is: `1.000` and `1,000`
  // are both 1000, while `2,5` becomes 2.5.
  const isParted = /\d[.,'’ \u00a0\u202f]\d{3}$/.test(written)
  const number = Number(isParted ? written.replace(/\D/g, '') : written.replace(',', '.'))
  // Cutting the number off lets `\b` match in `2h`, where no word boundary lies between the digit
  // and the letter.
  const behind = option.slice(option.indexOf(written) + written.length)
  // The unit nearest to the number wins: in `2 hours a week` it is the hour, 60, and not the week.
  const unit = TIMES.map(([word, length]) => ({ at: behind.search(word), length }))
    .filter(({ at }) => at >= 0)
    .sort((a, b) => a.at - b.at)[0]
  // Less than the whole step between two numbers, so that options sharing a bound stay apart:
  // `under 18` is 17.5, `up to 18` 17.75, `18–24` 18 and `over 18` 18.5.
  const shift = BELOW.test(option)
    ? -0.5
    : UP_TO.test(option)
      ? -0.25
      : ABOVE.test(option)
        ? 0.5
        : 0
  return { at: number + shift, unit: unit?.length ?? 0 }
}

/** Their places where every one has a number: ages, incomes, labelled points of a scale. */
function placesOf(options: readonly string[]): number[] | null {
  const places = options.map(placeOf)
  // One option without a place spoils the order for all. Places that are all 0 tell nothing
  // either, as where there is only `never`; an empty list ends here too.
  if (!places.every((place) => place !== null) || !places.some(({ at }) => at !== 0)) return null
  const units = new Set(places.flatMap(({ unit }) => (unit ? [unit] : [])))
  // Only mixed units need converting to minutes: `under 30 min` is 29.5, `1 hour` 60 and `more
  // than 2 hours` 2.5 × 60 = 150. An option without a unit, such as `never`, is multiplied by 1.
  return places.map(({ at, unit }) => (units.size > 1 ? at * (unit || 1) : at))
}

/** A question's options from low to high, where they have such an order; else as they came. */
export function inOrder(options: readonly string[], decimal?: DecimalSign): string[] {
  const scale = scaleOf(options)
  const places = scale ? options.map(scale) : (numbersIn(options, decimal) ?? placesOf(options))
  if (!places) return [...options]
  const order = new Map(options.map((option, at) => [option, places[at]!]))
  // Sorts a copy, so the caller's list stays as it is. Options with equal places keep the order
  // they came in.
  return [...options].sort((a, b) => order.get(a)! - order.get(b)!)
}
