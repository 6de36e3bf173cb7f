/*
 * Judges whether the words in front of a colon can be somebody's name, from their spelling alone,
 * and counts how often each name has a turn. The counts feed the test for a real exchange, in
 * which at least two names come more than once. Spelling is judged word by word, with a role in
 * brackets at the end set aside, while set phrases such as "for example" are caught by a list.
 * Names can also be reduced to a shape, so that `P7 – Jonas` and `P12 – Maria` both become `P0 –
 * a` and count as alike. Nothing here changes between calls, so the functions can be called in any
 * order.
 */
import type { Turn } from './turn'

/** The most frequent first. */
export function countNames(turns: readonly Turn[]): Map<string, number> {
  // Keyed by the exact spelling: `Ana` and `ana` are counted as two names.
  const counts = new Map<string, number>()
  for (const { name } of turns) counts.set(name, (counts.get(name) ?? 0) + 1)
  // A Map keeps the order in which its entries were put in, so the sorted entries need a new one.
  // Names with equal counts stay in the order of their first turns: Ana, Ben, Ben, Cy gives Ben 2,
  // Ana 1, Cy 1.
  return new Map([...counts].sort(([, a], [, b]) => b - a))
}

/** Two or more speak again and again. */
export const takeTurns = (counts: ReadonlyMap<string, number>): boolean =>
  [...counts.values()].filter((count) => count > 1).length > 1

/** Georgian knows no capital letters, though each of its letters counts as a small one. */
export const SMALL = String.raw`(?!\p{Script=Georgian})\p{Ll}`
/**
 * Signs and digits before the first letter are passed over, so `(ana` begins small. A word without
 * letters, such as `3` or `–`, never does.
 */
const BEGINS_SMALL = new RegExp(`^\\P{L}*${SMALL}`, 'u')

/**
 * Small words that may stand inside a name, as in `Maria de la Cruz`. The whole word has to match,
 * and only in small letters, since a capital passes anyway.
 */
const PARTICLES =
  /^(?:a[fl]|and|bin|con|d[aeiuo]|de[lnr]|dela|dos|el|en|et|e|i|ibn|la|le|med\.?|mit|o[fgr]|och|oder|te[nr]|the|und|v[ao]n|with|y|zu)$/

/** `Unknown speaker`, `Note taker`, `Male voice` */
const ROLE =
  /^(?:speaker|voice|taker|interviewer|moderator|facilitator|researcher|observer|participant|respondent)$/

/**
 * Lets through `mujer 2`, `2. mujer` and `speaker no. 3`, whose small first words would fail the
 * test for capitals.
 */
const NUMBERED = /^(?:\p{N}+\.? \p{L}+|\p{L}+(?: \p{L}{1,3}\.)? \p{N}+)$/u

/** `Ana Horvat (moderator)` may be called `Ana` later on. */
export const withoutRole = (name: string): string => name.replace(/\s*\([^()]*\)$/, '')

/** Each word has a capital letter, or a sign: `Doe, John`, `P3 – Maria`, `mujer 2`. Some scripts know none. */
export const looksLikeName = (name: string): boolean => {
  // The role goes first, or the small letter in `(moderator)` would count against `Ana Horvat`.
  const words = withoutRole(name).split(/\s+/)
  // The place decides which small words pass: a particle anywhere but at the end, a role only at
  // the end. So `Unknown speaker` passes and `Speaker unknown` doesn't.
  const isCapital = (word: string, at: number) =>
    !BEGINS_SMALL.test(word) || (at < words.length - 1 ? PARTICLES : ROLE).test(word)
  // Arabic and East Asian commas rule a name out, even one without spaces, but the Latin comma in
  // `Doe, John` doesn't. A single word passes whatever its letters, so `ana` does too.
  return (
    !/[、，،]/.test(name) && (words.length === 1 || NUMBERED.test(name) || words.every(isCapital))
  )
}

/**
 * One capital anywhere is enough. False for digits alone and for scripts that have no capitals.
 */
export const isCased = (name: string): boolean => /\p{Lu}/u.test(name)

/** More than letters, as in `P7 – Jonas`. */
export const HAS_SIGN = /[\p{N}&|#/*:+@–-]/u

/** Scripts without capitals are told from others: there, "Laptop" is no speaker's name. */
const kindOfWord = (word: string): string =>
  word.toLowerCase() === word.toUpperCase() ? 'x' : /^\p{Lu}+$/u.test(word) ? 'A' : 'a'

/** In a group, `Participant #7` may speak once, and `P7 – Jonas`: others are called alike. */
export const kindOf = (name: string): string =>
  name
    .replace(/\p{N}+/gu, '0')
    .replace(/\p{L}[\p{L}\p{M}.'’-]+/gu, kindOfWord)
    .replace(/([ax])(?: \1)+/gi, '$1 $1')

/** What begins a paragraph most often, in the languages that most people bring. */
const NOBODY = new RegExp(
  `^(?:${[
    'for (?:example|instance)|first(?:ly| of all)?|second(?:ly)?|third(?:ly)?|(?:to be )?honest(?:ly)?',
    'zum beispiel|beispielsweise|erstens|zweitens|drittens|(?:ganz )?ehrlich(?: gesagt)?',
    'par exemple|premièrement|deuxièmement|troisièmement|por e(?:jemplo|xemplo)|primero|segundo|tercero|primeiro',
    '(?:per|ad) esempio|primo|secondo|terzo|bijvoorbeeld|ten (?:eerste|tweede|derde)',
    'na przykład|po (?:pierwsze|drugie|trzecie)|örneğin|mesela|birincisi|[iİ]kincisi',
    'for eksempel|till exempel|for det (?:første|andet|andre|tredje)|например|во-первых|во-вторых|в-третьих',
    'على سبيل المثال|مثلًا|مثلاً|أولا|ثانيا|例えば|たとえば|まず|次に|比如[说說]?|例如|\\p{Script=Han}{1,6}的是|第一|第二|第三|예를 들[어면]|첫째|둘째|셋째',
    '(?:and )?(?:another|one more) thing|(?:und )?noch (?:et)?was|(?:y )?otra cosa|(?:et )?autre chose',
    "(?:e )?un['’]altra cosa|(?:en )?nog iets|(?:i )?jeszcze jedno|bir şey daha|(?:och )?en sak till",
    // "For example" in others.
    'наприклад|на пример|na prim(?:j)?er|například|napríklad|például|de exemplu|per exemple|για παράδειγμα|πρώτον|δεύτερον|τρίτον',
    'esimerkiksi|näiteks|piemēram|pavyzdžiui|misalnya|contohnya|halimbawa|kwa mfano|ví dụ|ตัวอย่างเช่น',
    'उदाहरण के लिए|যেমন|உதாரணமாக|לדוגמה|למשל|برای مثال|مثلا|مثال کے طور پر|მაგალითად|օրինակ',
    'мысалы|мисалы|масалан|til dæmis|për shembull|ఉదాహరణకు|उदाहरणार्थ|ಉದಾಹರಣೆಗೆ|ഉദാഹരണത്തിന്|жишээ нь',
    // "The result"
    'התוצאה|النتيجة|결과|नतीजा|შედეგი|niðurstaðan|resultat(?:et)?|résultat|resultado|risultato|rezultat|итог|результат',
    // "Firstly", "secondly" and "another thing" in others.
    'för det (?:första|andra|tredje)|ensinnäkin|toiseksi|kolmanneksi|(?:za|po) ?(?:prvé|druhé|třetí|tretie)',
    'először(?: is)?|másodszor|harmadszor|în (?:primul|al doilea|al treilea) rând|по-(?:перше|друге|третє)',
    'thứ (?:nhất|hai|ba)|(?:còn )?một điều nữa|pirmkārt|otrkārt|esiteks|teiseks|en (?:primer|segundo|tercer) lugar',
    "em (?:primeiro|segundo|terceiro) lugar|tout d[’']abord|(?:a )?ještě (?:něco|jedna věc)|(?:ja )?vielä yksi asia",
    'en (?:primer|segon|tercer) lloc|(?:i )?una altra cosa|(?:kao )?(?:prvo|drugo|treće)|(?:i )?još nešto|prvič|drugič',
    '(?:in )?še nekaj|(?:și )?încă ceva|satu lagi|pertama|kedua|ketiga|(?:και )?κάτι ακόμα|(?:és )?még valami',
    '(?:[ій] )?ще одне|(?:и )?ещ[её] (?:одно|кое-что)|(?:og )?en ting til',
    'सबसे पहले|(?:पहली|दूसरी|तीसरी|एक और) बात|প্রথমত|দ্বিতীয়ত|আরেকটা কথা|முதலில்|இன்னொரு விஷயம்',
    'اول از همه|(?:اول|دوم|سوم) اینکه|یک چیز دیگر|سب سے پہلے|(?:پہلی|دوسری|ایک اور) بات|(?:و)?شيء آخر',
    'קודם כו?ל|ראשית|שנית|(?:ו?עוד )?דבר (?:אחד|נוסף)|ו?עוד (?:דבר|משהו)|(?:อย่าง|ข้อ)แรก|อีกอย่าง(?:หนึ่ง)?|อีกเรื่อง(?:หนึ่ง)?',
    // "In short", "by the way"
    'in (?:short|summary|conclusion)|to sum up|by the way|kurz(?:um| gesagt)|unterm strich|fazit|übrigens|(?:en )?bref',
    'en (?:résumé|resumen)|au fait|por cierto|em resumo|resumindo|in (?:breve|sintesi)|insomma|kortom|trouwens|kort sagt',
    'krótko mówiąc|podsumowując|zkrátka|mimochodem|lyhyesti|muuten|kısacası|özetle|pe scurt|röviden|ukratko|na kratko',
    'короче(?: говоря)?|кстати|коротше(?: кажучи)?|до речі|με λίγα λόγια|tóm lại|singkatnya|lühidalt|สรุป(?:แล้ว)?',
    'باختصار|الخلاصة|خلاصه|בקיצור|לסיכום|दरअसल|कुल मिलाकर|संक्षेप में|结论|結論|总之|總之|要するに|ちなみに|결론|요컨대|참고로',
    // "The problem", "the reason" and "the worst", in scripts without capitals
    'المشكلة|السبب|الأسوأ|הבעיה|הסיבה|הכי (?:גרוע|טוב)|समस्या|कारण|问题|問題|原因|理由|缺点|优点|문제|이유|단점|장점',
    // No name has a pronoun: "I thought: …"
    '[我你您他她它这這]\\p{Script=Han}{0,8}|首先|其次|另外|結果|结果|还有一点|還有一點|もう(?:一つ|ひとつ)|우선|(?:한 가지|하나) 더|პირველ რიგში|პირველი|მეორე|მესამე|კიდევ ერთი რამ',
  ].join('|')})$`,
  'iu',
)

/**
 * The phrase has to be the whole name, in capitals or not: `First` is nobody, but `First Lady` may
 * be somebody. Spaces or a colon left at the end would keep it from matching.
 */
export const isNobody = (name: string): boolean => NOBODY.test(name)
