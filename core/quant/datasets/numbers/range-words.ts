/** Any of these words, whole; letters outside ASCII end a word, too. */
const words = (...each: string[]): RegExp =>
  new RegExp(`(?<!\\p{L})(?:${each.join('|')})(?!\\p{L})`, 'u')

/** What stands before a number, and what behind it in languages that put such words there. */
interface Shift {
  /**
   * Built with `words`, so it needs a whole word but may match anywhere in the text left of the
   * number. It has no `i` flag and its words are in small letters: an option has to come in lower
   * case to fit.
   */
  before: RegExp
  /**
   * Unlike `before`, this isn't held to whole words, as such endings are often written onto what
   * precedes them: in `18歳未満`, `歳` stands between the number and the word. Those with `$` count
   * only at the very end.
   */
  behind: RegExp
  /** Where an option with these words stands beside its number. */
  by: number
}

/** `Under 18`, `Menos de 18`, `18歳未満`; the first that fits holds. */
const SHIFTS: readonly Shift[] = [
  {
    before: words(
      '≤|up to|until|at most|(?:no|not) more than',
      'bis|bis zu|höchstens|nicht mehr als|jusqu.*|pas plus de|au plus|hasta|no más de|fino a|non più di|até|não mais de',
      'tot|t/m|niet meer dan|upp till|högst|inte mer än|op til|højst|ikke mere end|inntil',
      'do|nie więcej niż|až do|ne více než|en fazla|до|не (?:более|больше|більше)|έως|μέχρι|最多|最大',
      'enintään|korkeintaan|legfeljebb|cel mult|până la|최대|حتى|بحد أقصى|tối đa|đến|най-много|najviše|iki|līdz|kuni|עד|maksimal|hingga|sampai|fins a|najviac|največ|hadi|hanggang|تا|ไม่เกิน|ถึง',
    ),
    behind: /以内|まで|이하|까지|तक|পর্যন্ত/,
    by: -0.25,
  },
  {
    before: words(
      "<|under|below|(?:less|younger|fewer|shorter) than|unter|(?:weniger|jünger|kürzer) als|moins d(?:e|')",
      '(?:menos|menor(?:es)?) (?:de|que)|por debajo de|meno di|sotto i|abaixo de|(?:minder|jonger|korter) dan|onder',
      '(?:mindre|yngre|färre|færre|kortare|kortere) (?:än|end|enn)|(?:mniej|krócej|młodsz[aey]) niż|poniżej|(?:méně|mladší) než|pod',
      '(?:меньше|менее|младше|моложе)(?: чем)?|κάτω (?:από|των)|λιγότερ\\p{L}* από|μικρότερ\\p{L}* από|不到|少于|低于',
      '(?:менше|молодше)(?: ніж)?|alle|(?:vähemmän|nuorempi) kuin|(?:kevesebb|fiatalabb),? mint|sub|mai (?:pu[ţț]in|mic|tânăr) de',
      '(?:أقل|أصغر) من|دون|تحت|dưới|ít hơn|nhỏ hơn|под|по-малко от|ispod|manje od|mažiau nei|mazāk par|di bawah|kurang dari|פחות מ|מתחת ל(?:גיל)?',
      'menys de|menej ako|mladší ako|manj kot|mlajši od|mlađi od|alla|vähem kui|(?:کمتر|کوچکتر) از|زیر|chini ya|mas mababa sa|wala pang',
      '(?:ต่ำ|น้อย|อายุต่ำ|อายุน้อย)กว่า',
    ),
    behind: /未満|未满|以下|미만|küçük|altı|(?:dan|den) az|alatt|से कम|से नीचे|কম$|baino gutxiago/,
    by: -0.5,
  },
  {
    before: words(
      "(?<!=)>|over|above|(?:more|older|longer) than|über|(?:mehr|älter|länger) als|plus d(?:e|')",
      '(?:más|mayor(?:es)?) (?:de|que)|più di|oltre|sopra i|mais de|acima de|(?:meer|ouder|langer) dan|boven',
      '(?:mer|mere|fler|flere|äldre|ældre|eldre) (?:än|end|enn)|över|(?:więcej|dłużej|starsz[aey]) niż|powyżej|ponad|(?:více|starší) než|nad|přes',
      '(?:больше|более|старше)(?: чем)?|свыше|(?:πάνω|περισσότερ\\p{L}*|μεγαλύτερ\\p{L}*) από|άνω των|超过|多于|高于',
      '(?:більше|старше)(?: ніж)?|понад|yli|(?:enemmän|vanhempi) kuin|(?:több|idősebb),? mint|peste|mai (?:mult|mare|vârstnic) de',
      '(?:أكثر|أكبر) من|فوق|trên|nhiều hơn|lớn hơn|над|повече от|iznad|više od|virš|daugiau nei|virs|vairāk par|üle|di atas|lebih dari|יותר מ|מעל',
      'més de|viac ako|starší ako|več kot|starejši od|stariji od|rohkem kui|(?:بیشتر|بزرگتر) از|بالای|zaidi ya|mahigit|higit sa',
      '(?:มาก|สูง|เกิน|อายุมาก)กว่า|เกิน',
    ),
    behind:
      /以上|超|이상|초과|büyük|üstü|üzeri|(?:dan|den) fazla|felett|fölött|से (?:अधिक|ज़्यादा|ज्यादा|ऊपर)|और उससे अधिक|বেশি$|baino gehiago|ขึ้นไป/,
    by: 0.5,
  },
]

/** How far from its number an option stands: "Under 18" comes before "18–24". */
export function besideNumber(before: string, behind: string): number {
  // A second number makes words behind ambiguous, as they may belong to that one. `5以上10未満` is
  // split at 5, and `未満` would otherwise pull it down to 4.5; it stays at 5. Words before the
  // number still count.
  const isRange = /\d/.test(behind)
  // The order of `SHIFTS` matters. "no more than 5" also holds "more than", so the group for upper
  // limits has to be tried before the one for "over"; the other way round it would get 0.5 instead
  // of -0.25.
  const found = SHIFTS.find(
    (shift) => shift.before.test(before) || (!isRange && shift.behind.test(behind)),
  )
  // Shifts are smaller than 1, so that an option stays between whole neighbours: "under 18" at
  // 17.5, "up to 18" at 17.75, "18–24" at 18, "over 18" at 18.5. `optionPlace` adds this after
  // multiplying by thousands, so "under 5k" is 4999.5. Without such words the number stands for
  // itself.
  return found?.by ?? 0
}

/** Units of time in minutes, by how their words begin. */
const TIMES: readonly [unit: RegExp, length: number][] = (
  [
    ['min(?!ggu)|dakika|минут|דקות|хвилин|λεπτ|分|perc(?!ent)|분|دق|menit|phút|นาที|मिनट', 1],
    [
      'hour|stunde|heure|h(?!\\p{L})|hora|or[ae](?!\\p{L})|uur|uren|tim(?:m|er)|godz|hodin|saat|час|שע|ώρ|小时|時間|tunti|óra|годин|시간|ساع|jam(?!\\p{L})|giờ|ชั่วโมง|घंट|sat[ai]?(?!\\p{L})|valand|stund|tund',
      60,
    ],
    [
      'day|tag|jour|d[ií]a|giorn|dag|dni|dzień|dn[ůyí]?(?!\\p{L})|den(?!\\p{L})|gün|д(?:ень|н)|ימים|יום|(?:η)?μέρ|天|日|päiv|nap|zi(?:le)?(?!\\p{L})|일|يوم|أيام|روز|hari|ngày|วัน|दिन|dan[ai]?(?!\\p{L})|dien|päev',
      1440,
    ],
    [
      'week|woche|semaine|semana|settiman|we[ek]|veck|uge|tydz|tygod|týd|hafta|недел|שבוע|εβδομ|周|星期|週|viik|hét|săpt|тиж|주|أس[با]|هفته|minggu|tuần|สัปดาห์|सप्ताह|हफ्त|tjed|nedel|týžd|savait|nedēļ|nädal',
      10_080,
    ],
    [
      'month|monat|mois|mes(?:es)?(?!\\p{L})|mesi|mês|maand|månad|måned|miesi|měsíc|ay(?!\\p{L})|месяц|חודש|μήν|μην|个月|[ヶか]月|kuuk|hónap|lun[iă]|місяц|개월|달|أ?شه|ماه|bulan|tháng|เดือน|मही|mj?ese[cč]|mesiac|mėnes|mēnes|kuu(?!\\p{L})|kuud',
      43_800,
    ],
    [
      'year|jahr|ans?(?!\\p{L})|année|año|ann[io]|ano|jaar|år|rok|lat[ay]?(?!\\p{L})|let(?!\\p{L})|yıl|год|лет|שנ|χρόν|έτ|年|vuo|év|ani(?!\\p{L})|р(?:ік|ок)|년|سن|عام|أعوام|سال|tahun|năm|ปี|साल|वर्ष|godin|met(?:ai|ų|us)|gad[iu]|aasta',
      525_600,
    ],
  ] as const
).map(([begins, length]) => [
  new RegExp(`(?<![\\p{Script=Latin}\\p{Script=Cyrillic}])(?:${begins})`, 'u'),
  length,
])

/** How long the unit is that comes first behind a number; 0 for none. */
export function timeUnit(behind: string): number {
  // `search` gives -1 for a unit that isn't there, which has to go before sorting or it would come
  // first. In " days a week", day is found at 1 and week at 8, so 1440 wins. Where two begin at
  // the same place, the stable sort keeps the order of `TIMES`, the shorter unit first: hence
  // minutes exclude `minggu`, a week.
  const [first] = TIMES.map(([word, length]) => ({ at: behind.search(word), length }))
    .filter(({ at }) => at >= 0)
    .sort((a, b) => a.at - b.at)
  // `besideOne` relies on 0 being falsy: "one person" names no time and so gets no place, while
  // "less than an hour" gets 0.5 with unit 60.
  return first?.length ?? 0
}
