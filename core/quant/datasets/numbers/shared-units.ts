import { LONGEST_NUMBER } from './known-units'
import { isNumber, withoutUnits } from './numbers'

/** `62 Personen`, `30 € a month`, `30人`: a number, and the words behind it */
const COUNTED = /^(-?\d(?:[\d.,'’ \u00a0\u202f]*\d)?)([ \u00a0\u202f]?)([^\s\d.,:;/-][^\d]{0,24})$/u

/** `7 / 12` points; and `8/10` where most wrote 8 */
const OUT_OF = /^(\d+)( ?\/ ?\d{1,3})$/

/** What stands behind a number without a blank is mostly a part of its name: `5th`, `12b` */
const MAY_TOUCH = /^(?:\p{L}{4}|[\p{Script=Han}\p{Script=Hangul}\p{Script=Thai}\p{Script=Kana}])/u

/** `9 Uhr`, `5 th`, `12号`, and `90k`, which is far more than 90 */
const COUNTS_NOTHING =
  /^(?:(?:uhr|o.?clock|[ap]\.? ?m|st|nd|rd|th|k(?!\.)|tsd|tys|thousand|mil+|mio|mrd|mln|bn|lakhs?|crores?|juta|ribu|rb|jt|triệu|nghìn|тыс\p{L}*|млн|тис)(?!\p{L})|[号號호층楼樓階번万萬만천千億亿억]|백만)/iu

/** `ca. 20`, `約20分`, `~20` */
const ABOUT = new RegExp(
  `^(?:${[
    '[~≈∼～約约±]|\\+/-|(?:about|around|approx(?:imately|\\.)?|roughly|some|cca?\\.?|ca\\.?|circa|etwa|ungefähr|zirka|rund',
    'env(?:iron|\\.)?|à peu près|unos|unas|aprox(?:imadamente|\\.)?|alrededor de|cerca de|uns|umas|mais ou menos|più o meno|ongeveer|ungefär|cirka|omkring|rundt|omtrent',
    'noin|n\\.|ok(?:oło|\\.)?|mniej więcej|asi|přibližně|zhruba|približne|kb\\.?|körülbelül|cam|aproximativ|yaklaşık|περίπου|γύρω στ[αι]ς?|около|примерно|приблизител(?:ьно|но)|близько|приблизно',
    'およそ|だいたい|大体|大约|大約|大概|差不多|약|대략|حوالي|تقر[يی]ب(?:اً|ًا|ا)|حدود|בערך|khoảng|tầm|sekitar|kira-kira|kurang lebih|ประมาณ|ราว(?:ๆ)?|लगभग|करीब|প্রায়|oko|otprilike|približno|apie|apmēram|ap|apytiksliai|maždaug|okoli|aproximadament|uns|umbkaudu|u|отприлике|око|цца|umbes|de)(?![\\p{L}\\p{M}])',
    'כ-?(?=\\d)',
  ].join('|')}) ?(?=\\D{0,3}\\d|\\p{L}\\p{L}\\. \\d)`,
  'iu',
)
/** `20くらい`, `20정도` */
const ABOUT_BEHIND =
  /(?<=\d.{0,8})(?:くらい|ぐらい|ほど|程度|前後|左右|上下|정도|쯤|가량| or so| civarında| dolaylarında)$/u

const eachTime = (times: string): RegExp =>
  new RegExp(
    `(?<=\\d.{0,12}?) ?(?:/|(?:per|pro|par|por|al|a|an|im|in|ao|na|za|om|i|в|на|τον|την) )(?:${times})\\.?$`,
    'iu',
  )
/** `30 €/Monat`, `$30 a month` */
const EACH_MONTH = eachTime(
  'months?|mo|monat|mois|m[eêė]s(?:e|ec)?|měsíc|mesiac|miesiąc|mies|mc|maand|m[åa]ned(?:en)?|månad(?:en)?|kk|kuu|ay|lună|hó|mėn|mēn|месяц|мес|місяць|міс|месец|μήνα|חודש|شهر|ماه|เดือน|tháng|bulan|bln|月',
)
const EACH_YEAR = eachTime('years?|yr|jahr|an|año|ano|anno|jaar|år|rok|год')

/** `de 5 ori`, which is Romanian for five times */
const TIMES = /^de (?=\d+ ori$)/u

/** Whether it is a number that somebody wasn't sure of. */
export const saysAbout = (answer: string): boolean =>
  ABOUT.test(answer) || ABOUT_BEHIND.test(answer)

/** Fewer such answers are remarks, from which nobody computes a mean. */
const MANY_ABOUT = 4

/** Fewer different numbers may be options, or those of a few houses. */
const MANY = 12
/** Beside bare numbers, fewer words tell what all of them count. */
const SEVERAL = 2
/** With fewer numbers, an option may be "1 room". */
const FEWEST = 4
/** So much of few numbers */
const MOSTLY = 0.8
const IS_WORD = /^(?:\p{L}{3}|[\p{Script=Han}\p{Script=Hangul}\p{Script=Kana}])[^,;.。、，،]*\.?$/u
/** `12 Mill Lane, Leeds` */
const IS_PLACE = /,|\p{Lu}\S* \p{Lu}/u
/** `50 or more`, `5 to 6 people`: another number */
const IS_OTHER =
  /^(?:or|and|to|up|plus|more|less|at|in|of|oder|und|bis|mehr|weniger|ou|et|à|y|o|e(?= )|of|en|tot|eller|och|og|til|till|tai|ja|lub|i|do|nebo|a|až|vagy|és|sau|și|veya|ve|ή|και|или|и|до|або|atau|hoặc|以[上下]|未[満满]|이상|이하|미만|초과|超|まで|から)(?!\p{L})/iu

/** `4051 Basel`: numbers of one length have a name behind them. */
const areCodes = (unit: string, numbers: ReadonlySet<string>): boolean =>
  IS_WORD.test(unit) &&
  new Set([...numbers].map(({ length }) => length)).size === 1 &&
  /^\d{4,}$/.test([...numbers][0]!)

/**
 * Each way in which many say that they aren't sure, or for which time they pay so much: one "360 € a year" among
 * sums for a month is a remark, too.
 */
function aboutIn(answers: readonly string[]): string[] {
  // With the blank behind it: `n.` alone would be the end of `min.`, too.
  const wordsOf = (...all: readonly RegExp[]) =>
    answers.flatMap((answer) => all.flatMap((words) => words.exec(answer)?.[0].trimStart() ?? []))
  const about = wordsOf(ABOUT, ABOUT_BEHIND)
  const [months, years] = [wordsOf(EACH_MONTH), wordsOf(EACH_YEAR)]
  const each = months.length > years.length ? months : years.length > months.length ? years : []
  return [...new Set([...(about.length >= MANY_ABOUT ? about : []), ...each, ...wordsOf(TIMES)])]
}

const longestFirst = (units: readonly string[]): string[] =>
  [...units].sort((a, b) => b.length - a.length)

/**
 * What stands behind so many different numbers of a column that it must be what they count, in whatever
 * language: no list of units has them all. And "about", where so many write it before theirs that it is
 * no remark. Each as it was written, the longest first.
 */
export function sharedUnits(answers: Iterable<string>): string[] {
  const written = [...answers].filter(
    (answer) => answer.length <= LONGEST_NUMBER && /\d/.test(answer),
  )
  const about = aboutIn(written)
  const units = new Map<string, { written: Set<string>; numbers: Set<string> }>()
  for (const answer of written) {
    const text = withoutUnits(answer, about)
    if (isNumber(text)) continue
    const [, points, most = ''] = OUT_OF.exec(text) ?? []
    const isScore = Number(points) <= Number(most.replace(/\D/g, ''))
    const [, number, blank, unit = ''] = isScore
      ? [text, points, ' ', most]
      : (COUNTED.exec(text) ?? [])
    if (
      !number ||
      COUNTS_NOTHING.test(unit) ||
      IS_OTHER.test(unit) ||
      IS_PLACE.test(unit) ||
      (!blank && !MAY_TOUCH.test(unit))
    )
      continue
    const known = units.get(unit.toLowerCase()) ?? { written: new Set(), numbers: new Set() }
    known.written.add(unit)
    known.numbers.add(number)
    units.set(unit.toLowerCase(), known)
  }
  const bareNumbers = written.map((answer) => withoutUnits(answer, about)).filter(isNumber)
  const all = new Set([
    ...bareNumbers,
    ...[...units.values()].flatMap(({ numbers }) => [...numbers]),
  ])
  const isCounted = (unit: string, numbers: ReadonlySet<string>) => {
    if (numbers.size >= MANY) return true
    if (OUT_OF.test(`0${unit}`)) return bareNumbers.length > written.length / 2
    if (all.size >= MANY && unit.length < 3) return numbers.size >= FEWEST
    return IS_WORD.test(unit) && numbers.size >= (all.size >= MANY ? SEVERAL : MOSTLY * all.size)
  }
  if (all.size < FEWEST) return longestFirst(about)
  const counted = [...units]
    .filter(([unit, { numbers }]) => isCounted(unit, numbers) && !areCodes(unit, numbers))
    .flatMap(([, { written }]) => [...written])
  // `500 g` and `2 kg`, or sums for a month and for a year, have no one mean.
  const has = (unit: RegExp) => counted.some((one) => unit.test(one))
  const isMixed =
    (has(/^gr?\.?$/i) && written.some((answer) => /\d ?kg\.?$/i.test(answer))) ||
    (written.some((answer) => EACH_MONTH.test(answer)) &&
      written.some((answer) => EACH_YEAR.test(answer)))
  return [...longestFirst(about), ...(isMixed ? [] : longestFirst(counted))]
}

/** `62` of `ca. 62 Personen`; any other answer as it is. */
export function withoutSharedUnit(answer: string, units: readonly string[]): string {
  const number = withoutUnits(answer, units)
  return isNumber(number) ? number : answer
}

/** All of these without what they share. */
export function withoutSharedUnits(answers: Iterable<string>): string[] {
  const all = [...answers]
  const units = sharedUnits(all)
  return all.map((answer) => withoutSharedUnit(answer, units))
}
