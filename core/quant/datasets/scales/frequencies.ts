import { pointOf } from './point-of'

/** The words by which one language says how often, a `_` for a blank; `12 month months` are twelve a year. */
interface Words {
  /** By themselves: `weekly`. */
  adverbs: string
  periods: string
  /** Only these words make a number one of times; 1 where the number stands apart. */
  times: string
  counts: string
  /** `every two weeks` */
  every: string
  never: string
  seldom: string
  less: string
  more: string
  nearly: string
  /** All else that stands between them and says nothing. */
  beside: string
}

const LANGUAGES: readonly Words[] = [
  {
    adverbs:
      '365 daily, 52 weekly, 26 fortnightly biweekly, 12 monthly, 4 quarterly, 1 yearly annually',
    periods: '365 day days, 52 week weeks, 26 fortnight, 12 month months, 4 quarter, 1 year years',
    times: '1 time times x, 1 once, 2 twice',
    counts: '1 one, 2 two couple, 3 three several few multiple many, 4 four, 5 five, 6 six',
    every: 'every each other',
    never: 'never not none no',
    seldom: 'rarely seldom infrequently hardly',
    less: 'less fewer',
    more: 'more over',
    nearly: 'almost nearly',
    beside:
      'a an per the than or and of in at least most to about around often frequently frequent ever',
  },
  {
    adverbs:
      '365 täglich, 52 wöchentlich, 12 monatlich, 4 vierteljährlich quartalsweise, 2 halbjährlich, 1 jährlich',
    periods:
      '365 tag tage tagen, 52 woche wochen, 12 monat monate monaten monats, 4 quartal, 1 jahr jahre jahren',
    times:
      '1 mal male x ×, 1 einmal, 2 zweimal, 3 dreimal paarmal mehrmals mehrmalig, 4 viermal, 5 fünfmal',
    counts: '1 ein eine, 2 zwei, 3 drei mehrere einige paar, 4 vier, 5 fünf, 6 sechs',
    every: 'jeden jede jedes alle',
    never: 'nie niemals gar nicht',
    seldom: 'selten seltener kaum',
    less: 'weniger',
    more: 'mehr öfter häufiger über',
    nearly: 'fast nahezu beinahe',
    beside:
      'pro noch letzten im in der die als oder bis zu ca etwa mindestens maximal am an und oft häufig',
  },
  {
    adverbs: '365 quotidiennement, 52 hebdomadairement, 12 mensuellement, 1 annuellement',
    periods: '365 jour jours, 52 semaine semaines, 12 mois, 4 trimestre, 1 an ans année',
    times: '1 fois x',
    counts: '1 une un, 2 deux, 3 trois plusieurs quelques, 4 quatre, 5 cinq, 6 six',
    every: 'chaque tous toutes',
    never: 'jamais pas du tout',
    seldom: 'rarement',
    less: 'moins',
    more: 'plus',
    nearly: 'presque quasiment',
    beside: 'par de d la le les l ou à au et que souvent fréquemment environ minimum',
  },
  {
    adverbs:
      '365 diariamente diario a-diario, 52 semanalmente semanal, 12 mensualmente mensual, 1 anualmente anual',
    periods: '365 día días, 52 semana semanas, 12 mes meses, 4 trimestre, 1 año años',
    times: '1 vez veces x',
    counts: '1 una un, 2 dos par, 3 tres varias algunas pocas, 4 cuatro, 5 cinco, 6 seis',
    every: 'cada todos todas',
    never: 'nunca jamás',
    seldom: 'raramente rara',
    less: 'menos',
    more: 'más',
    nearly: 'casi',
    beside: 'a al por la las el los en de o y que frecuentemente frecuencia con menudo',
  },
  {
    adverbs: '365 diariamente, 52 semanalmente, 12 mensalmente, 1 anualmente',
    periods: '365 dia dias, 52 semana semanas, 12 mês meses, 4 trimestre, 1 ano anos',
    times: '1 vez vezes x',
    counts: '1 uma um, 2 duas dois par, 3 três várias algumas poucas, 4 quatro, 5 cinco, 6 seis',
    every: 'cada todos todas todo toda',
    never: 'nunca jamais',
    seldom: 'raramente',
    less: 'menos',
    more: 'mais',
    nearly: 'quase',
    beside: 'a ao à por na no as os o ou e de do que frequentemente frequência com em',
  },
  {
    adverbs: '365 quotidianamente giornalmente, 52 settimanalmente, 12 mensilmente, 1 annualmente',
    periods: '365 giorno giorni, 52 settimana settimane, 12 mese mesi, 4 trimestre, 1 anno anni',
    times: '1 volta volte x',
    counts: '1 una un, 2 due paio, 3 tre più diverse alcune qualche, 4 quattro, 5 cinque, 6 sei',
    every: 'ogni tutti tutte',
    never: 'mai per niente',
    seldom: 'raramente',
    less: 'meno',
    more: 'oltre',
    nearly: 'quasi',
    beside: 'a al alla all’ all i le di o e che spesso frequentemente in',
  },
  {
    adverbs: '365 dagelijks, 52 wekelijks, 12 maandelijks, 4 driemaandelijks, 1 jaarlijks',
    periods: '365 dag dagen, 52 week weken, 12 maand maanden, 4 kwartaal, 1 jaar jaren',
    times: '1 keer keren maal x, 1 eenmaal, 2 tweemaal',
    counts: '1 een één, 2 twee, 3 drie meerdere enkele paar, 4 vier, 5 vijf, 6 zes',
    every: 'elke iedere elk ieder',
    never: 'nooit',
    seldom: 'zelden',
    less: 'minder',
    more: 'meer vaker',
    nearly: 'bijna',
    beside: 'per in de het dan of en tot vaak ongeveer ca',
  },
  {
    adverbs:
      '365 dagligen dagligt daglig, 52 veckovis ukentlig ugentligt, 12 månadsvis månedlig månedligt, 1 årligen årlig årligt',
    periods:
      '365 dag dagar dage dager dagen, 52 vecka veckan veckor uge ugen uger uke uka uken uker, 12 månad månaden månader måned måneden måneder, 4 kvartal, 1 år året',
    times: '1 gång gånger gang gange ganger x',
    counts:
      '1 en ett et én, 2 två to par, 3 tre flera flere några någon noen nogle, 4 fyra fire, 5 fem, 6 sex seks',
    every: 'varje hver varannan',
    never: 'aldrig aldri inte alls ikke slet slett',
    seldom: 'sällan sällsynt sjældent sjelden sjældnere sjeldnere',
    less: 'mindre färre',
    more: 'mer mere oftare oftere',
    nearly: 'nästan næsten nesten',
    beside: 'i om per pr än end enn eller och og till til ofta ofte av af ca',
  },
  {
    adverbs: '365 päivittäin, 52 viikoittain, 12 kuukausittain, 1 vuosittain',
    periods:
      '365 päivä päivässä, 52 viikko viikossa, 12 kuukausi kuukaudessa kuussa, 1 vuosi vuodessa',
    times: '1 kerran kertaa kertoja kerta x',
    counts:
      '1 yksi yhden, 2 kaksi pari, 3 kolme useita muutaman useamman, 4 neljä, 5 viisi, 6 kuusi',
    every: 'joka',
    never: 'en ei koskaan lainkaan',
    seldom: 'harvoin harvemmin',
    less: 'vähemmän',
    more: 'enemmän useammin yli',
    nearly: 'lähes melkein',
    beside: 'kuin tai ja noin',
  },
  {
    adverbs: '365 codziennie, 52 cotygodniowo, 12 comiesięcznie, 1 corocznie',
    periods:
      '365 dzień dziennie dni, 52 tydzień tygodniu tygodniowo tygodnie, 12 miesiąc miesiącu miesięcznie miesiące, 4 kwartał kwartale, 1 rok roku rocznie',
    times: '1 raz razy x',
    counts: '1 jeden, 2 dwa, 3 trzy kilka parę, 4 cztery, 5 pięć, 6 sześć',
    every: 'co każdego',
    never: 'nigdy wcale',
    seldom: 'rzadko rzadziej',
    less: 'mniej',
    more: 'więcej częściej',
    nearly: 'prawie niemal',
    beside: 'w na niż lub do i albo często',
  },
  {
    adverbs: '365 denně každodenně, 52 týdně týždenne, 12 měsíčně mesačne, 1 ročně ročne',
    periods:
      '365 den dny deň dni, 52 týden týdny týždeň týždne, 12 měsíc měsíce mesiac mesiace, 1 rok roky',
    times:
      '1 jednou krát raz x ×, 2 dvakrát, 3 třikrát trikrát několikrát niekoľkokrát vícekrát viackrát',
    counts: '1 jeden, 2 dva dvě, 3 tři tri několik, 4 čtyři štyri',
    every: 'každý každé',
    never: 'nikdy vůbec vôbec',
    seldom: 'zřídka málokdy zriedka',
    less: 'méně menej',
    more: 'více viac častěji častejšie',
    nearly: 'téměř skoro takmer',
    beside: 'za do v než ako nebo alebo až a často',
  },
  {
    adverbs: '365 naponta, 52 hetente, 12 havonta, 1 évente',
    periods: '365 nap, 52 hét héten, 12 hónap hónapban, 1 év évben',
    times: '1 egyszer alkalommal x, 2 kétszer, 3 háromszor többször néhányszor',
    counts: '1 egy, 2 két kettő, 3 három több néhány',
    every: 'minden',
    never: 'soha',
    seldom: 'ritkán ritkábban',
    less: 'kevesebbszer kevesebb',
    more: 'gyakrabban',
    nearly: 'majdnem szinte',
    beside: 'mint vagy és egy-egy',
  },
  {
    adverbs: '365 zilnic, 52 săptămânal, 12 lunar, 1 anual',
    periods: '365 zi zile, 52 săptămână săptămâni, 12 lună luni, 1 an ani',
    times: '1 dată ori x',
    counts: '1 o, 2 două, 3 trei câteva multe',
    every: 'fiecare',
    never: 'niciodată deloc',
    seldom: 'rar rareori',
    less: 'puțin',
    more: 'peste des',
    nearly: 'aproape',
    beside: 'pe de la în sau mai și',
  },
  {
    adverbs: '365 günde, 52 haftada, 12 ayda, 1 yılda',
    periods: '365 gün, 52 hafta, 12 ay, 1 yıl',
    times: '1 kez kere defa x',
    counts: '1 bir, 2 iki, 3 üç birkaç, 4 dört, 5 beş',
    every: 'her',
    never: 'hiç hiçbir zaman asla',
    seldom: 'nadiren seyrek',
    less: 'az',
    more: 'fazla sık',
    nearly: 'neredeyse hemen',
    beside: 'daha den dan ya da veya ve',
  },
  {
    adverbs: '365 καθημερινά, 52 εβδομαδιαία εβδομαδιαίως, 12 μηνιαία μηνιαίως, 1 ετησίως',
    periods: '365 μέρα ημέρα, 52 εβδομάδα, 12 μήνα, 1 χρόνο έτος',
    times: '1 φορά φορές x',
    counts: '1 μία μια, 2 δύο δυο, 3 τρεις μερικές λίγες αρκετές πολλές, 4 τέσσερις',
    every: 'κάθε',
    never: 'ποτέ καθόλου',
    seldom: 'σπάνια σπανιότερα',
    less: 'λιγότερο',
    more: 'περισσότερο περισσότερες πάνω',
    nearly: 'σχεδόν',
    beside: 'την τη το τον ή από και συχνά',
  },
  {
    adverbs:
      '365 ежедневно щодня щоденно, 52 еженедельно щотижня, 12 ежемесячно щомісяця, 1 ежегодно щороку',
    periods:
      '365 день дня дней дні, 52 неделю недели тиждень тижні, 12 месяц месяца місяць місяці, 4 квартал, 1 год года рік роки',
    times: '1 раз раза разів рази х',
    counts: '1 один, 2 два пару, 3 три несколько кілька декілька, 4 четыре чотири',
    every: 'каждый каждую каждые кожен кожного кожні',
    never: 'никогда вообще совсем не ніколи',
    seldom: 'редко реже рідко рідше',
    less: 'менее меньше менше',
    more: 'более больше чаще більше частіше',
    nearly: 'почти практически майже',
    beside: 'в на чем ніж или або и і до раз',
  },
  {
    adverbs: '365 ежедневно, 52 седмично ежеседмично, 12 месечно ежемесечно, 1 годишно ежегодно',
    periods:
      '365 ден деня дни, 52 седмица седмицата седмици, 12 месец месеца месеци, 1 година годината години',
    times: '1 път пъти веднъж',
    counts: '1 един една, 2 два две, 3 три няколко, 4 четири, 5 пет',
    every: 'всеки всяка',
    never: 'никога изобщо',
    seldom: 'рядко по-рядко',
    less: 'по-малко',
    more: 'повече по-често',
    nearly: 'почти',
    beside: 'в на от или и до през',
  },
  {
    adverbs: '365 dnevno svakodnevno, 52 tjedno nedeljno sedmično, 12 mjesečno mesečno, 1 godišnje',
    periods:
      '365 dan dana danu, 52 tjedan tjedna tjednu nedelja nedelje nedelji nedeljno, 12 mjesec mjeseca mjesecu mesec meseca, 1 godina godine godini',
    times: '1 put puta jednom, 2 dvaput, 3 triput',
    counts: '1 jedan, 2 dva dvije, 3 tri nekoliko par, 4 četiri, 5 pet',
    every: 'svaki svake svaka',
    never: 'nikad nikada',
    seldom: 'rijetko retko rjeđe ređe',
    less: 'manje',
    more: 'više češće',
    nearly: 'gotovo skoro',
    beside: 'u na od ili do i',
  },
  {
    adverbs: '365 יומי, 52 שבועי, 12 חודשי, 1 שנתי',
    periods: '365 ביום יום ימים, 52 בשבוע שבוע שבועות, 12 בחודש חודש חודשים, 1 בשנה שנה',
    times: '1 פעם פעמים, 2 פעמיים',
    counts: '1 אחת, 2 שתי, 3 שלוש כמה מספר, 4 ארבע, 5 חמש',
    every: 'כל מדי',
    never: 'אף_פעם אף_פעם_לא לעולם_לא מעולם_לא לא',
    seldom: 'לעיתים_רחוקות לעתים_רחוקות נדיר',
    less: 'פחות',
    more: 'יותר',
    nearly: 'כמעט',
    beside: 'או עד ו',
  },
  {
    adverbs: '365 يوميا, 52 أسبوعيا, 12 شهريا, 1 سنويا',
    periods: '365 يوم اليوم أيام, 52 أسبوع الأسبوع أسابيع, 12 شهر الشهر أشهر, 1 سنة السنة العام',
    times: '1 مرة مرات, 2 مرتين مرتان',
    counts: '1 واحدة, 2 اثنتين, 3 عدة بضع ثلاث, 4 أربع',
    every: 'كل',
    never: 'أبدا مطلقا إطلاقا لا',
    seldom: 'نادرا',
    less: 'أقل',
    more: 'أكثر',
    nearly: 'تقريبا',
    beside: 'في من أو إلى',
  },
  {
    adverbs: '365 harian, 52 mingguan, 12 bulanan, 1 tahunan',
    periods: '365 sehari hari, 52 seminggu minggu, 12 sebulan bulan, 1 setahun tahun',
    times: '1 kali sekali',
    counts: '1 satu, 2 dua, 3 tiga beberapa, 4 empat, 5 lima',
    every: 'setiap tiap',
    never: 'tidak_pernah belum_pernah',
    seldom: 'jarang',
    less: 'kurang',
    more: 'lebih',
    nearly: 'hampir',
    beside: 'per dari dalam atau dan',
  },
  {
    adverbs:
      '365 hàng_ngày hằng_ngày, 52 hàng_tuần hằng_tuần, 12 hàng_tháng hằng_tháng, 1 hàng_năm',
    periods: '365 ngày, 52 tuần, 12 tháng, 1 năm',
    times: '1 lần',
    counts: '1 một, 2 hai, 3 ba vài nhiều, 4 bốn',
    every: 'mỗi',
    never: 'không_bao_giờ chưa_bao_giờ không',
    seldom: 'hiếm_khi ít_khi',
    less: 'ít',
    more: 'hơn trên',
    nearly: 'gần_như hầu_như hầu',
    beside: 'trong hoặc đến',
  },
  {
    adverbs: '365 毎日 ほぼ毎日, 52 毎週, 12 毎月, 1 毎年',
    periods: '365 1日 日, 52 1週間 週間 週, 12 1か月 1ヶ月 1ヵ月 か月 ヶ月 カ月 月, 1 1年 年間 年',
    times: '1 回 度, 3 数回 何回か',
    counts: '1 一, 2 二, 3 三 数',
    every: 'ごと',
    never: 'まったくない 全くない まったくしない 全くしない しない ない 利用しない',
    seldom: 'めったにない ほとんどない まれに ほとんどしない',
    less: '未満 以下 それ以下',
    more: '以上 それ以上',
    nearly: 'ほぼ ほとんど',
    beside: 'に の くらい ぐらい 程度 ほど か',
  },
  {
    adverbs:
      '365 每天 每日 天天 매일, 52 每周 每週 每星期 매주, 12 每月 每个月 매월 매달, 1 每年 매년',
    periods:
      '365 天 日 하루 일, 52 周 週 星期 一周 일주일 주일 주, 12 月 个月 한달 달 월, 1 年 一年 년 연',
    times: '1 次 번 회, 3 数次 几次 多次 여러번 몇번',
    counts: '1 一 한, 2 两 二 두, 3 三 几 数 多 세 몇 여러, 4 四 네',
    every: '',
    never:
      '从不 从未 从来不 从来没有 没有 전혀 전혀없음 안함 안_함 안_한다 하지않음 하지_않음 없음',
    seldom: '很少 更少 드물게 거의안함 가끔',
    less: '不到 少于 以下 미만 이하 보다적게',
    more: '以上 超过 多于 이상 초과',
    nearly: '几乎 거의',
    beside: '至 到 或 에 정도',
  },
]

type Kind = keyof Words
interface Word {
  kind: Kind
  n: number
}
type Dictionary = readonly (readonly [written: string, word: Word])[]

/** The longest come first, as a Japanese word may begin like another. */
function dictionaryOf(words: Words): Dictionary {
  const all = (Object.entries(words) as [Kind, string][]).flatMap(([kind, text]) =>
    text.split(', ').flatMap((group) => {
      const [, n = '1', names = ''] = /^(?:(\d+) )?(.*)$/.exec(group) ?? []
      const each = names.split(' ').map((name) => pointOf(name.replaceAll('_', ' ')))
      return each.map((name) => [name, { kind, n: Number(n) }] as const)
    }),
  )
  return all.filter(([name]) => name).sort(([a], [b]) => b.length - a.length)
}

let dictionaries: readonly Dictionary[] | undefined

const NUMBER = /^(\d+)(?: ?[-~～〜/] ?(\d+))?/
const BETWEEN = /^[\s.'()/+-]+/
const LETTER = /^\p{L}/u
/** Japanese, Chinese and Korean words may follow each other without a blank. */
const WITHOUT_BLANKS = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}]/u

/** The words of an answer, or null where one is none of these. */
function wordsIn(answer: string, dictionary: Dictionary): Word[] | null {
  const found: Word[] = []
  for (let rest = answer; rest; ) {
    const blank = BETWEEN.exec(rest)?.[0]
    if (blank) {
      rest = rest.slice(blank.length)
      continue
    }
    const isWhole = (name: string) =>
      WITHOUT_BLANKS.test(name) || !LETTER.test(rest.slice(name.length))
    const [name, word] = dictionary.find(([each]) => rest.startsWith(each) && isWhole(each)) ?? []
    const [digits, from, to = from] = NUMBER.exec(rest) ?? []
    if (word) found.push(word)
    else if (digits) found.push({ kind: 'counts', n: (Number(from) + Number(to)) / 2 })
    else return null
    rest = rest.slice((name ?? digits ?? '').length)
  }
  return found
}

/** `3 times`, `5 Mal`: numbers, of which one wants the mean. */
const COUNTED = /^\d+ ?\p{L}+$/u
/** `1920x1080` */
const MEASURED = /\d ?[x×] ?\d/

/** "Less often" comes behind "never", and "more often" behind all others. */
const SELDOM = 0.01
const MOST_OFTEN = 10_000

/** How often a year; null where an answer says nothing of it, as "2 weeks". */
function rateOf(answer: string, dictionary: Dictionary): number | null {
  const words = wordsIn(answer, dictionary)
  if (!words) return null
  const numbersOf = (...kinds: Kind[]) =>
    words.flatMap(({ kind, n }) => (kinds.includes(kind) ? n : []))
  const has = (...kinds: Kind[]) => numbersOf(...kinds).length > 0
  if (has('never')) return has('times') ? null : has('seldom') ? SELDOM / 2 : 0
  const [period, ...others] = new Set(numbersOf('adverbs', 'periods'))
  if (others.length > 0) return null
  if (!period && !has('times', 'counts'))
    return has('seldom', 'less') ? SELDOM : has('more') ? MOST_OFTEN : null
  if (!has('adverbs', 'times', 'every')) return null

  const counts = numbersOf('counts', 'times').filter((n) => n !== 1)
  const count = counts.length > 0 ? counts.reduce((sum, n) => sum + n, 0) / counts.length : 1
  const isEvery = has('every') && !has('times') // every two weeks
  const beside = has('less') ? 0.6 : has('more') ? 1.4 : has('nearly') ? 0.9 : 1
  return (period ?? 1) * (isEvery ? 1 / count : count) * beside
}

/**
 * The answers from low to high where each says how often something happens: `Never`, `1–2 times a month`,
 * `Weekly`; null for others. They are as `pointOf` gives them.
 */
export function byFrequency(answers: readonly string[]): readonly string[] | null {
  if (answers.every((answer) => COUNTED.test(answer) || MEASURED.test(answer))) return null
  dictionaries ??= LANGUAGES.map(dictionaryOf)
  for (const dictionary of dictionaries) {
    const rates = new Map<string, number>()
    for (const answer of answers) {
      const rate = rateOf(answer, dictionary)
      if (rate === null) break
      rates.set(answer, rate)
    }
    const different = new Set(rates.values())
    const isTold = [...different].some((rate) => rate > SELDOM && rate < MOST_OFTEN)
    if (different.size === answers.length && isTold)
      return [...answers].sort((a, b) => rates.get(a)! - rates.get(b)!)
  }
  return null
}
