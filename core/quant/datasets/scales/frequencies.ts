import { FREQUENCY_WORDS, type FrequencyWords } from './frequency-words'
import { pointOf } from './point-of'

type Kind = keyof FrequencyWords
interface Word {
  kind: Kind
  n: number
}
type Dictionary = readonly (readonly [written: string, word: Word])[]

/** The longest come first, as a Japanese word may begin like another. */
function dictionaryOf(words: FrequencyWords): Dictionary {
  const all = (Object.entries(words) as [Kind, string][]).flatMap(([kind, text]) =>
    text.split(', ').flatMap((group) => {
      const [, n = '1', names = ''] = /^(?:(\d+) )?(.*)$/.exec(group) ?? []
      const each = names.split(' ').map((name) => pointOf(name.replaceAll('_', ' ')))
      return each.map((name) => [name, { kind, n: Number(n) }] as const)
    }),
  )
  return all.filter(([name]) => name).sort(([a], [b]) => b.length - a.length)
}

let dictionaries: readonly Dictionary[] | undefined

const NUMBER = /^(\d+)(?: ?[-~～〜/] ?(\d+))?/
const BETWEEN = /^[\s.'()/+-]+/
const LETTER = /^\p{L}/u
/** Japanese, Chinese, Korean and Thai words may follow each other without a blank. */
const WITHOUT_BLANKS =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}\p{Script=Thai}]/u

/** The words of an answer, or null where one is none of these. */
function wordsIn(answer: string, dictionary: Dictionary): Word[] | null {
  const found: Word[] = []
  for (let rest = answer; rest; ) {
    const blank = BETWEEN.exec(rest)?.[0]
    if (blank) {
      rest = rest.slice(blank.length)
      continue
    }
    const isWhole = (name: string) =>
      WITHOUT_BLANKS.test(name) || !LETTER.test(rest.slice(name.length))
    const [name, word] = dictionary.find(([each]) => rest.startsWith(each) && isWhole(each)) ?? []
    const [digits, from, to = from] = NUMBER.exec(rest) ?? []
    if (word) found.push(word)
    else if (digits) found.push({ kind: 'counts', n: (Number(from) + Number(to)) / 2 })
    else return null
    rest = rest.slice((name ?? digits ?? '').length)
  }
  return found
}

/** `3 times`, `5 Mal`: numbers, of which one wants the mean. */
const COUNTED = /^\d+ ?\p{L}+$/u
/** `1920x1080` */
const MEASURED = /\d ?[x×] ?\d/
/** `4 - Once a week`, `Once a week (4)`: a point with its number, which isn't how often */
const POINT = /^\d\d? ?[-–=:.)] ?\p{L}|\p{L} ?\(\d\d?\)$/u

/** "Less often" comes behind "never", and "more often" behind all others. */
const SELDOM = 0.01
const MOST_OFTEN = 10_000
const A_DAY = 365

/** How often a year; null where an answer says nothing of it, as "2 weeks". */
function rateOf(answer: string, dictionary: Dictionary): number | null {
  const words = wordsIn(answer, dictionary)
  if (!words) return null
  const numbersOf = (...kinds: Kind[]) =>
    words.flatMap(({ kind, n }) => (kinds.includes(kind) ? n : []))
  const has = (...kinds: Kind[]) => numbersOf(...kinds).length > 0
  if (has('never')) return has('times') ? null : has('seldom') ? SELDOM / 2 : 0
  const [first, within, ...others] = new Set(numbersOf('adverbs', 'periods'))
  // `3–4 days a week`, but not `2 weeks a year`
  const areDays = first === A_DAY || within === A_DAY
  if (others.length > 0 || (within && !(areDays && has('counts')))) return null
  const period = within ? Math.min(first!, within) : first
  if (!period && !has('times', 'counts'))
    return has('seldom', 'less') ? SELDOM : has('more') ? MOST_OFTEN : null
  if (!within && !has('adverbs', 'times', 'every')) return null

  const counts = numbersOf('counts', 'times').filter((n) => n !== 1)
  const count = counts.length > 0 ? counts.reduce((sum, n) => sum + n, 0) / counts.length : 1
  const isEvery = has('every') && !has('times') // every two weeks
  const beside = has('less', 'seldom') ? 0.6 : has('more') ? 1.4 : has('nearly') ? 0.9 : 1
  return (period ?? 1) * (isEvery ? 1 / count : count) * beside
}

/**
 * The answers from low to high where each says how often something happens: `Never`, `1–2 times a month`,
 * `Weekly`; null for others. They are as `pointOf` gives them.
 */
export function byFrequency(answers: readonly string[]): readonly string[] | null {
  const tellsNothing = (answer: string) =>
    COUNTED.test(answer) || MEASURED.test(answer) || POINT.test(answer)
  if (answers.every(tellsNothing)) return null
  dictionaries ??= FREQUENCY_WORDS.map(dictionaryOf)
  for (const dictionary of dictionaries) {
    const rates = new Map<string, number>()
    for (const answer of answers) {
      const rate = rateOf(answer, dictionary)
      if (rate === null) break
      rates.set(answer, rate)
    }
    const different = new Set(rates.values())
    const isTold = [...different].some((rate) => rate > SELDOM && rate < MOST_OFTEN)
    if (different.size === answers.length && isTold)
      return [...answers].sort((a, b) => rates.get(a)! - rates.get(b)!)
  }
  return null
}
