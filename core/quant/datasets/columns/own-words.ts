import { norm } from '../../model/answers'

/** As of countries: up to so many, options may well be chosen once each. */
const LONG_LIST = 50

/** Where so many are whole sentences and the same few come again and again, a form offered them. */
const ENOUGH_LONG = 10

/**
 * Whether people wrote these answers themselves, and chose none. `distinct` are the different ones after `norm`;
 * `rows` counts the blank ones too.
 */
export function areOwnWords(
  answers: readonly string[],
  distinct: ReadonlySet<string>,
  rows: number,
): boolean {
  const long = answers.filter(({ length }) => length > 40)
  const areChosen = long.length >= ENOUGH_LONG && new Set(long).size <= long.length / 4
  const areSentences = long.length > 0.3 * answers.length && !areChosen
  const isVaried = distinct.size > 20 && distinct.size > 0.6 * answers.length
  return (
    areSentences ||
    isVaried ||
    isMostlyOwn(answers, distinct) ||
    arePhrasesOfFew(answers, distinct, rows)
  )
}

/** Many write "No" where others have something to tell: most texts are one respondent's own. */
function isMostlyOwn(answers: readonly string[], distinct: ReadonlySet<string>): boolean {
  if (distinct.size <= LONG_LIST) return false
  const own = new Set<string>()
  const shared = new Set<string>()
  for (const answer of answers) {
    const form = norm(answer)
    if (own.has(form)) shared.add(form)
    else own.add(form)
  }
  return shared.size < distinct.size / 2
}

/** `Longer opening hours`, `特になしです。`, `Fine.` */
const PHRASE =
  /\S\s+\S+\s+\S|\S\n|[.!?。！？]$|[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]{8}/u

/** Where so many left it out, it is what people may write and not what they choose. */
const MOST_OF_OPEN = 0.8

/** Whether hardly any of a few respondents say the same, and most say more than a word or two. */
const arePhrasesOfFew = (
  answers: readonly string[],
  distinct: ReadonlySet<string>,
  rows: number,
): boolean =>
  (distinct.size > 5 ||
    (distinct.size === answers.length && answers.length <= MOST_OF_OPEN * rows)) &&
  distinct.size >= 0.75 * answers.length &&
  answers.filter((answer) => PHRASE.test(answer)).length >= answers.length / 2
