import { asianWords, BEYOND_LATIN, LETTER, WIDE_SIGN } from './asian-words'
import { oddsOfThaiBlank } from './thai-words'

const THAI = String.raw`(?!\p{M})\p{Script=Thai}`
const APART = new RegExp(`(?<=${LETTER}) (?=${LETTER})|(?<=\\p{Script=Thai}) (?=${THAI})`, 'gu')
const TOGETHER = new RegExp(`${LETTER}(?=${LETTER})|\\p{Script=Thai}(?=${THAI})`, 'gu')
/** Beside those, figures, quotes and other letters stand apart, too. */
const BESIDE_OTHER = new RegExp(
  `(?<=${LETTER}) (?=[\\dA-Za-z“”])(?!\\S+(?:@|[a-z]:))|(?<=[\\dA-Za-z%“”])(?<!(?:@|[a-z]:)\\S+) (?=${LETTER})`,
  'gu',
)
/** Also beside an address, which may have typed blanks elsewhere. */
const BESIDE_STOP = new RegExp(
  `(?<=${LETTER}|\\p{Script=Thai}) (?=[?!:;])| (?=${WIDE_SIGN})|(?<=${WIDE_SIGN}) `,
  'gu',
)
/** No Thai word ends with these: they stand before the letter that they are spoken behind. */
const BEHIND_VOWEL = /(?<=[เ-ไ]) (?=\p{Script=Thai})/gu

const THAI_BLANK = /(?<=\p{Script=Thai}) (?=\p{Script=Thai})/gu
const SHORT_WORDS = /(?:\p{Script=Thai}{1,9} ){3}/u
/** What people type there is likelier on average, even in talk of single words. */
const HARDLY = -2

/** In a narrow cell, XeTeX stretches a line of Thai between all its words, also where nobody types a blank. */
function withoutBlanksOfWords(text: string): string {
  if (!SHORT_WORDS.test(text)) return text
  const parts = text.split(THAI_BLANK)
  const words = parts.map((part) => Array.from(asianWords(part), ({ segment }) => segment))
  const odds = words.slice(1).map(([next], at) => oddsOfThaiBlank(words[at]!.at(-1)!, next!))
  const areWords = words.flat().length < parts.length + 2
  if (!areWords || odds.reduce((sum, each) => sum + each, 0) > HARDLY * odds.length) return text
  return parts.map((part, at) => (odds[at - 1]! > 1 ? ` ${part}` : part)).join('')
}

/** A justified line of few words is stretched between its letters, which look like words then. */
export function withoutStretching(text: string): string {
  if (!BEYOND_LATIN.test(text)) return text
  const apart = text.match(APART)?.length ?? 0
  const isStretched = apart > (text.match(TOGETHER)?.length ?? 0)
  return isStretched
    ? text.replace(APART, '').replace(BESIDE_OTHER, '').replace(BESIDE_STOP, '')
    : withoutBlanksOfWords(text).replace(BEHIND_VOWEL, '')
}
