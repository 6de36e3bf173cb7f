/** How people write each currency beside an amount. */
const CURRENCIES = [
  '%|％',
  '€|eur|euro(?:[as]|ja)?|eur[aei]|eur[ųo]t?|evr[aoi]v?|eiro|euró|ευρώ|евро|יורו|يورو',
  '(?:us|au?|ca?|nz|hk|sg?|mx)?\\$|usd|aud|cad|nzd|hkd|sgd|mxn|ars|clp|cop|dollars?|dólares|pesos?',
  'r\\$|brl|rea(?:l|is)',
  '£|gbp|pounds?|quid',
  '[¥￥円元圆圓块]|nt\\$|twd|jpy|cny|rmb|yen|yuan',
  '₹|inr|rs|rupees?|रुप(?:ये|या|ए)|रु|रू|৳|টাকা',
  'kr|:-|sek|nok|dkk|isk|kron(?:or|er|e|a)|krónur',
  'chf|s?fr|franken|francs?|franchi',
  'zł|zl|pln|złot(?:ych|e|y)',
  'kč|kc|czk|korun[ay]?',
  'ft|huf|forint',
  'lei|leu|ron',
  'лв|лева?|bgn',
  '₽|руб|р|rub|рубл(?:ей|я|ь)',
  '₴|грн|uah|грив(?:ень|ен|ні|на)',
  '₺|tl|try|lira(?:sı)?',
  '[₩원]|krw|won',
  '₪|ils|nis|ש["״”]ח|שקל(?:ים)?',
  '₫|đ|vnđ|vnd|đồng',
  'rp|idr|rupiah',
  'rm|myr|ringgit',
  '฿|thb|baht|บาท',
  '₱|php|piso',
  '₸|тг|тенге|kzt',
  'din|rsd|рсд|дин|динара?|dinara?',
  'toman|تومان|ریال|irr',
  'جنيه(?:ً?ا)?|ج\\.م|egp',
  'ريال(?:ً?ا)?|ر\\.س|sar',
  'درهم(?:ً?ا)?|د\\.إ|aed',
  'ksh|kes',
  's/\\.?|pen|soles',
  'kn|hrk|kuna',
  'ден(?:ар[аи]?)?|mkd',
  '[₾ლ]|gel|лари',
  // Any other that has a sign
  '\\p{Sc}',
].map(wordsFor)

/** And what else is counted: `45 min`, `34 Jahre`. */
const MEASURES = [
  's(?:ec(?:s|onds?|ondes?|ondi|onden)?|ek(?:\\.|unden?|under?|unde|untia|und)?)?|segundos?|saniye|sn|vteřin[ay]?|másodperc|сек(?:унд[аы]?)?|δευτ(?:ερόλεπτα)?|秒|초|секунди?|ثوان[يی]?|ثانية|ثانیه|שני(?:ות|ה)|sekund[ieyo]|detik|dtk|giây|วินาที|सेकंड|সেকেন্ড',
  "mn|p|λ|د|मि|min(?:s|utos?|uuttia|utes?|uten?|uti|uter|utter|uut|uty?)?|dk|dakika|мин(?:ут[аы]?)?|λεπτ[άα]|分|分[钟鐘]|분|minut[aioe]?|minuč(?:ių|ių)|minutes|minūtes|minutit|minuts|минут[аи]|minúty?|perc(?:ig)?|хв(?:илин[аи]?)?|דקות|דקה|דק[׳’']?|دقائق|دقيقة|دقیقه|menit|mnt|phút|นาที|मिनट|মিনিট",
  'h(?:rs?|ours?)?|std|stunden?|heures?|horas?|ore|uur|tim(?:mar|er)?|godz(?:in[ay]?)?|hod(?:in[ay]?)?|saat|ч|час(?:а|ов)?|ώρες|時間|小时|시간|ór[aá](?:ig)?|hodín|or[ae]|sat[ai]?|годин[аи]?|שעות|שעה|ساعات|ساعة|ساعت|jam|giờ|tiếng|ชั่วโมง|ชม|घंटे|घंटा|ঘণ্টা',
  'days?|tage?|jours?|d[ií]as?|giorni|dagen|dagar|dage|dni|gün|дн(?:я|ей)|ημέρες|日|天|일|nap|zile?|dní|dana?|дні(?:в)?|ימים|יום|أيام|يوما?|روز|hari|ngày|วัน|दिन|দিন',
  'weeks?|wochen?|semaines?|semanas?|settimane|weken|veckor|uger|uker|tygodni|týdn[yů]|hafta|недел[ьи]|hét|săptămân[iă]|tjedana?|тижн(?:ів|і)|שבועות|أسابيع|هفته|minggu|tuần|สัปดาห์|हफ्ते|सप्ताह',
  'months?|monate?|mois|mes(?:es|i)|maanden|månader|måneder|miesi[ąę]c[ye]|měsíců|ay|месяц(?:а|ев)|ヶ月|か月|个月|개월|hónap|lun[iă]|mjeseci|місяц(?:ів|і)|חודשים|أشهر|شهرا?|ماه|bulan|tháng|เดือน|महीने|মাস',
  'years?(?: old)?|yrs?|jahre?(?: alt)?|ans?|años?|anni|anos?|jaar|jr|år|lata?|let|rok[uy]?|yaş|yıl|лет|года?|рік|рок(?:и|ів)|vuotta|éves|év|ani|سن(?:ة|وات)|عاما?|χρονών|ετών|χρόνια|歳|歲|才|岁|세|살|év(?:es)?|rokov|godina|години|שנים|שנה|سال|tahun|thn|tuổi|năm|ปี|ขวบ|साल|वर्ष|বছর|anys?|gad[iu]|aastat?|met(?:ai|ų)|leta',
  'km|kilomet(?:er|re)s?',
  'kg|kilos?',
  'cm',
  'm|met(?:er|re)s?|metros?|metri|mètres?|метр(?:а|ов|и)?|メートル|米|미터|متر',
  'times?|x|×|mal|fois|veces|volte|vezes|keer|gånger|ggr|ganger?|kertaa|krt|krat|kart(?:o|us|ų)|reiz(?:es?|i)|korda?|vegad(?:a|es)|cops?|пута?|φορ[άέ]ς?|razy|krát|kez|раз(?:а)?|回|次|번|회|alkalom(?:mal)?|puta?|разів|рази|пъти|פעמים|مرات|بار|kali|lần|ครั้ง|बार|বার|ori|مرة',
].map(wordsFor)

function wordsFor(names: string): RegExp {
  return new RegExp(`^(?:${names})\\.?$`, 'iu')
}

const BLANK = '[ \\u00a0\\u2009\\u202f]'

/** `€ 12,50`, `-5 zł`, `1 200 kr.`, `5,- €`: before, the number, a dash for the cents, behind. */
const AMOUNT = new RegExp(
  `^(-?)([^\\d-]{0,9}?)${BLANK}?(-?\\d(?:[\\d.,'’]|${BLANK}(?=\\d))*?)([.,][-–—]{1,2})?${BLANK}?(\\D{0,13})$`,
  'u',
)

/** An open answer may be as long as a file. */
export const LONGEST_NUMBER = 50

/** Most columns hold nothing else, and a large survey has millions. */
export const isPlainNumber = (answer: string): boolean => /^-?\d+(?:[.,]\d+)?$/.test(answer)

interface Amount {
  number: string
  /** Which currency; null where none stands beside it. */
  currency: RegExp | null
  /** What stands beside the number, as written, from the outside in. */
  beside: string[]
}

/** A number with what stands beside it, or null for any other answer and for plain numbers. */
function amountIn(answer: string): Amount | null {
  if (answer.length > LONGEST_NUMBER || isPlainNumber(answer)) return null
  const [, sign = '', before = '', number, dash = '', behind = ''] = AMOUNT.exec(answer) ?? []
  if (number === undefined) return null
  const names = [before, behind].map((name) => name.trim()).filter(Boolean)
  const known = names.map((name) => (name.startsWith('-') ? name.slice(1) : name)) // `5-mal`
  // "min. 5" is no length of time.
  const units = before.trim() ? CURRENCIES : [...CURRENCIES, ...MEASURES]
  const currency =
    known.length === 0
      ? null
      : (units.find((each) => known.every((name) => each.test(name))) ?? null)
  if (known.length > 0 && !currency) return null
  return { number: sign + number, currency, beside: dash ? [...names, dash] : names }
}

/** `12,50` of `12,50 zł`; any other answer as it is. */
export const withoutKnownUnit = (answer: string): string =>
  isPlainNumber(answer) ? answer : (amountIn(answer)?.number ?? answer)

/** What is counted or paid with; null for plain numbers and all else. */
export const knownUnitOf = (answer: string): RegExp | null => amountIn(answer)?.currency ?? null

/** Whether it is an amount of money, not a share or a length. */
export const isMoney = (answer: string): boolean =>
  !/[%％]/.test(answer) && CURRENCIES.some((each) => each === knownUnitOf(answer))

/** Whose dollars are others than most: beside these, somebody's `$90` means the same. */
const OWN_DOLLARS = /(?:nt|r)\$/i
const BARE_DOLLARS = /^-?\$|\d ?\$$/

/** What is counted or paid with in each of these that says so. */
export function unitsByAnswer(answers: Iterable<string>): ReadonlyMap<string, RegExp> {
  const units = new Map<string, RegExp>()
  for (const answer of answers) {
    const unit = knownUnitOf(answer)
    if (unit) units.set(answer, unit)
  }
  const [, own] = [...units].find(([answer]) => OWN_DOLLARS.test(answer)) ?? []
  if (own) for (const answer of units.keys()) if (BARE_DOLLARS.test(answer)) units.set(answer, own)
  return units
}

/** Whether `$5` and `€5` stand among these: no two of a kind. */
export const knownUnitsOf = (answers: Iterable<string>): ReadonlySet<RegExp> =>
  new Set(unitsByAnswer(answers).values())

/** Whether lengths of time and the like are counted, of which people are often offered a few: `2 years`. */
export const areMeasures = (answers: Iterable<string>): boolean =>
  [...answers].every((answer) => MEASURES.some((each) => each === knownUnitOf(answer)))

/** What stands beside these numbers, in each way that people wrote it. */
export function unitsBeside(answers: Iterable<string>): string[] {
  const units = new Set<string>()
  const dashes = new Set<string>()
  for (const answer of answers)
    for (const unit of amountIn(answer)?.beside ?? [])
      (/^[.,]/.test(unit) ? dashes : units).add(unit)
  // `5,- €`, `Rp. 5`: whoever takes them away in this order is left with the number.
  return [...[...units].sort((a, b) => b.length - a.length), ...dashes]
}
