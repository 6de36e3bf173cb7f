import { headerKey, norm, withoutNumbering } from '../../model/answers'
import { saysNothing } from '../../model/missing-answers'
import {
  asksForFavourite,
  asksNameOfThing,
  asksWho,
  mayAskName,
  NAMES,
} from '../../model/personal-headers'
import { beginAsEastAsianNames } from './east-asian-names'
import { beginsAsName } from './first-names'

/** `Q7`, `Frage 3`, `V12_1`, `Column 4` */
const SAYS_NOTHING =
  /^(?:q|question|frage|var|variable|v|column|col|spalte|colonne|field|feld|champ|item|text|answer|antwort|réponse|response)?(?:[ -]?\d+)*(?:[ -]text)?$|^(?:[a-z]{1,3}\d+)+$/

/** Two or three words in capitals, as `Ana Silva` and `Vincent van Gogh`. */
const FULL_NAME =
  /^\p{Lu}[\p{L}\p{M}.'’-]*(?: (?:al|bin|da|de|del|den|der|di|du|el|la|le|van|von|zu))*(?: \p{Lu}[\p{L}\p{M}.'’-]*){1,2}$/u

/** `Ana`, `Ana Silva` */
const CAPITALISED = /^\p{Lu}[\p{L}\p{M}.'’-]*(?: [\p{L}\p{M}.'’-]+){0,3}$/u

/** A Turkish "Ad" asks for a name, an English one for none. */
const mayAskWho = (text: string): boolean =>
  headerKey(withoutNumbering(text)) === 'ad' || asksWho(text)

/** `田中さん`, `김민수 님` */
const TITLE = / ?(?:さん|様|氏|先生|님|씨|女士)$/u

/** Family names come first there, and most people have one of these. */
const VIETNAMESE =
  /^(?:nguyễn|trần|lê|phạm|hoàng|huỳnh|phan|vũ|võ|đặng|bùi|đỗ|hồ|ngô|dương|lý) \p{L}+(?: \p{L}+){0,2}$/iu

/** `Marika at the desk was great.` */
const SENTENCE = / \p{Ll}.* .*[.!?…]$/u

/** So many different answers are no question's options. */
const MANY = 20
/** So many tell what the others are. */
const ENOUGH = 200

/**
 * Whether a column seems to hold people's names though its header doesn't ask for them outright.
 * Only a guess, and so for imports alone: cities and job titles look the same.
 */
export function namesIn(
  header: string,
  question: string,
  answers: readonly string[],
  distinct: ReadonlySet<string>,
): string | null {
  if (distinct.size === 0) return null
  const texts = [header, question]
  if (texts.some((text) => asksForFavourite(text) || asksNameOfThing(text))) return null
  const isAsked = texts.some(mayAskName)
  const isOpen = distinct.size >= Math.min(answers.length / 2, MANY)
  const some = [...distinct].slice(0, ENOUGH)
  const isName = (answer: string) =>
    (beginsAsName(answer) && !SENTENCE.test(answer)) || VIETNAMESE.test(answer)
  const areKnown = some.filter(isName).length >= some.length / 2
  if (areKnown && (isAsked || isOpen || texts.some(mayAskWho))) return NAMES
  const share = (test: (answer: string) => boolean) => answers.filter(test).length / answers.length
  if (isAsked && isOpen && share((answer) => CAPITALISED.test(answer)) >= 0.8) return NAMES
  const isNearlyUnique = distinct.size >= 0.9 * answers.length
  if (!isNearlyUnique || !texts.every((text) => SAYS_NOTHING.test(headerKey(text)))) return null
  return share((answer) => FULL_NAME.test(answer)) >= 0.8 ? NAMES : null
}

/** `Ana Silva`, `王伟`, `Oslo`: up to four words, or two of Korean, the first of which doesn't begin small. */
const CALLS_SOMETHING =
  /^(?!.$|\p{Script=Hangul}+ \S+ )[^\p{Ll}\P{L}][\p{L}\p{M}.'’-]*(?:[ ・·][\p{L}\p{M}.'’-]+){0,3}$/u

/** `Smith, Anna`, `van den Berg, Noor`: nobody chooses two options every time. */
const LAST_FIRST = /^(?:\p{Ll}{1,4} ){0,3}\p{Lu}[^,;]*, \p{Lu}[^,;]*$/u
const ENOUGH_LISTED = 5

/** The same in writings without capitals, as Arabic: those are options where they come again. */
const LAST_FIRST_PLAIN = /^[^,،;\p{Ll}\p{Lu}\d]{2,30}[,،] ?[^,،;\p{Ll}\p{Lu}\d]{2,30}$/u

/** Whether each answer is a family name with a first name behind it, as in lists of people. */
export const areListedNames = (answers: readonly string[]): boolean =>
  answers.length >= ENOUGH_LISTED &&
  (answers.every((answer) => LAST_FIRST.test(answer)) ||
    (answers.every((answer) => LAST_FIRST_PLAIN.test(answer)) &&
      new Set(answers).size >= 0.8 * answers.length))

/** `renzo rossi`: two words each time, as nobody's opinions have. */
const SMALL_NAME = /^\p{Ll}[\p{L}\p{M}'’-]+ \p{Ll}[\p{L}\p{M}'’-]+$/u
/** `lotte ten broeke`, where somebody asks who it is */
const LONG_SMALL_NAME = /^\p{Ll}[\p{L}\p{M}'’-]+(?: \p{Ll}[\p{L}\p{M}'’-]+){1,3}$/u

/** Whether people who write all small say what they are called, where nothing else is asked. */
export const areSmallNames = (
  texts: readonly string[],
  answers: readonly string[],
  distinct: ReadonlySet<string>,
): boolean =>
  answers.length >= ENOUGH_LISTED &&
  distinct.size >= 0.8 * answers.length &&
  texts.every((text) => SAYS_NOTHING.test(headerKey(text)) || asksWho(text)) &&
  answers.filter((answer) => (texts.every(asksWho) ? LONG_SMALL_NAME : SMALL_NAME).test(answer))
    .length >=
    0.9 * answers.length

/** Whether "Who …?" is answered as people are called in China, Japan and Korea, however often. */
export const sayWho = (texts: readonly string[], distinct: ReadonlySet<string>): boolean =>
  texts.some(asksWho) &&
  distinct.size > 1 &&
  beginAsEastAsianNames([...distinct].map((answer) => answer.replace(TITLE, ''))) === true

/** `anna.smith`: what many are called on a company's computers */
const LOGIN = /^\p{Ll}{2,}\.\p{Ll}{2,}$/u

/** No blanks part the words of a sentence there, and no first name is as long. */
const THAI_SENTENCE = /^\p{Script=Thai}{16}/u

/** `Too slow`, `Easy to use`: its last word begins small. */
const ENDS_SMALL = / \p{Ll}[^ ]*$/u

/**
 * Whether answers in any language could be people's names. Cities and job titles look the same;
 * where those who write several words mostly write `Too slow`, nobody was asked for a name.
 */
export function mayBeNames(
  answers: readonly string[],
  distinct: ReadonlySet<string>,
  isOpen: boolean,
): boolean {
  if (distinct.size < answers.length * (isOpen ? 0.5 : 0.8)) return false
  if (areListedNames(answers)) return true
  const some = answers.slice(0, ENOUGH)
  if (beginAsEastAsianNames(some) === false) return false
  const count = (test: (answer: string) => boolean) => some.filter(test).length
  const small = count((answer) => ENDS_SMALL.test(answer))
  if (small > 0.2 * some.length && small > count((answer) => answer.includes(' ')) / 2) return false
  const callsSomething = (answer: string) =>
    answer.length <= 40 &&
    (CALLS_SOMETHING.test(answer) || LOGIN.test(answer)) &&
    !THAI_SENTENCE.test(answer) &&
    !saysNothing(norm(answer))
  return count(callsSomething) > 0.8 * some.length
}
