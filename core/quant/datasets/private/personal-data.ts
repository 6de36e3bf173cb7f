import { DatasetError } from '../../../records/model/errors'
import { headerKey, norm } from '../../model/answers'
import { isMissingAnswer, saysNothing, saysYesOrNo } from '../../model/missing-answers'
import {
  type AskedColumn,
  EMAILS,
  headerReason,
  IPS,
  NAMES,
  PERSONAL_IDS,
  PHONES,
} from '../../model/personal-headers'
import { countsOf } from '../numbers/answer-counts'
import { isDate } from '../numbers/dates'
import { isNumber } from '../numbers/numbers'
import { holdsBankAccount } from './bank-accounts'
import { areRanges, PHONE_FORM } from './left-contacts'
import { areOrders } from './phone-words'
import { phoneWithin } from './phones-within'

const EMAILS_INSIDE = 'Some answers hold email addresses'
const PHONES_INSIDE = 'Some answers hold phone numbers'

const BANK_ACCOUNTS = 'Some answers hold bank account numbers'

const EMAIL = /^[^\s@]+@[^\s@]+$/
/** Weights and computed values have as many digits: `0.8734512345`. */
const DECIMAL = /^-?(?:0|[1-9]\d*)\.\d+$/
/** `120.1.2.3(Oslo)`, `120.1.2.3:443`, `Oslo – 120.1.2.3`: some platforms write a place beside it. */
const IPV4 = /^(?:[^\d]{0,40}[^\d.\p{L}])?\d{1,3}(?:\.\d{1,3}){3}(?![\d.\p{L}])/u
const IPV6 = /^[\da-f]{0,4}(?::[\da-f]{0,4}){2,7}(?:$|[^\da-z:.])/i
/** `00:03:25` and `8:41:00 PM` have the form of a short IP address. */
const CLOCK_TIME = /^\d+:\d\d:\d\d(?![\da-z:])/i
/** What only numbers, addresses and links have. */
const LONG = /\d{4}|@|\S\.\S/
/** Fewer addresses may all have small parts. */
const ENOUGH_VERSIONS = 4
const isLong = (answer: string) => LONG.test(answer) && !isMissingAnswer(norm(answer))
/** `3`, `1.5`, `45 min`: fewer digits than any phone number has. */
const isAmount = (answer: string): boolean =>
  (isNumber(answer) && answer.replace(/\D/g, '').length < 5) || isMissingAnswer(norm(answer))
const isTick = (answer: string): boolean =>
  /^(?:[01xyn✓✔✗✘☑☒☐]|true|false|wahr|falsch|vrai|faux)$/i.test(answer) || saysYesOrNo(norm(answer))
/** `11–20`, `50+` */
const RANGE = /^(?:[<>≤≥] ?\d{1,4}|\d{1,4}(?: ?[-–] ?\d{1,4}|\+))$/
const DAY_OR_YEAR = /^(?:0?[1-9]|[12]\d|3[01]|(?:19|20)\d\d)$|^\D*$/
const DOMAIN = /[^\s@]+\.[a-z]{2}/iy

const isEmail = (answer: string): boolean =>
  EMAIL.test(answer) && answer.slice(answer.indexOf('@') + 2, -1).includes('.')

/** `2019-2023`, `2019 / 2020` */
const YEARS = /^(?:19|20)\d\d ?[/-] ?(?:19|20)\d\d$/

const isPhone = (answer: string): boolean =>
  PHONE_FORM.test(answer) && !DECIMAL.test(answer) && !YEARS.test(answer)

/** `10.4.2.1` is the version of a program where no address among them has a part above 99. */
const areVersions = (answers: readonly string[]): boolean =>
  answers.length >= ENOUGH_VERSIONS && !answers.some((answer) => /\d{3}/.test(answer))

/** `16 200 000`, `26000000`: whoever earns so much counts in thousands, which no phone numbers end with. */
const areSums = (answers: readonly string[]): boolean =>
  answers.every((answer) => /^[1-9][\d ]*00$/.test(answer)) &&
  answers.filter((answer) => answer.endsWith('000')).length > answers.length / 2

const isIpv6 = (answer: string): boolean => IPV6.test(answer) && !CLOCK_TIME.test(answer)

const isWrittenAsPhone = (answer: string): boolean =>
  /[\s+()/-]/.test(answer) || answer.replace(/\D/g, '').length >= 10

/** `anna (at) example.org`, `anna[at]example[dot]org`, which no program is to find */
const SPELLED_OUT =
  /[\p{L}\d] ?[([{](?:at|ät|arroba|chiocciola|собака|@)[)\]}] ?[\p{L}\d-]+(?:\.| ?[([{](?:dot|punkt|point|punto|ponto|punt|точка|\.)[)\]}] ?)\p{L}{2}/iu

/**
 * Whether an email address stands anywhere in a text. It looks around each "@":
 * a pattern for the whole address takes seconds on one very long word.
 */
function holdsEmail(text: string): boolean {
  for (let at = text.indexOf('@'); at >= 0; at = text.indexOf('@', at + 1)) {
    DOMAIN.lastIndex = at + 1
    if (/[^\s@]/.test(text.charAt(at - 1)) && DOMAIN.test(text)) return true
  }
  return /[([{]/.test(text) && SPELLED_OUT.test(text)
}

/** What the answers tell of their column, whatever its header seems to ask for. */
function toldBy(filled: readonly string[], isChoice = false): Partial<AskedColumn> {
  if (filled.length === 0) return {}
  const telling = filled.filter((answer) => /[\d@]|\S[./]\S/.test(answer)).length
  const areAmounts = filled.every(isAmount)
  const isAddress = (answer: string) => /@|\d(?:\D*\d){4}/.test(answer)
  const saysLittle = (answer: string) => saysNothing(norm(answer)) || isMissingAnswer(norm(answer))
  const areOthers = !areAmounts && !filled.some(isAddress) && !filled.every(saysLittle)
  return {
    areOthers,
    arePhrases: areOthers && filled.filter((answer) => / /.test(answer)).length > filled.length / 2,
    isWords: telling < filled.length / 5,
    isShort: areAmounts || (isChoice && !filled.some(isLong)),
    isTicked: filled.every((answer) => isTick(answer) || (isChoice && RANGE.test(answer))),
    areAmounts,
    areDates: !areAmounts || filled.every((answer) => DAY_OR_YEAR.test(answer)),
  }
}

/** Survey platforms give long numbers that lead back to somebody, researchers short codes: `P07`. */
const OF_PARTICIPANTS =
  /^(?:(?:teilnehmer|participant|respondent|deltagar|deltager|deelnemer)[ -]?id|id (?:d[a-z]+ )?(?:participante?|partecipante|encuestado|respond[ei]nte|rispondente))$/

/**
 * Why a column is personal data, or null. `filled` are its answers without the
 * blank ones, trimmed. An empty header leaves it to the answers.
 */
export function piiOf(
  header: string,
  filled: readonly string[],
  about: AskedColumn = {},
): string | null {
  // Most headers ask for nothing of the kind, and there may be millions of answers.
  const isAsked = headerReason(header, about) !== undefined
  const reason = isAsked
    ? headerReason(header, { ...about, ...toldBy(filled, about.isChoice) })
    : undefined
  // "Nombre" is also French for a number, and a "Participant" may be P07.
  const hasNoNames = reason === NAMES && filled.length > 0 && filled.every(isCode)
  if (reason && !hasNoNames) return reason
  if (filled.length === 0) return null
  if (OF_PARTICIPANTS.test(headerKey(header)) && filled.every((answer) => /^\d{9,}$/.test(answer)))
    return PERSONAL_IDS
  /** Most columns hold nothing of the kind, which their first answers show. */
  const holds = (share: number, test: (answer: string) => boolean) => {
    let others = 0
    return filled.every(
      (answer) => test(answer) || (filled.length - ++others) / filled.length >= share,
    )
  }
  if (holds(0.5, isEmail)) return EMAILS
  const hasIps = holds(0.8, (answer) => IPV4.test(answer)) && !areVersions(filled)
  if (hasIps || holds(0.8, isIpv6)) return IPS
  // Before the phone numbers, which the researcher may put into the data.
  if (filled.some(holdsEmail)) return EMAILS_INSIDE
  if (filled.some(holdsBankAccount)) return BANK_ACCOUNTS
  const hasPhones = holds(0.8, isPhone) && !holds(0.8, isDate) && !areRanges(filled.filter(isPhone))
  const areAmounts = !hasPhones || areSums(filled.filter(isPhone))
  if (areAmounts || !filled.some((answer) => isPhone(answer) && isWrittenAsPhone(answer)))
    return null
  if (about.isAboutResponse) return null
  return areOrders([header, about.question ?? ''], filled) ? null : PHONES
}

/** `7`, `1.5`, `P07`, `Participant 3` */
const isCode = (answer: string): boolean =>
  /^(?:\p{L}{0,3}[-_. #]?|\p{L}+ )\d+(?:[.,/-]\d+)*\p{L}?$/u.test(answer)

/** So many don't write the same by chance. */
const OFFERED = 3

const tells = (answer: string): boolean => /\p{L}/u.test(answer)

/**
 * Whether people wrote a phone number into what they told, as in "Call me: 0170 1234567", or in place of
 * it; else what somebody wrote in which there may be one.
 */
export function phonesInside(answers: readonly string[]): { reason: string } | { maybe?: string } {
  let maybe: string | undefined
  let doMostTell: boolean | undefined
  for (const [answer, n] of countsOf(answers.filter((each) => /\d\d/.test(each)))) {
    const certainty = phoneWithin(answer)
    // `36000 - 53999 Kč` is what a form offered: a number of their own stands with one respondent.
    if (!certainty || (n >= OFFERED && tells(answer))) continue
    // Where most tell something, a number that stands alone is to be called, too.
    if (!tells(answer)) doMostTell ??= answers.filter(tells).length > answers.length / 2
    if (!tells(answer) && !doMostTell) continue
    if (certainty === 'surely') return { reason: PHONES_INSIDE }
    maybe ??= partWith((text) => phoneWithin(text) !== null, answer)
  }
  return { maybe }
}

/** What is looked for within answers, by the reason that it gives. */
const INSIDE: ReadonlyMap<string | null, (text: string) => boolean> = new Map([
  [EMAILS_INSIDE, holdsEmail],
  [BANK_ACCOUNTS, holdsBankAccount],
  [PHONES_INSIDE, (text) => phoneWithin(text) === 'surely'],
])

/** Nobody looks for a number in more. */
const READ_AT_ONCE = 120

/** The sentence that holds something, or the words around it: many write on and on without a full stop. */
function partWith(holds: (text: string) => boolean, answer: string): string {
  const sentences = answer.split(/(?<=[.!?]) +(?=\p{Lu})|(?<=[。！？])|\n/u)
  const sentence = sentences.find(holds) ?? answer
  const last = sentence.length - READ_AT_ONCE
  for (let at = 0; at < last; at += READ_AT_ONCE / 2) {
    const part = sentence.slice(at, at + READ_AT_ONCE).replace(/ \S*$/, ' …')
    const whole = at > 0 ? part.replace(/^\S* /, '… ') : part
    if (holds(whole)) return whole
  }
  return last > 0 ? sentence.slice(last).replace(/^\S* /, '… ') : sentence
}

/** The sentence that made a column private; none where most of its answers did. */
export function tellingSentence(
  reason: string | null,
  answers: readonly string[],
): string | undefined {
  const holds = INSIDE.get(reason)
  const answer = holds && answers.find(holds)
  return answer && partWith(holds, answer)
}

/** Some personal data is the researcher's to decide on; these two never go into the Workspace. */
export function neverKept(reason: string | null): 'email' | 'IP' | null {
  if (reason === EMAILS || reason === EMAILS_INSIDE) return 'email'
  return reason === IPS ? 'IP' : null
}

/** "How often do you read email?" is asked about a habit: what counts is in the answers. */
export function refuseAddresses(header: string, filled: readonly string[]): void {
  const kind = neverKept(piiOf('', filled))
  if (kind)
    throw new DatasetError(
      `“${header}” holds ${kind} addresses. Personal data can’t go into the Workspace: keep it private or skip it.`,
    )
}
