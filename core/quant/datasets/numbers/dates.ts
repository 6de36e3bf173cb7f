import { comparePlain } from '../../../base/text'
import type { DateSummary } from '../../model/dataset-page'
import type { DateOrder } from '../../model/dataset-records'
import type { AnswerCounts } from './answer-counts'

const CLOCK = String.raw`\d{1,2}[:.]\d\d(?:[:.]\d\d(?:[.,]\d+)?)?`
const HALF = String.raw`[ \u00a0\u202f]?[AaPp]\.?[Mm]\.?`
/** `Z`, `+02:00`, `GMT+1`, `CEST`, `GMT+0100 (CET)` */
const ZONE = String.raw` ?(?:Z|[A-Z]{3,4}(?:[+-]\d{1,4})?|[+-]\d\d:?\d\d)(?: \([^()]*\))?`
/** `06-01-26`, but not `20-45-77`, which is a bank's */
const SHORT = String.raw`(?:0?[1-9]|[12]\d|3[01])-(?:0?[1-9]|1[0-2])-\d\d|(?:0?[1-9]|1[0-2])-(?:0?[1-9]|[12]\d|3[01])-\d\d`
const DATE = new RegExp(
  String.raw`^(?:\d{4}([-/])\d\d?\1\d\d?|\d\d?[./]\d\d?[./]\d{2,4}|\d\d?-\d\d?-\d{4}|${SHORT})(?:(?:,?[ T]| - )${CLOCK}(?:${HALF})?(?:${ZONE})?)?$`,
)

/** How a month begins, in each language. The R helper's `dates.R` has the same. */
const MONTHS = [
  'jan|ene|gen|ian|янв|січ|sty|led|oca|ιαν|tammi|يناير|ינואר|जन|ژانویه|яну|jaa',
  'f.[bv]|фев|лют|lut|úno|şub|φεβ|helmi|فبراير|פברואר|फ\\u093c?र|فوریه|vee',
  'm.r(?!ras)|mrz|mrt|maa|мар|бер|bře|μ.ρ|مارس|מרץ|मार्च',
  'a[pvb]r|апр|кві|kwi|dub|nis|απρ|huhti|أبريل|إبريل|אפריל|अप्रैल|آوریل',
  'ma[yigj]|mei|ма[йя]|тра|kvě|μ[αά][ιΐ]|touko|مايو|מאי|मई|مه',
  'jun|juin|giu|iun|июн|чер|cze|červ(?!en(?:ec|ce))|haz|ιο[υύ]ν|kesä|يونيو|יוני|जून|ژوئن|юни|juun',
  'jul|juil|lug|iul|июл|лип|lip(?!a?nj)|červen(?:ec|ce)|tem|ιο[υύ]λ|hein|يوليو|יולי|जुल|ژوئیه|جولای|юли|juul',
  'aug|ao|ago|авг|сер|sie|srp(?!a?nj)|ağu|α[υύ]γ|elo|أغسطس|אוגוסט|अग|اوت|agu|avg',
  'sep|set|сен|вер|wrz|zář|eyl|σεπ|syys|سبتمبر|ספטמבר|सित|سپتامبر',
  'o[ckut]t|окт|жов|paź|říj|eki|οκτ|loka|أكتوبر|אוקטובר|अक्|اکتبر',
  'nov|noi|ноя|лис|lis|kas|νο[εέ]|marras|نوفمبر|נובמבר|नव|نوامبر|ное',
  'd[ei][cz]|d.c|дек|гру|gru|pro|ara|δεκ|joulu|ديسمبر|דצמבר|दिस|دسامبر|des',
].map((begin) => new RegExp(`^ב?(?:${begin})`, 'iu'))

/** `01-Jan-2026`, `1. Januar 2026`, `1 de enero de 2026`, `January 1, 2026` */
const IN_WORDS = new RegExp(
  String.raw`^(?:(\d\d?)(?:[-. ]{1,2}| de | d['’])([\p{L}\p{M}]{2,12})(?:[-., ]{1,2}|\.? del? )|([\p{L}\p{M}]{3,12})\.? (\d\d?),? )(\d{4})(?=$|,?[ T]${CLOCK})`,
  'u',
)

/** `2026年3月1日日曜日`, `2026년 3월 1일 일요일`, `1 Mart 2026 Pazar`; and the Finnish word before a time */
const BEHIND =
  /(?<=日) ?(?:[日月火水木金土]曜日?|(?:星期|周|週)[一二三四五六日天])|(?<=일) .요일|(?<=\p{L} \d{4}) \p{L}{4,10}$| klo(?= \d)/u

/** `2026. 1. 31.`, `2026.01.31`, `2026年1月31日`, `2026년 1월 31일` */
const YEAR_BEFORE = /^(\d{4})(?:\.|年|년) ?(\d\d?)(?:\.|月|월) ?(\d\d?)(?:\.|日|일)?(?=$|[ T])/

/** `Friday, August 14, 2026`, `Sun Jul 12 2026`, `mercredi 5 août 2026` */
const WEEKDAY =
  /^\p{L}[\p{L}-]{1,13}\.?,? (?=\d\d?(?:[./-]\d|\p{L}*\.? \p{L})|\p{L}{3,12}\.? \d\d?(?!\d))/u

/** `4th March 2026`, `March 4th, 2026`, `1er mars 2026` */
const ORDINAL = /(?<=(?:^| )\d\d?)(?:st|nd|rd|th|er|[º°])(?=[ ,])/

/** `20260312` */
const WITHOUT_SIGNS = /^((?:19|20)\d\d)(0[1-9]|1[0-2])(0[1-9]|[12]\d|3[01])$/

/** `24.04.2026 r.`, `1 мая 2026 г.`: the word for "year"; and the dot of `24.4.2026.` */
const YEAR_BEHIND =
  /(?:(?<=\d{4}|\.\d\d)[ \u00a0]?(?:r|г|р)\.?|(?<=[./ ]\d{4}|\.\d\d?\.\d\d)\.)(?=$|,? \d)/

/** `26. 3. 21.`, as in Korean: behind the day, too, stands a dot */
const SHORT_YEAR_BEFORE = /^(\d\d)\. (\d\d?)\. (\d\d?)\.(?=$| )/

/** `1. 3. 2026`, as in Czech and Slovak */
const WITH_BLANKS = /^(\d\d?)\. ?(\d\d?)\. (?=\d{2,4}(?:$|,?[ T]))/

/** Halves of a day, each with its blanks. */
const BEFORE_NOON =
  /[ \u00a0\u202f](?:오전|上午|午前|AM(?= ?\d)|π\.?μ\.?|a\.[ \u00a0]m\.|ص(?!\p{L})|vorm\.|ÖÖ|SA|de\.|पूर्वाह्न|ق\.ظ\.|לפנה[״"]צ|пр\.[ \u00a0]?об\.|ก่อนเที่ยง) ?/u
const AFTER_NOON =
  /[ \u00a0\u202f](?:오후|下午|午後|PM(?= ?\d)|μ\.?μ\.?|p\.[ \u00a0]m\.|م(?!\p{L})|nachm\.|ÖS|CH|du\.|अपराह्न|ب\.ظ\.|אחה[״"]צ|сл\.[ \u00a0]?об\.|หลังเที่ยง) ?/u

/** `2026. 3. 4. 오후 1:20` and `4/3/2026 1:20 μ.μ.` with the half as in English. */
function withEnglishHalf(answer: string): string {
  const half = [BEFORE_NOON, AFTER_NOON].findIndex((each) => each.test(answer))
  if (half < 0) return answer
  const time = answer.replace(half ? AFTER_NOON : BEFORE_NOON, ' ').trim()
  return time.replace(/ \d\d?:\d\d(?::\d\d)?/, `$& ${half ? 'PM' : 'AM'}`)
}

/** A date with the name of its month in digits, `2026-01-31`; any other answer as it is. */
const inDigits = (answer: string): string =>
  withEnglishHalf(answer)
    .replace(BEHIND, '')
    .replace(WEEKDAY, '')
    .replace(ORDINAL, '')
    .replace(YEAR_BEHIND, '')
    .replace(WITHOUT_SIGNS, '$1-$2-$3')
    .replace(WITH_BLANKS, '$1.$2.')
    .replace(YEAR_BEFORE, '$1-$2-$3')
    .replace(SHORT_YEAR_BEFORE, '20$1-$2-$3')
    .replace(IN_WORDS, (written, first, middle, before, second, year) => {
      const month = MONTHS.findIndex((begin) => begin.test(middle ?? before)) + 1
      const [mm, dd] = [month, first ?? second].map((part) => String(part).padStart(2, '0'))
      return month > 0 ? `${year}-${mm}-${dd}` : written
    })

export const isDate = (answer: string): boolean =>
  answer.length < 60 && /\d/.test(answer) && DATE.test(inDigits(answer))

const YEAR_FIRST = /^(\d{4})[-/](\d\d?)[-/](\d\d?)(?!\d)/
const DAY_FIRST = /^(\d\d?)[-./](\d\d?)[-./](\d{2,4})(?!\d)/
const TIME = /[ T](\d\d?)[:.](\d\d)(?:[:.](\d\d))?(?:.*?\b([ap])\.?m\b)?/i

/** What stands first where these can only be meant so: `1/15/2024`. */
export function orderIn(answers: Iterable<string>): DateOrder | null {
  const found = new Set<DateOrder>()
  for (const answer of answers) {
    const [, first, second] = (isDate(answer) && DAY_FIRST.exec(answer)) || []
    if (Number(first) > 12) found.add('day first')
    else if (Number(second) > 12) found.add('month first')
  }
  return found.size === 1 ? [...found][0]! : null
}

const isInCalendar = ([year = 0, month = 0, day = 0]: number[]): boolean =>
  month >= 1 && month <= 12 && day >= 1 && day <= new Date(Date.UTC(year, month, 0)).getUTCDate()

/** A date as digits that sort like time, or null. Days stand before months. */
export function dateKey(answer: string): string | null {
  const text = inDigits(answer)
  const yearFirst = YEAR_FIRST.exec(text)?.slice(1)
  const dayFirst = isDate(text) ? DAY_FIRST.exec(text)?.slice(1) : undefined
  if (!yearFirst && !dayFirst) return null
  const [day = '', month = '', year = ''] = dayFirst ?? []
  const date = yearFirst ?? [year.length === 2 ? `20${year}` : year, month, day]
  if (!isInCalendar(date.map(Number))) return null
  const [, hours = '', minutes = '', seconds = '', half] = TIME.exec(text) ?? []
  const hour = half ? (Number(hours) % 12) + (half.toLowerCase() === 'p' ? 12 : 0) : hours
  return [...date, `${hour}`, minutes, seconds].map((part) => part.padStart(2, '0')).join('')
}

/** `order` is what the data dictionary says. */
export function datesOf(
  answers: AnswerCounts,
  order = orderIn(answers.keys()),
): DateSummary | null {
  const dates: { answer: string; key: string }[] = []
  let other = 0
  for (const [answer, n] of answers) {
    const key = dateKey(
      order === 'month first'
        ? answer.replace(/^(\d\d?)([-./])(\d\d?)(?=[-./])/, '$3$2$1')
        : answer,
    )
    if (key) dates.push({ answer, key })
    else other += n
  }
  dates.sort((a, b) => comparePlain(a.key, b.key))
  const [first] = dates
  const last = dates.at(-1)
  return first && last ? { first: first.answer, last: last.answer, other } : null
}
