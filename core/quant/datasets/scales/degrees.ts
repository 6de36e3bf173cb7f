/*
 * Puts answers in order when they all say how much of one shared word, as `not important`,
 * `slightly important` and `very important` do. Each list of degrees is split into patterns with a
 * place, and the first answer that is no midpoint supplies the words to look for. A list fits when
 * the other answers leave the same word by its patterns. Midpoints such as `neutral` don't hold
 * the word, so they are set apart first and get the place that the list reserves for them.
 */
import { listed } from '../../model/answers'
import { type PointWay, pointOf, wayOf, wordIn } from './point-of'

/**
 * How much of something, from low to high: `~` is any word, as "important". Nobody offers all of these
 * points, but whichever they offer stand in this order. The ready-made scales also know the points that
 * nobody chose, so this is for the answers that are on none of them. `=` is where an answer of `MIDDLE` stands.
 */
const DEGREES: readonly string[] = [
  'no ~ at all, no ~|not a ~, hardly any ~|little ~|minor ~|small ~|slight ~|mild ~|low ~, =, some ~|moderate ~|medium ~, big ~|major ~|a lot of ~|much ~|serious ~|strong ~|large ~|high ~, huge ~|very big ~|very serious ~|severe ~',
  'never ~, hardly ever ~, rarely ~|seldom ~, =, sometimes ~|partly ~, often ~|mostly ~|usually ~, almost always ~, always ~',
  'überhaupt kein ~|überhaupt keine ~, kein ~|keine ~, kaum ~|wenig ~|geringe ~|kleines ~|kleine ~|leichte ~, =, etwas ~|mittlere ~|einige ~, viel ~|große ~|großes ~|starke ~|hohe ~, sehr viel ~|sehr große ~|sehr starke ~',
  'aucun ~|aucune ~, pas de ~, peu de ~|un peu de ~|faible ~|petit ~, =, assez de ~|~ modéré, beaucoup de ~|gros ~|fort ~|grand ~, énormément de ~|très gros ~',
  '全く~ない|まったく~ない, ~ない, あまり~ない, =, やや~る|まあ~る|少し~る, ~る, かなり~る|とても~る|非常に~る|よく~る',
  'not at all ~|not ~ at all|very un~|extremely un~|completely un~, not ~|un~|in~|im~, hardly ~, not very ~|not so ~|not too ~|not that ~|less ~, slightly ~|a little ~|a bit ~, =, somewhat ~, moderately ~, fairly ~|quite ~|rather ~|pretty ~, ~, very ~, extremely ~|completely ~|totally ~',
  'gar nicht ~|überhaupt nicht ~|sehr un~|völlig un~, nicht ~|un~, kaum ~, weniger ~|wenig ~|nicht so ~|eher nicht ~|eher un~, etwas ~, =, mäßig ~|mittelmäßig ~, eher ~|ziemlich ~|recht ~, ~, sehr ~, äußerst ~|extrem ~',
  'pas du tout ~|pas ~ du tout|très in~, pas ~|non ~|in~, peu ~|pas très ~|plutôt pas ~, un peu ~, =, moyennement ~|modérément ~, assez ~|plutôt ~, ~, très ~, extrêmement ~',
  'nada ~|para nada ~|muy in~, no ~|in~, poco ~|no muy ~, un poco ~, =, algo ~, medianamente ~|moderadamente ~, bastante ~, ~, muy ~, extremadamente ~|sumamente ~|totalmente ~|completamente ~',
  'nada ~|muito in~, não ~|sem ~|in~, pouco ~|não muito ~, um pouco ~, =, mais ou menos ~|moderadamente ~|razoavelmente ~, bastante ~, ~, muito ~, extremamente ~',
  "per niente ~|per nulla ~|affatto ~|molto in~, non ~|in~, poco ~|non molto ~, un po' ~, =, mediamente ~|moderatamente ~, abbastanza ~|piuttosto ~, ~, molto ~, estremamente ~",
  'helemaal niet ~|totaal niet ~|zeer on~|heel on~, niet ~|on~, niet zo ~|niet erg ~|weinig ~|minder ~, een beetje ~|enigszins ~, =, matig ~, redelijk ~|tamelijk ~|vrij ~, ~, erg ~|heel ~|zeer ~, uiterst ~|extreem ~',
  'inte alls ~, inte ~|o~, mindre ~|inte så ~|inte särskilt ~, lite ~|något ~, =, ganska ~, ~, mycket ~|väldigt ~, extremt ~',
  'slet ikke ~|slett ikke ~|overhovedet ikke ~|overhodet ikke ~|ikke ~ i det hele tatt|ikke ~ i det hele taget, ikke ~|u~, mindre ~|lite ~|ikke så ~|ikke særlig ~, lidt ~|litt ~, =, ret ~|ganske ~|nokså ~|nogenlunde ~|noenlunde ~, ~, meget ~|svært ~|veldig ~, ekstremt ~',
  'ei lainkaan ~|en lainkaan ~|ei ollenkaan ~, ei ~|en ~, ei kovin ~|en kovin ~|vähän ~, hieman ~|jonkin verran ~, =, melko ~|aika ~, ~, hyvin ~|erittäin ~|todella ~, äärimmäisen ~',
  'zupełnie nie~|bardzo nie~|w ogóle nie~|wcale nie~|całkowicie nie~, nie~, mało ~|niezbyt ~|raczej nie~, trochę ~, =, średnio ~|umiarkowanie ~, dość ~|raczej ~, ~, bardzo ~, niezwykle ~',
  'vůbec není ~|vůbec ne~|zcela ne~|vôbec nie je ~|vôbec ne~, není ~|nie je ~|ne~, málo ~|nepříliš ~|spíše ne~|skôr ne~, trochu ~, =, středně ~|stredne ~|částečně ~|čiastočne ~, docela ~|celkem ~|spíše ~|dosť ~|skôr ~, ~, velmi ~|veľmi ~, mimořádně ~|mimoriadne ~|přesně ~|presne ~',
  'egyáltalán nem ~, nem ~, kevésbé ~|nem túl ~|nem nagyon ~, kissé ~|kicsit ~, =, közepesen ~, eléggé ~|elég ~|inkább ~, ~, nagyon ~, rendkívül ~',
  'deloc ~, nu ~|ne~, puțin ~|nu foarte ~, oarecum ~, =, moderat ~, destul de ~, ~, foarte ~, extrem de ~',
  'hiç ~ değil, ~ değil, pek ~ değil|çok ~ değil, az ~, biraz ~, =, kısmen ~|orta derecede ~, oldukça ~, ~, çok ~, son derece ~',
  ...['mıyor/ıyor', 'miyor/iyor', 'muyor/uyor'].map((endings) => {
    // The ending changes with the verb, so each pair makes a list of its own. With `mıyor/ıyor`,
    // both `hiç kullanmıyor` and `çok kullanıyor` leave the stem `kullan`.
    const [not, does] = endings.split('/')
    return `hiç ~${not}, ~${not}, pek ~${not}|çok ~${not}, =, biraz ~${does}|kısmen ~${does}, oldukça ~${does}, ~${does}, çok ~${does}, tamamen ~${does}|tam olarak ~${does}`
  }),
  'καθόλου ~, όχι ~, λίγο ~|όχι πολύ ~, κάπως ~, =, μέτρια ~, αρκετά ~, ~, πολύ ~, πάρα πολύ ~|εξαιρετικά ~',
  'совсем не ~|совершенно не ~|вообще не ~|абсолютно не ~|очень не~|крайне не~|полностью не~, не ~|не~, не очень ~|мало ~|скорее не ~, немного ~, =, умеренно ~, скорее ~|довольно ~|достаточно ~, ~, очень ~, крайне ~|чрезвычайно ~',
  'зовсім не ~|взагалі не ~|абсолютно не ~|дуже не~|вкрай не~|повністю не~, не ~|не~, не дуже ~|мало ~|скоріше не ~, трохи ~, =, помірно ~, скоріше ~|досить ~|доволі ~, ~, дуже ~, надзвичайно ~|вкрай ~',
  '全く~ではない|まったく~ではない|全く~でない|まったく~でない, ~ではない|~でない, あまり~ではない|あまり~でない, =, 少し~|やや~|まあ~, ~, かなり~, とても~|非常に~|大変~, 極めて~',
  // How often somebody does it
  '전혀 ~지 않는다|전혀 ~지 않았다, 별로 ~지 않는다|별로 ~지 않았다, =, 조금 ~는다|어느 정도 ~는다, 꽤 ~는다|대체로 ~는다, 매우 ~는다|아주 잘 ~는다|정확히 ~는다',
  '전혀 안 ~, 안 ~, 거의 안 ~|드물게 ~, =, 가끔 ~|때때로 ~, 자주 ~|종종 ~, 거의 항상 ~|거의 매일 ~, 항상 ~|늘 ~|매일 ~',
  ...[
    'ない/る',
    'しない/する',
    'かない/く',
    'わない/う',
    'まない/む',
    'さない/す',
    'らない/る',
    'ばない/ぶ',
  ].map((endings) => {
    // An answer may fit several pairs, but only the right one leaves the same word everywhere: by
    // `ない/る`, `全く利用しない` and `よく利用する` leave `利用し` and `利用す`, while by `しない/する` both leave `利用`.
    const [not, does] = endings.split('/')
    return `全く~${not}|まったく~${not}|全然~${not}, ~${not}, ほとんど~${not}|めったに~${not}|滅多に~${not}, あまり~${not}, たまに~${does}, =, 時々~${does}|ときどき~${does}|少し~${does}|やや~${does}, よく~${does}|頻繁に~${does}|かなり~${does}, とても~${does}|とてもよく~${does}|非常によく~${does}, ほぼ毎日~${does}|ほとんどいつも~${does}, いつも~${does}|毎日~${does}|必ず~${does}`
  }),
  '完全不~|根本不~|一点也不~|一点都不~|非常不~|很不~, 不~, 不太~|不怎么~, 有点~, =, 比较~|较~, ~, 很~|非常~|十分~, 极其~',
  'изобщо не ~|изобщо не е ~|никак не ~|никак не е ~|съвсем не ~|много не~|напълно не~, не ~|не е ~|не~, не много ~|малко ~|по-скоро не ~|по-скоро не~, донякъде ~, =, умерено ~, доста ~|по-скоро ~, ~, много ~, изключително ~|напълно ~',
  'uopće ne ~|uopće nije ~|uopće nisam ~|uopšte nije ~|uopšte nisam ~|vrlo ne~|veoma ne~|jako ne~|potpuno ne~, ne ~|nije ~|nisam ~|ne~, malo ~|uglavnom ne~, donekle ~, =, umjereno ~, prilično ~|uglavnom ~, ~, vrlo ~|veoma ~|jako ~, izuzetno ~|iznimno ~|potpuno ~',
  'labai ne~|visai ne~|ļoti ne~|pavisam ne~, ne~, nelabai ~|ne pārāk ~, =, gana ~|diezgan ~, ~, labai ~|ļoti ~, itin ~|ārkārtīgi ~',
  'üldse mitte ~|üldse ei ole ~, ei ole ~|mitte ~, mitte eriti ~, =, üsna ~|pigem ~, ~, väga ~, äärmiselt ~',
  'hoàn toàn không ~|rất không ~, không ~, ít ~|không ~ lắm, hơi ~, =, khá ~|tương đối ~, ~, rất ~, cực kỳ ~|vô cùng ~',
  'sangat tidak ~|sama sekali tidak ~|tidak ~ sama sekali, tidak ~, kurang ~, =, agak ~, cukup ~|lumayan ~, ~, sangat ~|amat ~',
  'מאוד לא ~|בכלל לא ~|כלל לא ~|ממש לא ~|לא ~ בכלל|לא ~ כלל, לא ~, לא כל כך ~|לא ~ במיוחד|מעט ~|קצת ~, =, די ~|~ למדי|~ במידה מסוימת, ~, ~ מאוד|מאוד ~|~ מאד|מאד ~, ~ ביותר|~ במיוחד|~ לחלוטין',
  'غير ~ إطلاقا|غير ~ على الإطلاق|غير ~ أبدا, غير ~, =, ~ قليلا, ~ إلى حد ما|~ نوعا ما, ~, ~ جدا, ~ للغاية',
]

/**
 * One set serves all the lists, whatever their language. An answer in it says nothing about which
 * list fits; it only takes the place of `=` in the list that the other answers chose.
 */
const MIDDLE = listed(
  'neutral, teils/teils, teils teils, weder noch, mittel, neutre, neutro, neutrale, neutraal, varken eller, hverken eller, verken eller, neutraali, neutralnie, obojętne, neutrální, semleges, neutru, kararsızım, ουδέτερο, нейтрально, どちらともいえない, どちらとも言えない, どちらでもない, 普通, 一般, 中立, محايد, неутрален, неутрална, неутрално, ניטרלי, נייטרלי, נייטרלית, netral, biasa saja, neutralan, neutralno, neutralus, neutralu, neitrāls, neitrāli, neutraalne',
)

/** `Neither safe nor unsafe`, `Ni útil ni inútil` */
const NEITHER =
  /^(?:neither|weder|ni|ne|nem|noch|varken|hverken|verken|ani|ουτε|нито|ни|niti) .+ (?:nor|noch|ni|ne|nem|eller|ani|ουτε|нито|ни|niti) /

interface Degree extends PointWay {
  /** `very important`; there are members, too, and those who aren't. */
  saysHowMuch: boolean
}

/** One such letter is a word: `行` of `よく行く`. */
const IS_HAN = /\p{Script=Han}/u

/** All lists have "not" in the second place. */
const NOT = 1

/**
 * Commas part the places and `|` parts the wordings that share one. In the first list, `no ~ at
 * all` gets place 0, `no ~` and `not a ~` both get 1, and `=` stands at 3.
 */
const waysIn = (degrees: string) => {
  const points = listed(degrees)
  const ways = points.flatMap((point, place) =>
    point.split('|').map((way): Degree => {
      // The bare word and its plain negation only part people into two groups. `important` and
      // `not important` are no scale until something like `very important` stands beside them.
      const saysHowMuch = place !== NOT && way !== '~'
      return { ...wayOf(way, place), saysHowMuch }
    }),
  )
  // Each list needs its `=`: without one this would be -1, and a neutral answer would sort below
  // the lowest degree.
  return { ways, middle: points.indexOf('=') }
}

/**
 * Both are filled by the first call of `byDegree` and kept for later ones, as the lists never
 * change.
 */
let languages: readonly ReturnType<typeof waysIn>[] | undefined
let middles: ReadonlySet<string> | undefined

/**
 * The answers from low to high where each says how much of the same thing, as "important"; null for
 * others. They are as `pointOf` gives them.
 */
export function byDegree(answers: readonly string[]): readonly string[] | null {
  languages ??= DEGREES.map(waysIn)
  middles ??= new Set(MIDDLE.map(pointOf))
  // What is left must all hold the shared word. `neither safe nor unsafe` names it twice and fits
  // no degree, so it goes with the midpoints.
  const others = answers.filter((answer) => !middles?.has(answer) && !NEITHER.test(answer))
  const [first] = others
  // A single answer can't show which of its words is the shared one.
  if (!first || others.length < 2) return null
  // A word that all answers share must be in the first, so its words are the only ones to try. It
  // may be read in several ways: `not very important` leaves `very important` by `not ~`, but
  // `important` by `not very ~`. The other answers decide between them.
  for (const { ways, middle } of languages)
    for (const word of new Set(ways.map((way) => wordIn(first, way)))) {
      // A single letter is mostly a chance remainder, such as the `k` that `o~` would cut from
      // `ok`.
      if (!word || (word.length < 2 && !IS_HAN.test(word))) continue
      // Each answer gets the first pattern of this list that leaves the very same word. One answer
      // without such a pattern rules the word out for this list, and the search goes on.
      const found = others.map((answer) => ways.find((way) => wordIn(answer, way) === word))
      if (found.includes(undefined) || !found.some((way) => way?.saysHowMuch)) continue
      const places = new Map(others.map((answer, at) => [answer, found[at]!.place]))
      // Only the answers set apart above have no place of their own in the map. With `not
      // important`, `slightly important`, `neutral` and `very important`, the places in the
      // English list are 1, 4, 5 and 10.
      const placeOf = (answer: string) => places.get(answer) ?? middle
      // Two answers in one place have no order between them: `fairly important` and `quite
      // important` share one, and so do two midpoints. Then the next word or list is tried. An
      // answer given twice in the input fails here as well, so callers must pass different ones.
      // The sorting works on a copy and leaves the caller's array as it was.
      if (new Set(answers.map(placeOf)).size === answers.length)
        return [...answers].sort((a, b) => placeOf(a) - placeOf(b))
    }
  // No list gave all the answers different places, so nothing is said about their order.
  return null
}
