import { isNoAnswer } from '../../model/missing-answers'
import { pointOf } from './point-of'

/**
 * Scales between two opposite words, whichever of their points a form offers: `Very difficult, Difficult, Neither
 * easy nor difficult, Easy, Very easy`. Each language has what makes a word stronger, what makes it weaker, what
 * lies in the middle, and the pairs from low to high, by how their words begin.
 */
const LANGUAGES: readonly [strong: string, weak: string, middle: string, pairs: string][] = [
  [
    'very|extremely|too|completely|totally|fully|much|far|a lot|definitely|certainly|significantly',
    'slightly|somewhat|mostly|a little|a bit|probably|rather|fairly',
    'maybe|perhaps|not sure|unsure|the same|same|about the same|unchanged|no change|no different|neutral|average|ok',
    "difficult|hard/easy|simple, unlikely/likely, worse/better, less|fewer/more, little|few/much|many, no|not|won't|will not/yes|will|, dissatisfied|unsatisfied|unhappy/satisfied|happy, short/long, small/big, bad/good, unclear/clear, slow/fast, expensive/cheap, unpleasant/pleasant, boring/interesting, unfriendly/friendly, unsafe/safe, dirty/clean",
  ],
  [
    'sehr|äußerst|völlig|total|voll und ganz|zu|viel|deutlich|stark|auf jeden fall|ganz sicher|bestimmt|sicher',
    'etwas|eher|überwiegend|leicht|wahrscheinlich|vermutlich',
    'vielleicht|gleich|gleich geblieben|unverändert|genauso|weder noch|neutral|mittel|teils teils|weiß nicht genau',
    'schwierig|schwer|kompliziert/leicht|einfach, unwahrscheinlich/wahrscheinlich, schlechter|verschlechtert/besser|verbessert, weniger|seltener/mehr|öfter|häufiger, nein|nicht/ja|schon|, unzufrieden/zufrieden, kurz/lang, klein/groß, unklar/klar, langsam/schnell, teuer/günstig|billig, langweilig/interessant, unfreundlich/freundlich, unsicher/sicher, schmutzig/sauber',
  ],
  [
    'très|extrêmement|trop|tout à fait|totalement|bien|beaucoup|nettement|certainement|sûrement',
    'assez|plutôt|un peu|probablement',
    'peut-être|pareil|identique|inchangé|stable|neutre|moyen',
    'difficile|compliqué/facile|simple, improbable|peu probable/probable, pire|moins bon|moins bien/meilleur|mieux, moins/plus, non|pas/oui|, insatisfait|mécontent/satisfait|content, court/long, petit/grand, lent/rapide, cher/bon marché, ennuyeux/intéressant',
  ],
  [
    'muy|mucho|demasiado|totalmente|completamente|seguro que|extremadamente|seguro que|sin duda|definitivamente',
    'algo|un poco|bastante|probablemente',
    'quizás|quizá|tal vez|igual|sin cambios|neutral|regular|normal',
    'difícil|complicado/fácil|sencillo, improbable|poco probable/probable, peor/mejor, no/sí|, insatisfecho|descontento/satisfecho|contento, corto/largo, lento/rápido, caro/barato, menos/más, aburrido/interesante',
  ],
  [
    'molto|estremamente|troppo|del tutto|completamente|decisamente|sicuramente',
    "abbastanza|piuttosto|un po'|probabilmente",
    'forse|uguale|invariato|lo stesso|come prima|neutro|neutrale|normale',
    'difficil|complicat/facil|semplic, improbabil|poco probabil/probabil, peggio|peggior/meglio|miglior, meno/più, no/sì|, insoddisfatt|scontent/soddisfatt|content, cort/lung, lent/veloc, car/economic|convenient, noios/interessant',
  ],
  [
    'muito|demais|extremamente|totalmente|completamente|com certeza|certamente|definitivamente',
    'um pouco|razoavelmente|provavelmente|pouco',
    'talvez|igual|sem mudança|o mesmo|neutro|regular|normal',
    'difícil|complicado/fácil|simples, improvável/provável, pior/melhor, discord/concord, não/sim|, insatisfeit/satisfeit, curto/longo, lento/rápido, caro/barato, menos/mais, chato/interessante',
  ],
  [
    'zeer|heel|sterk|te|helemaal|volledig|erg|veel|absoluut|zeker|beslist',
    'een beetje|iets|redelijk|waarschijnlijk|vrij',
    'misschien|hetzelfde|gelijk|onveranderd|even goed|neutraal|gemiddeld',
    'moeilijk|lastig/makkelijk|gemakkelijk|eenvoudig, onwaarschijnlijk/waarschijnlijk, slechter/beter, oneens/eens, minder/meer, niet|nee/wel|ja|, ontevreden/tevreden, kort/lang, langzaam/snel, duur/goedkoop, saai/interessant',
  ],
  [
    'mycket|väldigt|sterkt|starkt|alldeles|för|for|helt|alt|altfor|meget|veldig|svært|mye|betydligt|absolut|definitivt|helt sikkert|säkert',
    'lite|ganska|lidt|litt|ganske|ret|troligen|sannsynligvis|nok|kanske',
    'kanske|måske|kanskje|oförändra|uændre|uendre|samma|det samme|som förut|neutral|lika bra',
    'svår|svært|vanskelig/lätt|let|lett|nem|enkel, osannolik|usandsynlig|usannsynlig/sannolik|sandsynlig|sannsynlig, mindre|färre|færre/mer|fler|flere, uenig/enig, sämre|værre|dårligere|verre/bättre|bedre, nej|nei|inte|ikke/ja|, missnöjd|utilfreds|misfornøyd/nöjd|tilfreds|fornøyd, kort/lång|lang, treg/rask, långsam|langsom/snabb|hurtig|rask, dyr/billig',
  ],
  [
    'erittäin|hyvin|vahvasti|aivan|liian|täysin|todella|paljon|selvästi|varmasti|ehdottomasti',
    'melko|hieman|vähän|jonkin verran|luultavasti',
    'ehkä|ennallaan|sama|samanlainen|ei muutosta|neutraali',
    'vaikea|hankala/helppo|yksinkertai, epätodennäköi/todennäköi, huono|huonompi|heikompi/hyvä|parempi, eri mieltä/samaa mieltä, vähemmän/enemmän, ei|en/kyllä|, tyytymätön/tyytyväi, lyhyt/pitkä, hidas/nopea, kallis/halpa|edulli, tylsä/kiinnostava',
  ],
  [
    'bardzo|dużo|za|zbyt|zupełnie|całkowicie|w pełni|w ogóle|znacznie|o wiele|zdecydowanie|na pewno',
    'trochę|raczej|dość|nieco|prawdopodobnie|chyba',
    'może|być może|bez zmian|tak samo|podobnie|neutralnie|średnio',
    'trudn/łatw, mało prawdopodobn|nieprawdopodobn/prawdopodobn, gorz|gorsz/lepi|lepsz, mniej/więcej, nie/tak|, niezadowolon/zadowolon, krótk/dług, drogo/tanio, woln/szybk, drog/tani, nudn/ciekaw',
  ],
  [
    'velmi|veľmi|silně|silne|příliš|príliš|moc|zcela|úplně|úplne|mnohem|oveľa|hodně|výrazně|určitě|rozhodně|rozhodne',
    'trochu|spíše|skôr|celkem|docela|dosť|pravděpodobně|asi',
    'možná|možno|stejn|rovnak|beze změny|bez zmeny|neutrální|průměrn',
    'těžk|ťažk|obtížn|složit|náročn/snadn|lehk|ľahk|jednoduch, nepravděpodobn|nepravdepodobn/pravděpodobn|pravdepodobn, horší|hůř|hůře|horšie/lepší|lépe|lepšie, nesouhlas|nesúhlas/souhlas|súhlas, méně|menej/více|víc|viac, ne|nie/ano|áno|, nespokojen/spokojen, krátk/dlouh|dlh, pomal/rychl|rýchl, drah/levn|lacn',
  ],
  [
    'nagyon|sokkal|teljesen|túl|rendkívül|biztosan|határozottan',
    'kissé|kicsit|elég|inkább|valószínűleg|talán',
    'talán|ugyanolyan|ugyanúgy|változatlan|ugyanaz|semleges|közepes',
    'nehéz|bonyolult/könnyű|egyszerű, valószínűtlen/valószínű, rosszabb/jobb, nem értek egyet/egyetért, kevesebb|kevésbé/több|jobban, nem/igen|, elégedetlen/elégedett, rövid/hosszú, lassú/gyors, drága/olcsó',
  ],
  [
    'foarte|mult|prea|total|complet|mult mai|cu siguranță|sigur|categoric',
    'puțin|destul de|mai degrabă|oarecum|probabil',
    'poate|la fel|neschimbat|același|neutru|mediu',
    'greu|dificil|complicat/ușor|simplu, improbabil|puțin probabil/probabil, mai rău|mai slab|mai prost/mai bine|mai bun, nu/da|, nu sunt de acord|împotrivă/sunt de acord|de acord, nemulțumit/mulțumit, scurt/lung, lent/rapid, scump/ieftin',
  ],
  [
    'çok|çok daha|fazla|aşırı|tamamen|son derece|kesinlikle|mutlaka',
    'biraz|biraz daha|oldukça|muhtemelen',
    'belki|aynı|değişmedi|değişiklik yok|nötr|orta|kararsızım',
    'zor|güç/kolay|basit, olası değil|düşük ihtimal/olası, kötü|daha kötü/iyi|daha iyi, düşük ihtimal/yüksek ihtimal, daha az|az/daha fazla|daha çok, hayır/evet|, memnuniyetsiz|memnun değil/memnun, kısa/uzun, yavaş/hızlı, pahalı/ucuz',
  ],
  [
    'πολύ|υπερβολικά|εξαιρετικά|απόλυτα|πλήρως|εντελώς|σαφώς|σίγουρα|οπωσδήποτε',
    'λίγο|κάπως|αρκετά|μάλλον|πιθανόν',
    'ίσως|το ίδιο|ίδιο|αμετάβλητο|ουδέτερο|μέτριο',
    'δύσκολ/εύκολ, απίθαν/πιθαν, χειρότερ/καλύτερ, διαφων/συμφων, λιγότερ/περισσότερ, όχι/ναι|, δυσαρεστημέν/ικανοποιημέν, σύντομ/μεγάλ, αργ/γρήγορ, ακριβ/φθην',
  ],
  [
    'очень|категорически|категорично|абсолютно|слишком|занадто|надто|намного|полностью|совершенно|совсем|гораздо|значительно|крайне|точно|определенно|обязательно|дуже|повністю|зовсім|набагато|значно|вкрай|обовязково|напевно',
    'немного|скорее|довольно|чуть|вероятно|трохи|скоріше|доволі|досить|мабуть',
    'возможно|может быть|без изменений|так же|не изменилось|нейтрально|можливо|може|без змін|так само|не змінилося|нейтрально',
    'трудн|сложн|тяжел|важк|складн/легк|прост, маловероятн|малоймовірн/вероятн|ймовірн, хуже|гірш/лучше|кращ, не соглас|не згод/соглас|згод, против|проти/за, меньше|менее|менше/больше|более|більше, нет|ні/да|так|, недовол|незадоволен/довол|задоволен, коротк/длинн|довг, медленн|повільн/быстр|швидк, дорог/дешев',
  ],
  [
    'много|твърде|прекалено|доста повече|напълно|съвсем|значително|изключително|със сигурност|определено',
    'малко|донякъде|по-скоро|доста|вероятно',
    'може би|без промяна|същ|неутрално|средно',
    'трудн|сложн/лесн|прост, малко вероятн|невероятн/вероятн, по-зл|по-лош/по-добр, по-малко/повече, не/да|, недовол/довол, кратк/дълг, бавн/бърз, скъп/евтин',
  ],
  [
    'vrlo|veoma|previše|pre|potpuno|jako|mnogo|puno|znatno|sigurno|definitivno|zelo|veliko',
    'malo|donekle|prilično|uglavnom|vjerojatno|verovatno|vjerovatno',
    'možda|isto|nepromijenjeno|nepromenjeno|bez promjene|bez promene|neutralno|osrednje',
    'teško|težak|teška/lako|lak|laka|jednostavn, malo vjerojatn|malo verovatn|nevjerojatn/vjerojatn|verovatn, lošij|gor|slabij/bolj, ne/da|, nezadovolj/zadovolj, kratk/dug, spor/brz, skup/jeftin',
  ],
  [
    'とても|強く|ずっと|すぎる|非常に|大変|かなり|絶対に|必ず',
    '少し|やや|まあまあ|たぶん|おそらく',
    'どちらともいえない|どちらとも言えない|どちらでもない|変わらない|同じ|普通|わからない',
    '難しい|わかりにくい|分かりにくい|使いにくい/簡単|易しい|わかりやすい|分かりやすい|使いやすい, 悪くなった|悪化した/良くなった|よくなった|改善した, 悪い|悪かった/良い|よい|良かった, 悪/良, 反対/賛成, 可能性が低い/可能性が高い, いいえ/はい, 不満/満足, 短い|短/長い|長, 利用しない|使わない|行かない/利用する|使う|行く, 遅い/速い|早い, 高い|高/安い|安',
  ],
  [
    '非常|强烈|很|太|十分|很多|多了|肯定|一定|绝对',
    '比较|有点|一些|一点|可能|也许|较',
    '不确定|没有变化|没变|一样|差不多|一般|说不准|不好说|也许',
    '困难|难/容易|简单, 不会/会, 不满意/满意, 短/长, 不可能/可能, 差|变差|更差/好|变好|更好, 少|更少/多|更多, 反对/赞成|支持, 慢/快, 贵|贵了/便宜',
  ],
  [
    '매우|강하게|너무|훨씬|아주|절대|확실히|반드시|정말',
    '조금|약간|다소|아마|아마도',
    '보통|변화 없음|그대로|비슷함|모르겠다|잘 모르겠다|중간',
    '어려움|어렵다|어려웠다/쉬움|쉽다|쉬웠다, 나빠짐|나빠졌다/좋아짐|좋아졌다, 나쁨|나빴다/좋음|좋았다, 적다|줄었다/많다|늘었다, 반대/찬성, 가능성 낮음/가능성 높음, 불만족/만족, 짧음/김, 아니다|아니요|안 한다/그렇다|예|한다, 느림/빠름, 비쌈|비싸다/저렴함|저렴하다|싸다',
  ],
  [
    'جدا|بشدة|تماما|بكثير|للغاية|بالتأكيد|حتما',
    'قليلا|نوعا ما|ربما|إلى حد ما',
    'ربما|كما هي|كما هو|نفس الشيء|لم يتغير|محايد|متوسط|لست متأكدا|لا أدري',
    'صعب/سهل, أسوأ/أفضل, أقل/أكثر, أعارض/أؤيد, مستبعد/محتمل, لا/نعم, غير راض/راض, غير محتمل/محتمل, بطيء/سريع, غال/رخيص',
  ],
  [
    'מאוד|מאד|בתוקף|הרבה|מדי|יותר מדי|בהחלט|בטוח|בטוח ש|בוודאות',
    'קצת|די|כנראה|כנראה ש|מעט',
    'אולי|אותו דבר|ללא שינוי|לא השתנה|ניטרלי|בינוני|סביר',
    'קשה|מסובך/קל|פשוט, פחות טוב|גרוע יותר/יותר טוב|טוב יותר, פחות/יותר, מתנגד/תומך, לא/כן, לא מרוצה/מרוצה, לא סביר/סביר, איטי/מהיר, יקר/זול',
  ],
  [
    'rất|quá|mạnh|nhiều|cực kỳ|chắc chắn|vô cùng',
    'hơi|khá|một chút|có lẽ|có thể',
    'không chắc|có lẽ|như cũ|không đổi|không thay đổi|bình thường|trung bình',
    'khó/dễ, tệ hơn|kém hơn/tốt hơn, ít hơn/nhiều hơn, phản đối/ủng hộ, không/có, không hài lòng|thất vọng/hài lòng, ngắn/dài, chậm/nhanh, đắt/rẻ',
  ],
  [
    'sangat|jauh|terlalu|sekali|pasti|amat',
    'agak|sedikit|cukup|mungkin',
    'mungkin|belum tahu|sama saja|sama|tidak berubah|biasa saja|netral|sedang',
    'sulit|sukar|susah/mudah|gampang, lebih buruk/lebih baik, lebih sedikit|lebih jarang/lebih banyak|lebih sering, menentang/mendukung, tidak/ya, tidak puas|kecewa/puas, pendek/panjang, tidak mungkin/mungkin, lambat/cepat, mahal/murah',
  ],
]

const STRONG = 3
const PLAIN = 2
const WEAK = 1

interface Language {
  /** How much each word before or behind another one makes of it. */
  degrees: readonly (readonly [word: string, degree: number])[]
  middle: readonly string[]
  pairs: readonly (readonly [low: readonly string[], high: readonly string[]])[]
}

const wordsOf = (text: string): readonly string[] => text.split('|').map(pointOf)

const languageOf = ([strong, weak, middle, pairs]: (typeof LANGUAGES)[number]): Language => ({
  degrees: [
    ...wordsOf(strong).map((word) => [word, STRONG] as const),
    ...wordsOf(weak).map((word) => [word, WEAK] as const),
  ].sort(([a], [b]) => b.length - a.length),
  middle: wordsOf(middle),
  pairs: pairs.split(', ').map((pair) => {
    const [low = '', high = ''] = pair.split('/')
    return [wordsOf(low), wordsOf(high)] as const
  }),
})

/** `трудно` and `трудный` begin alike. */
const LONGEST_ENDING = 5
const WITHOUT_ENDINGS = 3
/** What follows its neighbour without a blank */
const IS_JOINED = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hebrew}]/u

const isFormOf = (word: string, stem: string): boolean =>
  word === stem ||
  (stem.length >= WITHOUT_ENDINGS &&
    word.startsWith(stem) &&
    word.length <= stem.length + LONGEST_ENDING &&
    !word.includes(' ', stem.length))

const isOneOf = (word: string, stems: readonly string[]): boolean =>
  stems.some((stem) => isFormOf(word, stem))

const isStrong = (answer: string, { degrees }: Language): boolean =>
  degrees.some(
    ([word, degree]) => degree === STRONG && (answer.startsWith(word) || answer.endsWith(word)),
  )

/** What is left of `very easy`, and how much `very` makes of it. */
function* partsOf(
  answer: string,
  { degrees }: Language,
): Generator<[word: string, degree: number]> {
  yield [answer, PLAIN]
  for (const [word, degree] of degrees) {
    if (answer === word) yield ['', degree] // "Definitely" is a yes.
    const blank = IS_JOINED.test(word) ? '' : ' '
    const rests = [
      answer.startsWith(word + blank) ? answer.slice(word.length).trim() : '',
      answer.endsWith(blank + word) ? answer.slice(0, -word.length).trim() : '',
    ]
    for (const rest of rests.filter(Boolean)) {
      yield [rest, degree]
      // `a bit too expensive`
      for (const [second, its] of degrees)
        if (rest.startsWith(`${second} `))
          yield [rest.slice(second.length + 1), Math.min(degree, its)]
    }
  }
}

/** Below 0 for the low side, above for the high one; null for what is no point between these two. */
function placeOf(
  answer: string,
  language: Language,
  [low, high]: Language['pairs'][number],
): number | null {
  if (isOneOf(answer, language.middle)) return 0
  for (const [word, degree] of partsOf(answer, language)) {
    if (isOneOf(word, low)) return -degree
    if (isOneOf(word, high)) return degree
  }
  const words = answer.split(/[\s/]+/)
  const names = (stems: readonly string[]) => words.some((word) => isOneOf(word, stems))
  // `Neither easy nor difficult`
  return names(low) && names(high.filter(Boolean)) ? 0 : null
}

/** Two points on each side leave nothing but the middle for another: `Just right`, `Lagom`. */
function hasGap(places: ReadonlyMap<string, number | null>): boolean {
  const known = [...places.values()].filter((place) => place !== null)
  return known.length === 4 && known.filter((place) => place < 0).length === 2 && !known.includes(0)
}

let languages: readonly Language[] | undefined

/**
 * The answers from low to high where all lie between the same two opposites; null for others. "No, maybe, yes" alone
 * is no scale: some must say how much. They are as `pointOf` gives them.
 */
export function byOpposites(answers: readonly string[]): readonly string[] | null {
  if (answers.length < 3) return null
  languages ??= LANGUAGES.map(languageOf)
  for (const language of languages) {
    // Most columns have other answers, and there may be thousands.
    if (!answers.some((answer) => isStrong(answer, language))) continue
    for (const pair of language.pairs) {
      const places = new Map(answers.map((answer) => [answer, placeOf(answer, language, pair)]))
      const [unknown, ...others] = answers.filter((answer) => places.get(answer) === null)
      if (unknown !== undefined && others.length === 0 && hasGap(places) && !isNoAnswer(unknown))
        places.set(unknown, 0)
      const found = [...places.values()]
      const isTold = found.some((place) => Math.abs(place ?? 0) === STRONG)
      const hasBoth = found.some((place) => place! < 0) && found.some((place) => place! > 0)
      if (found.includes(null) || !isTold || !hasBoth || new Set(found).size < answers.length)
        continue
      return [...answers].sort((a, b) => places.get(a)! - places.get(b)!)
    }
  }
  return null
}
