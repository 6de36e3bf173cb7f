import { isNoAnswer } from '../../model/missing-answers'
import { OPPOSITES } from './opposite-words'
import { pointOf } from './point-of'

/** Where the points of a scale stand, on either side of 0. */
const WORST = -4
const STRONG = 3
const PLAIN = 2
const WEAK = 1

interface Language {
  /** How much each word before or behind another one makes of it. */
  degrees: readonly (readonly [word: string, degree: number])[]
  middle: readonly string[]
  pairs: readonly (readonly [low: readonly string[], high: readonly string[]])[]
  worst: readonly string[]
}

const wordsOf = (text: string): readonly string[] => text.split('|').map(pointOf)

const languageOf = ([
  strong,
  weak,
  middle,
  pairs,
  worst,
]: (typeof OPPOSITES)[number]): Language => ({
  degrees: [
    ...wordsOf(strong).map((word) => [word, STRONG] as const),
    ...wordsOf(weak).map((word) => [word, WEAK] as const),
  ].sort(([a], [b]) => b.length - a.length),
  middle: wordsOf(middle),
  pairs: pairs.split(', ').map((pair) => {
    const [low = '', high = ''] = pair.split('/')
    return [wordsOf(low), wordsOf(high)] as const
  }),
  worst: wordsOf(worst),
})

/** `трудно` and `трудный` begin alike. */
const LONGEST_ENDING = 5
const WITHOUT_ENDINGS = 3
/** What follows its neighbour without a blank */
const IS_JOINED =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hebrew}\p{Script=Thai}]/u

const isFormOf = (word: string, stem: string): boolean =>
  word === stem ||
  (stem.length >= WITHOUT_ENDINGS &&
    word.startsWith(stem) &&
    word.length <= stem.length + LONGEST_ENDING &&
    !word.includes(' ', stem.length))

const isOneOf = (word: string, stems: readonly string[]): boolean =>
  stems.some((stem) => isFormOf(word, stem))

/** `Inedible`, `Only fit for the bin` */
const isWorst = (answer: string, { worst }: Language): boolean =>
  worst.some((word) =>
    IS_JOINED.test(word) ? answer.includes(word) : ` ${answer}`.includes(` ${word}`),
  )

const isStrong = (answer: string, language: Language): boolean =>
  isWorst(answer, language) ||
  language.degrees.some(
    ([word, degree]) => degree === STRONG && (answer.startsWith(word) || answer.endsWith(word)),
  )

/** What is left of `very easy`, and how much `very` makes of it. */
function* partsOf(
  answer: string,
  { degrees }: Language,
): Generator<[word: string, degree: number]> {
  // What follows its neighbour without a blank would count as an ending.
  if (!IS_JOINED.test(answer)) yield [answer, PLAIN]
  for (const [word, degree] of degrees) {
    if (answer === word) yield ['', degree] // "Definitely" is a yes.
    const blank = IS_JOINED.test(word) ? '' : ' '
    const rests = [
      answer.startsWith(word + blank) ? answer.slice(word.length).trim() : '',
      answer.endsWith(blank + word) ? answer.slice(0, -word.length).trim() : '',
    ]
    for (const rest of rests.filter(Boolean)) {
      yield [rest, degree]
      // `a bit too expensive`
      for (const [second, its] of degrees)
        if (rest.startsWith(`${second} `))
          yield [rest.slice(second.length + 1), Math.min(degree, its)]
    }
  }
  yield [answer, PLAIN]
}

/** Below 0 for the low side, above for the high one; null for what is no point between these two. */
function placeOf(
  answer: string,
  language: Language,
  [low, high]: Language['pairs'][number],
): number | null {
  if (isOneOf(answer, language.middle)) return 0
  if (isWorst(answer, language)) return WORST
  for (const [word, degree] of partsOf(answer, language)) {
    if (isOneOf(word, low)) return -degree
    if (isOneOf(word, high)) return degree
  }
  const words = answer.split(/[\s/]+/)
  const names = (stems: readonly string[]) => words.some((word) => isOneOf(word, stems))
  // `Neither easy nor difficult`
  return names(low) && names(high.filter(Boolean)) ? 0 : null
}

/** `I never bought any`, `Habe ich nicht probiert`: no point of a scale, whatever place is free */
const DENIES =
  /(?<!\p{L})(?:not|never|no|none|\p{L}+n't|nicht|nie|keine?n?|pas|jamais|nunca|nada|non|mai|niet|nooit|geen|inte|aldrig|ikke|aldri|ingen?|en|ei|nie|nigdy|ne|nikdy|nikad|nem|soha|nu|hic|yok|δεν|οχι|ποτε|не|ни|нет|никогда|ніколи|لم|لا|לא|khong|chua|tidak|belum)(?!\p{L})|ない|なかった|没|未|지 않|안 |없/u

/** The only place that the others leave for an answer in words of its own; null where there is none. */
function placeLeft(places: readonly number[]): number | null {
  const below = places.filter((place) => place < 0).length
  const above = places.length - below
  if (below !== 2 || places.includes(0)) return null
  // `Just right`, `Lagom`
  if (above === 2) return 0
  // `Only fit for the bin, A bit limp, Pretty fresh, As if just picked`
  return above === 1 && places.includes(WORST) ? STRONG : null
}

let languages: readonly Language[] | undefined

/**
 * The answers from low to high where all lie between the same two opposites; null for others. "No, maybe, yes" alone
 * is no scale: some must say how much. They are as `pointOf` gives them.
 */
export function byOpposites(answers: readonly string[]): readonly string[] | null {
  if (answers.length < 3) return null
  languages ??= OPPOSITES.map(languageOf)
  for (const language of languages) {
    // Most columns have other answers, and there may be thousands.
    if (!answers.some((answer) => isStrong(answer, language))) continue
    for (const pair of language.pairs) {
      const places = new Map(answers.map((answer) => [answer, placeOf(answer, language, pair)]))
      const [unknown, ...others] = answers.filter((answer) => places.get(answer) === null)
      if (
        unknown !== undefined &&
        others.length === 0 &&
        !isNoAnswer(unknown) &&
        !DENIES.test(unknown)
      )
        places.set(unknown, placeLeft([...places.values()].filter((place) => place !== null)))
      const found = [...places.values()]
      const isTold = found.some((place) => Math.abs(place ?? 0) >= STRONG)
      const hasBoth = found.some((place) => place! < 0) && found.some((place) => place! > 0)
      if (found.includes(null) || !isTold || !hasBoth || new Set(found).size < answers.length)
        continue
      return [...answers].sort((a, b) => places.get(a)! - places.get(b)!)
    }
  }
  return null
}
