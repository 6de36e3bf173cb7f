import { headerKey, isColumnCode, listed, norm } from '../../model/answers'
import type { ColumnGuess } from '../../model/dataset-import'
import type { DecimalSign, VariableType } from '../../model/dataset-records'
import {
  isMissingAnswer,
  isNoAnswer,
  MISSING_CODES,
  missingCodesAmong,
} from '../../model/missing-answers'
import { asksForContact, asksNoName, lastPartOf, NAMES } from '../../model/personal-headers'
import { isDate } from '../numbers/dates'
import { asksWhereDotsPart } from '../numbers/decimal-languages'
import { ASKS_HOW_MANY } from '../numbers/how-many'
import { areMeasures, currenciesOf } from '../numbers/known-units'
import { namesByNumber } from '../numbers/numbered-things'
import { decimalSignsOf, hasDecimalCommas, isNumber, numbersIn } from '../numbers/numbers'
import { countsOf, remarksAmong } from '../numbers/remarks'
import { withoutUnits } from '../numbers/shared-units'
import { countedPoints, optionsAmong, ordered, pointIn } from '../options/option-order'
import { separatorOf } from '../options/option-separator'
import {
  areListedNames,
  areSmallNames,
  mayBeNames,
  namesIn,
  sayWho,
} from '../private/column-of-names'
import { beginsAsName } from '../private/first-names'
import { areHandlesLeft, contactsLeft } from '../private/left-contacts'
import { phonesInside, piiOf, tellingSentence } from '../private/personal-data'
import { areOrders } from '../private/phone-words'
import { scalesWith } from '../scales/ready-made'
import { cellsOf, type SurveyTable } from '../table/survey-table'
import { addScales, type GivenAnswers } from './column-scales'
import { areOwnWords } from './own-words'

/** Facts about the response itself, which survey tools put before the answers. */
const METADATA: ReadonlySet<string> = new Set(
  listed(
    'start date, startdate, end date, enddate, recorded date, recordeddate, submitted, submitted at, submission, submission date, submission time, timestamp, date submitted, status, progress, duration, duration (in seconds), finished, distribution channel, distributionchannel, user language, userlanguage, q recaptcha score, qrecaptcha score, q recaptchascore, qrecaptchascore, network id, networkid, browser, user agent, useragent, device, operating system, operatingsystem, token, collector, completion time, seed, zufallsstartwert, startwert, tête de série, graine, response type, start date (utc), stage date (utc), submit date (utc), last page, lastpage, start language, startlanguage, submitdate',
  ),
)

/** `seed. Seed`, `lastpage. Letzte Seite`: a platform's own code, with its name in any language */
const CODED_METADATA = /^(?:seed|submitdate|startdate|datestamp|lastpage|startlanguage)\. /

const tellsOfResponse = (header: string): boolean =>
  METADATA.has(headerKey(header)) || CODED_METADATA.test(header)

const IDENTIFIER =
  /^id$|^id |[ -]id$|identifier|^#$|^(?:lfd )?nro?$|^no?$|^n? ?[°º№]$|^l ?p$|^(?:poř )?č$|^sorszám$|^م$|^№ п\/п$|^α\/α$|^sıra(?: no)?$|^番号$|^序号$|^번호$/

/** Small whole numbers under such a header are counted, not points on a scale. */
const COUNTED =
  /(?<!\p{L})(?:ages?|how many|numbers?|counts?|times|years?|minutes|(?<!opening )hours|price|amount|salary|income|alter|wie ?viele?|jahre|minuten|stunden|âge|combien|années|heures|prix|montant|salaire|revenu)(?!\p{L})|anzahl|preis|betrag|(?<!ab)gehalt(?!en)|einkommen/u

/** "How satisfied are you with the price?" counts nothing, nor does "Price (1–5)". */
const RATED =
  /(?<!\p{L})(?:rate|rating|how (?:satisfied|easy|hard|difficult|likely|important|fair|reasonable|useful|clear|happy|well|good|bad)|wie (?:wichtig|einfach|leicht|schwierig|fair|angemessen))(?!\p{L})|zufrieden|bewert|satisf|(?<!\d)[01] ?(?:= ?\p{L}|(?:[-–—]|to|bis|à) ?(?:5|7|10)(?! ?[\p{L}\d]))/u
/** "How many of them are satisfied?" does, whatever stands behind it. */
const HOW_MANY = /(?<!\p{L})(?:how many|numbers?|ages?|alter|wie ?viele?|combien)(?!\p{L})|anzahl/u

const isCounted = (key: string): boolean => COUNTED.test(key) || ASKS_HOW_MANY.test(key)

/** `00123` names something; as a number it would lose its zeros. */
const CODE = /^0\d/

/** How long somebody took for a page, in seconds. */
const MEASURED = /_(?:first click|last click|page submit)$/i

/** Nobody is offered more lengths of time to choose from. */
const MOST_LENGTHS = 11
const SAMPLES = 3
/** One answer may fill a file: the window shows its beginning. */
const SAMPLE_LENGTH = 200

/** `12,500`, `$1,200`, as some who ask in Spanish write it */
const PARTED_BY_COMMA = /^\D{0,4}\d{1,3},\d{3}\D{0,5}$/

/** What the file tells of all its columns. */
type TableFacts = Pick<SurveyTable, 'hasTightCommas'>

export function guessesOf(table: SurveyTable): ColumnGuess[] {
  const cells = table.columns.map((_, column) => cellsOf(table, column))
  const hasCommas = (each: readonly string[]) => hasDecimalCommas(each, table.hasTightCommas)
  const isPartedByDots = () =>
    asksWhereDotsPart(table.questions) &&
    !cells.some((each) => each.some((cell) => PARTED_BY_COMMA.test(cell)))
  const usual = table.hasSemicolons || cells.some(hasCommas) || isPartedByDots() ? ',' : '.'
  const given = cells.map(answersIn)
  const guesses = table.columns.map((header, column) => {
    const question = table.questions[column] ?? header
    const guess = guessVariable(header, question, cells[column]!, table, usual, given[column])
    // Whatever people wrote beside it.
    const hasOneSign = table.oneSign?.[column] || MEASURED.test(header)
    const hasComma = hasOneSign && cells[column]!.some((cell) => cell.includes(','))
    // `250.000đ` beside 250000: somebody typed that dot.
    const isMeasured =
      table.measured?.[column] && cells[column]!.some((cell) => /^-?\d+\.\d+$/.test(cell))
    if (guess.decimals && (isMeasured || hasOneSign))
      guess.decimals = { sign: hasComma ? ',' : '.' }
    if (table.lists?.has(column) && !guess.pii && cells[column]!.some((cell) => /[;|]/.test(cell)))
      Object.assign(guess, { type: 'multiple', mayHold: undefined })
    const isLabelled = (table.values?.[column] ?? []).length > 0
    const isChoice = guess.type === 'ordinal' || guess.type === 'single'
    if (isLabelled && !isChoice && !guess.pii) guess.type = 'single'
    // Whoever made the survey wrote its answers.
    if (isLabelled) guess.mayHold = undefined
    return guess
  })
  // Nobody takes 12,400 for 12.4 beside a 2.5.
  if (usual === '.' && guesses.some(({ decimals }) => decimals && !decimals.unsure))
    for (const { decimals } of guesses)
      if (decimals?.unsure?.includes(',')) decimals.unsure = undefined
  addScales(guesses, given, table)
  return guesses
}

interface Answers extends GivenAnswers {
  /** The cells that aren't blank, trimmed. */
  filled: string[]
  /** Those that are no missing answers, nor remarks. */
  answers: string[]
}

function answersIn(cells: readonly string[]): Answers {
  const filled = cells.map((cell) => cell.trim()).filter(Boolean)
  const counts = countsOf(filled)
  const codes = missingCodesAmong(counts.keys())
  const written = new Map<string, string>()
  const once = new Set<string>()
  const missing = new Set<string>()
  const asides = new Map<string, string>()
  const told: string[] = []
  const left = new Set<string>()
  for (const [cell, n] of counts) {
    const form = norm(cell)
    if (missing.has(form)) {
      left.add(cell)
      continue
    }
    if (!written.has(form) && (codes.has(form) || isMissingAnswer(form))) {
      missing.add(form)
      left.add(cell)
      if (isNoAnswer(form)) asides.set(form, cell)
      else if (!MISSING_CODES.has(form)) told.push(cell)
      continue
    }
    if (written.has(form) || n > 1) once.delete(form)
    else once.add(form)
    if (!written.has(form)) written.set(form, cell)
  }
  for (const cell of left) counts.delete(cell)
  for (const remark of remarksAmong(counts)) {
    written.delete(norm(remark))
    left.add(remark)
    told.push(remark)
  }
  const answers = left.size > 0 ? filled.filter((cell) => !left.has(cell)) : filled
  return { filled, answers, written, once, count: answers.length, asides, remarks: told }
}

export function guessVariable(
  header: string,
  question: string,
  cells: readonly string[],
  facts: TableFacts = {},
  /** What stands before decimals, as far as the other columns show. */
  usual: DecimalSign = '.',
  { filled, answers, written, asides }: Answers = answersIn(cells),
): ColumnGuess {
  const distinct = new Set(written.keys())
  const title = isColumnCode(header) ? question : header
  const bare = withoutUnits(distinct)
  const decimals = decimalSignsOf(bare, usual)
  const given = distinct.size > 0 ? distinct : asides
  const [only = ''] = given.keys()
  const isOption =
    given.size === 1 &&
    (` - ${norm(question)}`.endsWith(` - ${only}`) || norm(lastPartOf(question) ?? '') === only)
  const numbers = numbersIn(bare, decimals?.sign)
  const found = typeOf(title, answers, distinct, cells.length, numbers, facts)
  const type = isOption && (distinct.size === 0 || found === 'text') ? 'single' : found
  const isRepeated = answers.length > 0 && distinct.size <= answers.length / 2
  const isChoice = type === 'ordinal' || type === 'multiple' || isRepeated
  const isAboutResponse = tellsOfResponse(header)
  const phones = isAboutResponse ? {} : phonesInside(filled)
  // Below "Contact" stands how people got in touch, and several ways are nobody's names.
  const areWays = type === 'multiple' && asksForContact(title) && !answers.some(beginsAsName)
  const about = { question, isChoice, isRating: type === 'ordinal', isAboutResponse, isOption }
  const piiReason =
    piiOf(areWays ? '' : title, filled, about) ??
    // Jan is a month, too.
    (type === 'date' ? null : namesIn(header, question, answers, distinct)) ??
    ('reason' in phones ? phones.reason : null) ??
    (isAboutResponse || type === 'id' || areOrders([header, question], filled)
      ? null
      : contactsLeft([header, question], filled))
  const isWords = type === 'text' || type === 'single'
  const isUnknown =
    piiReason === null &&
    isWords &&
    !isOption &&
    (![header, question].some(asksNoName) || areListedNames(answers))
  const mayBeCalled =
    isUnknown &&
    (mayBeNames(answers, distinct, type === 'text') ||
      sayWho([header, question], distinct) ||
      areSmallNames([header, question], answers, distinct) ||
      areHandlesLeft(filled))
  const maybe = piiReason === null && 'maybe' in phones ? phones.maybe : undefined
  const mayHold = mayBeCalled ? 'names' : maybe === undefined ? undefined : 'phones'
  const telling = mayHold === 'phones' ? maybe : tellingSentence(piiReason, filled)
  return {
    header,
    question,
    type,
    pii: piiReason !== null,
    piiReason,
    ...(mayHold && { mayHold }),
    ...(telling && { telling: telling.slice(0, SAMPLE_LENGTH) }),
    samples: firstDifferent(filled, SAMPLES).map((text) => text.slice(0, SAMPLE_LENGTH)),
    ...(decimals && { decimals }),
    distinct: distinct.size,
    empty: cells.length - filled.length,
  }
}

/** So many answers tell what people were asked for. */
const TELLING = 1000

/**
 * Whether respondents say in a private column what they are called. Where nobody but the researcher
 * could know, it is private because they do.
 */
export function holdsNames(
  { header, question }: { header: string; question: string },
  answers: readonly string[],
): boolean {
  const guess = guessVariable(header, question, answers.slice(0, TELLING))
  return guess.piiReason === NAMES || guess.mayHold === 'names'
}

function firstDifferent(texts: Iterable<string>, most: number): string[] {
  const found = new Set<string>()
  for (const text of texts) if (found.add(text).size === most) break
  return [...found]
}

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
  const isPlain = currenciesOf(distinct).size === 0 && !areCounted && !hasSlash
  // 1 says that an option was chosen, which may be called "Hours".
  const asked = points.every((point) => point === 0 || point === 1) ? questionIn(key) : key
  if (
    isPlain &&
    points.length <= 11 &&
    points.every(isPoint) &&
    (!isCounted(asked) || RATED.test(asked.split(HOW_MANY, 1)[0]!.split(ASKS_HOW_MANY, 1)[0]!))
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
  const words = answers.flatMap((answer) => pointIn(answer)?.label ?? [])
  return words.length === answers.length && scalesWith(words).length > 0
}

/** `distinct` are the different answers after `norm`; `rows` counts the blank ones too. */
function typeOf(
  header: string,
  answers: readonly string[],
  distinct: ReadonlySet<string>,
  rows: number,
  numbers: readonly number[] | null,
  facts: TableFacts,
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

/** The answer options in their order, each as it was first written. */
export function answerOptions(
  type: VariableType,
  cells: readonly string[],
  separator: string | null,
  decimal?: DecimalSign,
): string[] | null {
  if (type !== 'single' && type !== 'multiple' && type !== 'ordinal') return null
  const codes = missingCodesAmong(cells)
  const written = new Map<string, string>()
  for (const cell of new Set(cells))
    for (const part of separator ? cell.split(separator) : [cell]) {
      const option = norm(part)
      if (option && !written.has(option) && !codes.has(option) && !isMissingAnswer(option))
        written.set(option, part.trim())
    }
  const options = [...written.keys()]
  const points = type === 'ordinal' ? countedPoints(options) : null
  return (points ?? ordered(options, decimal) ?? options).map(
    (option) => written.get(option) ?? option,
  )
}

/** SPSS knows the options of a question, also those that nobody chose. */
export function labelled(
  type: VariableType,
  labels: readonly string[] | null | undefined,
  found: string[] | null,
): string[] | null {
  if (!labels?.length || (type !== 'single' && type !== 'ordinal')) return found
  const options = optionsAmong(labels)
  return [...options, ...(found ?? []).filter((option) => !options.includes(option))]
}
