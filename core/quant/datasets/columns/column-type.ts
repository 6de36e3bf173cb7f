import { headerKey, listed } from '../../model/answers'
import type { VariableType } from '../../model/dataset-records'
import { isDate } from '../numbers/dates'
import { ASKS_HOW_MANY } from '../numbers/how-many'
import { areMeasures, knownUnitsOf } from '../numbers/known-units'
import { namesByNumber } from '../numbers/numbered-things'
import { isNumber } from '../numbers/numbers'
import { scalePointIn } from '../options/option-order'
import { separatorOf } from '../options/option-separator'
import { areListedNames } from '../private/column-of-names'
import { scalesWith } from '../scales/ready-made'
import { areOwnWords } from './own-words'

/** Facts about the response itself, which survey tools put before the answers. */
const METADATA: ReadonlySet<string> = new Set(
  listed(
    'start date, startdate, end date, enddate, recorded date, recordeddate, submitted, submitted at, submission, submission date, submission time, timestamp, date submitted, status, progress, duration, duration (in seconds), finished, distribution channel, distributionchannel, user language, userlanguage, q recaptcha score, qrecaptcha score, q recaptchascore, qrecaptchascore, network id, networkid, browser, user agent, useragent, device, operating system, operatingsystem, token, collector, completion time, seed, zufallsstartwert, startwert, tête de série, graine, response type, start date (utc), stage date (utc), submit date (utc), last page, lastpage, start language, startlanguage, submitdate',
  ),
)

/** `seed. Seed`, `lastpage. Letzte Seite`: a platform's own code, with its name in any language */
const CODED_METADATA = /^(?:seed|submitdate|startdate|datestamp|lastpage|startlanguage)\. /

export const tellsOfResponse = (header: string): boolean =>
  METADATA.has(headerKey(header)) || CODED_METADATA.test(header)

const IDENTIFIER =
  /^id$|^id |[ -]id$|identifier|^#$|^(?:lfd )?nro?$|^no?$|^n? ?[°º№]$|^l ?p$|^(?:poř )?č$|^sorszám$|^م$|^№ п\/п$|^α\/α$|^sıra(?: no)?$|^番号$|^序号$|^번호$/

/** Small whole numbers under such a header are counted, not points on a scale. */
const COUNTED =
  /(?<!\p{L})(?:ages?|numbers?|counts?|times|years?|minutes|(?<!opening )hours|price|amount|salary|income|alter|jahre|minuten|stunden|âge|années|heures|prix|montant|salaire|revenu)(?!\p{L})|preis|betrag|(?<!ab)gehalt(?!en)|einkommen/u

/** "How satisfied are you with the price?" counts nothing, nor does "Price (1–5)". */
const RATED =
  /(?<!\p{L})(?:rate|rating|how (?:satisfied|easy|hard|difficult|likely|important|fair|reasonable|useful|clear|happy|well|good|bad)|wie (?:wichtig|einfach|leicht|schwierig|fair|angemessen))(?!\p{L})|zufrieden|bewert|satisf|(?<!\d)[01] ?(?:= ?\p{L}|(?:[-–—]|to|bis|à) ?(?:5|7|10)(?! ?[\p{L}\d]))/u
const isCounted = (key: string): boolean => COUNTED.test(key) || ASKS_HOW_MANY.test(key)

/** `00123` names something; as a number it would lose its zeros. */
const CODE = /^0\d/

/** Nobody is offered more lengths of time to choose from. */
const MOST_LENGTHS = 11

/** So many answers aren't 1, 2, 3 … by chance. */
const ENOUGH_TO_RUN = 5

/** As programs that count from 0 write the numbers of their rows. */
const NAMELESS = /^(?:column|unnamed:|index)(?: \d+)?$/

/** Whether each is one more than the last, as where somebody numbered the rows: `1`, `2` or `P01`, `P02`. */
function isRunning(answers: readonly string[]): boolean {
  const [, letters = '', first = ''] = /^(\p{L}{0,3}[-_ ]?)(\d{1,9})$/u.exec(answers[0] ?? '') ?? []
  const numberAt = (at: number) => String(Number(first) + at).padStart(first.length, '0')
  return (
    answers.length >= ENOUGH_TO_RUN &&
    first !== '' &&
    (letters !== '' || !CODE.test(first)) &&
    answers.every((answer, at) => answer === letters + numberAt(at))
  )
}

/** `why?` of `why?/price` and of `why? [price]`, where each option has a column. */
const questionIn = (key: string): string => /^[^?]+\?(?=.)/.exec(key)?.[0] ?? key

/** Null for numbers that name something, as those of rooms do, and for lengths of time to choose from. */
function typeOfNumbers(
  header: string,
  points: readonly number[],
  answers: readonly string[],
  distinct: ReadonlySet<string>,
): 'ordinal' | 'numeric' | null {
  const key = headerKey(header)
  if (IDENTIFIER.test(key) || namesByNumber(header, points)) return null
  const isPoint = (n: number) => Number.isInteger(n) && n >= 0 && n <= 10
  const areCounted = [...distinct].every((answer) => !isNumber(answer))
  const hasSlash = [...distinct].some((answer) => answer.includes('/')) // `8/10` beside 7
  const isPlain = knownUnitsOf(distinct).size === 0 && !areCounted && !hasSlash
  // 1 says that an option was chosen, which may be called "Hours".
  const asked = points.every((point) => point === 0 || point === 1) ? questionIn(key) : key
  if (
    isPlain &&
    points.length <= 11 &&
    points.every(isPoint) &&
    (!isCounted(asked) || RATED.test(asked.split(ASKS_HOW_MANY, 1)[0]!))
  )
    return 'ordinal'
  const isOffered =
    !ASKS_HOW_MANY.test(asked) &&
    points.length <= Math.min(MOST_LENGTHS, answers.length / 2) &&
    points.every(Number.isInteger) &&
    (areCounted || areMeasures(distinct))
  return isOffered || answers.some((answer) => CODE.test(answer)) ? null : 'numeric'
}

/** `1 - Poor` and `2 - Fair`, but not `1 - Oslo` */
function haveWordedPoints(answers: readonly string[]): boolean {
  const words = answers.flatMap((answer) => scalePointIn(answer)?.label ?? [])
  return words.length === answers.length && scalesWith(words).length > 0
}

/** `distinct` are the different answers after `norm`; `rows` counts the blank ones too. */
export function columnTypeOf(
  header: string,
  answers: readonly string[],
  distinct: ReadonlySet<string>,
  rows: number,
  numbers: readonly number[] | null,
  facts: Parameters<typeof separatorOf>[2],
): VariableType {
  const key = headerKey(header)
  if (tellsOfResponse(header)) return 'metadata'
  if (answers.length === 0) return 'text'
  if (IDENTIFIER.test(key) && distinct.size === answers.length) return 'id'
  if (isRunning(answers) && (answers[0] !== '0' || NAMELESS.test(key))) return 'id'
  if (answers.every(isDate)) return 'date'
  if (scalesWith([...distinct]).length > 0 || haveWordedPoints([...distinct])) return 'ordinal'
  const counted = numbers && typeOfNumbers(header, numbers, answers, distinct)
  if (counted) return counted
  if (areListedNames(answers)) return 'text'
  if (separatorOf(answers, distinct, facts)) return 'multiple'
  if (areOwnWords(answers, distinct, rows)) return 'text'
  return distinct.size <= Math.max(12, rows / 2) ? 'single' : 'text'
}
