import { isMoney } from '../numbers/known-units'
import { beginsAsName } from './first-names'
import { leadsToNumber, ofThing, wishIn } from './phone-words'

/** Digits that blanks and signs may part, as far as they belong together. */
const FIGURES = /(?:\+ ?)?\(?\d(?:(?:[ \u00a0()/-]{0,3}|\.)\d){6,}/g
const FEWEST = 7
/** With a country's code, and without the + before it. */
const MOST = 15
const MOST_AT_HOME = 13

/**
 * What else has figures, and is written as no phone number is. It stands beside one, too:
 * `0170 1234567 12.05.2024`.
 */
const OTHERS = new RegExp(
  `(?<!\\d[-./:,]?|\\+)(?:${[
    // `14.05.2026`, `2026-03-02`, `2026. 05. 14`, `01/2024`
    '\\d{1,2}([./-]) ?\\d{1,2}\\1 ?(?:19|20)\\d\\d',
    '(?:19|20)\\d\\d([./-]) ?(?:0?[1-9]|1[0-2])\\2 ?[0-3]?\\d',
    '(?:0?[1-9]|1[0-2])[./](?:19|20)\\d\\d',
    // `2024-2025`, `2026/27`, `2019, 2021, 2023`
    '(?:19|20)\\d\\d(?: ?[-–/] ?(?:19|20)\\d\\d|/\\d\\d|(?:, ?(?:19|20)\\d\\d)+)',
    // `10:15`, `08.30`, `08-12 13-17`
    '(?:[01]?\\d|2[0-4])[:.][0-5]\\d',
    '(?:(?:0?\\d|1\\d|2[0-4])-(?:1\\d|2[0-4])[ ,]+)+(?:0?\\d|1\\d|2[0-4])-(?:1\\d|2[0-4])',
    // `1920x1080`, `3:0`, `24/7`
    '(?:0|[1-9]\\d{0,4})(?: ?[x×] ?|:)(?:0|[1-9]\\d{0,4})|\\d{1,2}/\\d{1,2}',
    // `1.299,-`, `2,5`, `3.000.000`, `1 250 000`, `0.1234567`, `52.5200, 13.4050`
    '\\d{1,3}(?:\\.\\d{3})*,(?:\\d{1,2}|-)|\\d{1,3}(?:\\.\\d{3})*\\.000|[1-9] \\d{3} 000',
    '0\\.\\d+|\\d{1,3}\\.\\d{3,}, ?-?\\d{1,3}\\.\\d{3,}',
    // `400 000 - 799 999`
    '[1-9][\\d .,\\u00a0\\u202f]*00[01]? ?[-–—] ?[1-9][\\d .,\\u00a0\\u202f]*(?:99|00)',
    // `100-200-300`, `45000-55000`, `12345 km`
    '[1-9]\\d?00(?:-[1-9]\\d?00)+|[1-9]\\d{1,3}000 ?- ?[1-9]\\d{1,3}000',
    '\\d{1,5} ?(?:[%°]|(?:km|kg|cm|mm|ml|min|MB|GB|px)(?!\\p{L}))',
  ].join('|')})(?![-./:,]?\\d)`,
  'gu',
)
const withoutOthers = (answer: string): string =>
  answer.replace(OTHERS, (other) => '!'.repeat(other.length))

/** `1234567890`, `11111111`, `20260312`, `978…` of a book */
const MADE_UP = /^(?:0?12345678\d*|(\d)\1+|20[0-2]\d[01]\d[0-3]\d|97[89]\d{10})$/

/** What is written without blanks, or with a word's ending behind: `电话138…`, `010-1234-5678로`, `ל-050…` */
const LETTER = /[\p{Lu}\p{Ll}\d_@#]/u

/** `SKU-0123456`, `10:15`, but `Tel:0170` */
const isWithinCode = (before: string, behind: string): boolean =>
  LETTER.test(before.slice(-1)) ||
  /(?:\d[.,:/-]|[\p{Lu}\p{Ll}][/-])$/u.test(before) ||
  LETTER.test(behind.charAt(0)) ||
  /^[.,:]\d/.test(behind)

const isPrice = (before: string, behind: string): boolean => {
  const [unit = ''] = /^ ?[^\s\d.,;!?)]+/u.exec(behind) ?? []
  return isMoney(`1 ${unit.trim()}`) || /\p{Sc} ?$/u.test(before)
}

/** `+49 170…`, `0170…`, `(206) 555-0134`, `8 (916) 123-45-18`, `8 5 262 0045`, `139 1234 5642`: nothing else does so. */
const BEGINS_AS_PHONE =
  /^(?:\+|\(?0|\(\d{3}\) ?\d{3}-\d{4}|8[ -](?:\(?9\d\d\)?[ -]\d{3}[ -]\d\d|\(?5\)? \d{3} ?\d{4}$)|1[3-9]\d[ -]\d{4}[ -]\d{4}$)/

/** `1 200 300`, `350.120` */
const AMOUNT = /^\d{1,3}(?:[ \u00a0.]\d{3})*$/
/** `688 423 000`, `45000000`: an amount, unless somebody asks to be called there. */
const ROUND = /^\d+000$|\D000$/
const SHORT = /^\d{4}$/
const YEAR = /^(?:19|20)\d\d$/

const toNumber = (text: string): number => Number(text.replace(/\D/g, ''))

/** `10 000 - 20 000`; in `1200-1500` both are as long as the halves of a phone number. */
function isRange(figures: string, amount: RegExp): boolean {
  const [from = '', to = '', ...others] = figures.split(/ ?- ?/)
  const areAmounts = others.length === 0 && amount.test(from) && amount.test(to)
  return areAmounts && toNumber(from) < toNumber(to)
}

/** `10 25 40 60`, `12 13 14 15`: sizes, seats and all else that stands in a row. */
function isRow(groups: readonly string[]): boolean {
  const numbers = groups.map(Number)
  const step = numbers[1]! - numbers[0]!
  const isEven =
    (Math.abs(step) <= 10 || step % 10 === 0) &&
    numbers.every((number, at) => at === 0 || number - numbers[at - 1]! === step)
  const isRound =
    numbers.every((number, at) => at === 0 || number > numbers[at - 1]!) &&
    groups.every((group) => (group.length > 2 ? /0$/ : /[05]$/).test(group))
  return groups.length > 2 && (isEven || isRound)
}

/** `13432-2000` is a standard or a file of that year. */
const hasYear = (groups: readonly string[]): boolean =>
  YEAR.test(groups[0]!) ||
  (groups.length === 2 && YEAR.test(groups[1]!)) ||
  (groups.join('').length < 9 && groups.some((group) => YEAR.test(group)))

/** `206.555.0134`, `347/1234567`, `30/707-6647` */
const WITH_SIGNS = /^(?:\(?\d{3}\)?\.? ?\d{3}[.-]\d{4}|\d{3,4}\/\d{6,7}|\d\d\/\d{3}-?\d{4})$/

/** How numbers are grouped that begin with neither + nor 0: `347 12 34 558`, `(555) 123-4567`, `7270 9442`. */
function isGroupedAsPhone(figures: string, [first = '', ...others]: readonly string[]): boolean {
  if (/[./]/.test(figures) && !WITH_SIGNS.test(figures)) return false
  if (others.some((group) => group.length === 1)) return false
  if (first.length === 1 && !/^[16-9]$/.test(first)) return false
  return !isRange(figures, AMOUNT)
}

/** `555-0134`, as people write it who live there */
const LOCAL = /^\d{3}[ -]\d{4}$/

/** What has as many digits and is grouped alike. */
const isListOrAmount = (figures: string, groups: readonly string[]): boolean =>
  (AMOUNT.test(figures) && (groups.length !== 3 || groups[0]!.length < 3)) ||
  (ROUND.test(figures) && groups.length === 1) ||
  isRange(figures, SHORT) ||
  isRow(groups)

/** `It was fine. 2012 3453`, `Anna, 2012 3453`: what stands by itself is about nothing else. */
const ENDS = /(?:^|[^\p{L}\p{M}\p{N}\s%"»”])[ \n]*$/u
const BEGINS = /^[ .!?。\n]*$/
const LAST_NAME = /(?<!\p{L})(\p{Lu}[\p{L}\p{M}'’-]+(?: \p{Lu}[\p{L}\p{M}'’-]+)?) $/u
/** `Anna 691 2345`, `Thanks for the order Anna Berg 691 2345` */
const endsInName = (before: string): boolean => beginsAsName(LAST_NAME.exec(before)?.[1] ?? '')

/** `333 4567891`, as no amount or order is grouped, and what begins as each mobile number of its country */
const MOBILE =
  /(?<!\d)\d{2,3} \d{7,8}$|\p{Script=Han}[：:， ]{0,2}1[3-9]\d ?\d{4} ?\d{4}$|\p{Script=Greek}:? 69\d{8}$|\p{Script=Cyrillic}:? 89\d{9}$/u

const isGrouped = (groups: readonly string[]): boolean =>
  groups.map(({ length }) => length).join() === '2,3,3'

/** `maybe` where only whoever reads it knows, as in `The chair 402 758 331 wobbles`. */
export type Certainty = 'surely' | 'maybe' | null

function certaintyOf(
  answer: string,
  figures: string,
  at: number,
  wish: ReturnType<typeof wishIn>,
): Certainty {
  const before = answer.slice(Math.max(0, at - 40), at)
  const behind = answer.slice(at + figures.length, at + figures.length + 20)
  const groups = figures.match(/\d+/g) ?? []
  const { length } = groups.join('')
  if (length < FEWEST || length > MOST) return null
  if (MADE_UP.test(figures) || isWithinCode(before, behind)) return null

  const isNamed = endsInName(before)
  const thing = isNamed ? null : ofThing(before, behind, wish)
  if (BEGINS_AS_PHONE.test(figures))
    return length > 8 && !(thing === 'named' && /^\(?0/.test(figures)) ? 'surely' : null

  if (thing || length > MOST_AT_HOME || isPrice(before, behind)) return null
  if (!isGroupedAsPhone(figures, groups)) return null
  if (wish) return groups.length > 1 || length > 7 ? 'surely' : null
  const isTold = leadsToNumber(before) || ((isNamed || ENDS.test(before)) && BEGINS.test(behind))
  if (length < 8) return isTold && LOCAL.test(figures) ? 'maybe' : null
  if (WITH_SIGNS.test(figures) || MOBILE.test(before + figures)) return 'surely'
  // `Nobody answers. 67 386 748`
  const mayBeAmount = isListOrAmount(figures, groups)
  if (mayBeAmount)
    return isTold && /\p{L}/u.test(before) && isGrouped(groups) && !ROUND.test(figures)
      ? 'maybe'
      : null
  if (hasYear(groups)) return isTold ? 'maybe' : null
  return isTold && !ROUND.test(figures) ? 'surely' : 'maybe'
}

/** `627 994 227`, `206-555-0134`, `20 12 34 53`, `8 916 123-45-18` or `333 4567891` among other figures */
const GROUPED =
  /^(?:\d{3}[ -]\d{3}[ -]\d{3,4}|\d\d(?: \d\d){3}|8 \d{3} \d{3}(?:[ -]\d\d){2}|\d{2,3} \d{7,8}|\d{8,11})$/

/** What stands between blanks in long figures, alone and with its neighbours: `0171 2345678 0341 223344`. */
function* partsOf(figures: string): Generator<[part: string, at: number]> {
  const pieces = [...figures.matchAll(/[^ \u00a0]*\d[^ \u00a0]*/g)]
  for (const [from, { index }] of pieces.entries())
    for (const last of pieces.slice(from, from + MOST)) {
      const part = figures.slice(index, last.index + last[0].length)
      if (part.length > 2 * MOST) break
      if (part !== figures) yield [part, index]
    }
}

/**
 * Whether a phone number stands in what somebody told. Each country groups them in its own way, so what
 * counts is how many digits there are, and that they are no amount, date, range or order.
 */
export function phoneWithin(answer: string): Certainty {
  const text = withoutOthers(answer)
  let found: Certainty = null
  let wish: ReturnType<typeof wishIn> | undefined
  for (const { 0: figures, index } of text.matchAll(FIGURES)) {
    // Looked for once: an answer may fill a file.
    if (wish === undefined) wish = wishIn(answer)
    const certainty = certaintyOf(text, figures, index, wish)
    if (certainty === 'surely') return certainty
    for (const [part, inside] of partsOf(figures)) {
      const isPhone = BEGINS_AS_PHONE.test(part) || (wish !== null && GROUPED.test(part))
      if (isPhone && certaintyOf(text, part, index + inside, wish) === 'surely') return 'surely'
    }
    found ??= certainty
  }
  return found
}
