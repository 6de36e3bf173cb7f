/** Any of these words, whole; letters outside ASCII end a word, too. */
const words = (...each: string[]): RegExp =>
  new RegExp(`(?<!\\p{L})(?:${each.join('|')})(?!\\p{L})`, 'u')

/** What stands before a number, and what behind it in languages that put such words there. */
interface Shift {
  before: RegExp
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
      'do|nie więcej niż|až do|ne více než|en fazla|до|не (?:более|больше)|έως|μέχρι|最多|最大',
    ),
    behind: /以内|まで/,
    by: -0.25,
  },
  {
    before: words(
      '<|under|below|(?:less|younger|fewer) than|unter|(?:weniger|jünger) als|moins de',
      '(?:menos|menor(?:es)?) (?:de|que)|por debajo de|meno di|sotto i|abaixo de|(?:minder|jonger) dan|onder',
      '(?:mindre|yngre|färre|færre) (?:än|end|enn)|(?:mniej|młodsz[aey]) niż|poniżej|(?:méně|mladší) než|pod',
      '(?:меньше|менее|младше|моложе)(?: чем)?|κάτω (?:από|των)|λιγότερ\\p{L}* από|μικρότερ\\p{L}* από|不到|少于|低于',
    ),
    behind: /未満|未满|以下|(?:küçük|altı|altında|(?:dan|den) az)(?!p{L})/,
    by: -0.5,
  },
  {
    before: words(
      '(?<!=)>|over|above|(?:more|older) than|über|(?:mehr|älter) als|plus de',
      '(?:más|mayor(?:es)?) (?:de|que)|più di|oltre|sopra i|mais de|acima de|(?:meer|ouder) dan|boven',
      '(?:mer|mere|fler|flere|äldre|ældre|eldre) (?:än|end|enn)|över|(?:więcej|starsz[aey]) niż|powyżej|ponad|(?:více|starší) než|nad|přes',
      '(?:больше|более|старше)(?: чем)?|свыше|(?:πάνω|περισσότερ\\p{L}*|μεγαλύτερ\\p{L}*) από|άνω των|超过|多于|高于',
    ),
    behind: /以上|超|(?:büyük|üstü|üzeri|üzerinde|(?:dan|den) fazla)(?!p{L})/,
    by: 0.5,
  },
]

/** How far from its number an option stands: "Under 18" comes before "18–24". */
export function besideNumber(before: string, behind: string): number {
  const isRange = /\d/.test(behind)
  const found = SHIFTS.find(
    (shift) => shift.before.test(before) || (!isRange && shift.behind.test(behind)),
  )
  return found?.by ?? 0
}

/** None of what is counted, or at no time. */
export const SAYS_NONE =
  /^(?:never|none?|nie|nein|keine?|jamais|non|aucune?|nunca|ningun[oa]|ningún|mai|nessun[oa]?|nenhuma?|não|nooit|nee|geen|aldrig?|nej|nei|ingen|nigdy|nikdy|žádn[ýáé]|hiç|hayır|никогда|нет|ποτέ|όχι|なし|没有|从不)$/u

/** Units of time in minutes, by how their words begin. */
const TIMES: readonly [unit: RegExp, length: number][] = (
  [
    ['min|dakika|минут|λεπτ|分', 1],
    [
      'hour|stunde|heure|h(?!\\p{L})|hora|or[ae](?!\\p{L})|uur|uren|tim(?:m|er)|godz|hodin|saat|час|ώρ|小时|時間',
      60,
    ],
    [
      'day|tag|jour|d[ií]a|giorn|dag|dni|dzień|dn[ůyí]?(?!\\p{L})|den(?!\\p{L})|gün|д(?:ень|н)|(?:η)?μέρ|天|日',
      1440,
    ],
    [
      'week|woche|semaine|semana|settiman|we[ek]|veck|uge|tydz|tygod|týd|hafta|недел|εβδομ|周|星期|週',
      10_080,
    ],
    [
      'month|monat|mois|mes(?:es)?(?!\\p{L})|mesi|mês|maand|månad|måned|miesi|měsíc|ay(?!\\p{L})|месяц|μήν|μην|个月|[ヶか]月',
      43_800,
    ],
    [
      'year|jahr|ans?(?!\\p{L})|année|año|ann[io]|ano|jaar|år|rok|lat[ay]?(?!\\p{L})|let(?!\\p{L})|yıl|год|лет|χρόν|έτ|年',
      525_600,
    ],
  ] as const
).map(([begins, length]) => [
  new RegExp(`(?<![\\p{Script=Latin}\\p{Script=Cyrillic}])(?:${begins})`, 'u'),
  length,
])

/** How long the unit is that comes first behind a number; 0 for none. */
export function timeUnit(behind: string): number {
  const [first] = TIMES.map(([word, length]) => ({ at: behind.search(word), length }))
    .filter(({ at }) => at >= 0)
    .sort((a, b) => a.at - b.at)
  return first?.length ?? 0
}
