/*
 * Tells whether the words before a colon are a phrase or the start of a sentence, so that they
 * can't be taken for a speaker. Two word lists are joined once, on loading, into one set of
 * phrases, which catches fixed openers and the names of things. Patterns catch what no list can
 * hold: clauses whose words vary, one group for scripts with capital letters and one for those
 * without. A single hit is enough, and no hit leaves open whether the words are a name. Nothing
 * changes after loading, and no pattern has the `g` flag, so calls don't influence each other.
 */
import { SMALL } from './name-shapes'

/**
 * What paragraphs within an answer often begin with, before a colon: "For example", "firstly", "one more
 * thing", "in short", and, where no capital letter tells a name, "the result" or "the reason". A language that
 * is missing here costs little: most such paragraphs are known by what stands around them.
 */
const OPENERS = {
  english: `for example, for instance, first, firstly, first of all, second, secondly, third, thirdly, honestly,
    to be honest, another thing, one more thing, two things, three things, in short, in summary, in conclusion, to sum up,
    by the way, next question`,
  german: `zum beispiel, beispielsweise, erstens, zweitens, drittens, ehrlich, ehrlich gesagt, ganz ehrlich,
    ganz ehrlich gesagt, zwei dinge, drei dinge, zwei sachen, noch was, noch etwas, kurz gesagt, kurzum, unterm strich, fazit, übrigens, nächste frage`,
  dutch: `bijvoorbeeld, ten eerste, ten tweede, ten derde, eerlijk gezegd, twee dingen, drie dingen, nog iets, kort gezegd, kortom, trouwens, volgende vraag`,
  french: `par exemple, premièrement, deuxièmement, troisièmement, tout d'abord, autre chose, deux choses, trois choses, pour être honnête, honnêtement, résultat, bref,
    en bref,
    en résumé, au fait, question suivante`,
  spanish: `por ejemplo, primero, segundo, tercero, en primer lugar, en segundo lugar, en tercer lugar, dos cosas, tres cosas, para ser sincera, para ser sincero, sinceramente, otra cosa,
    resultado, en resumen, por cierto, siguiente pregunta`,
  catalan: `per exemple, en primer lloc, en segon lloc, en tercer lloc, una altra cosa`,
  portuguese: `por exemplo, primeiro, em primeiro lugar, em segundo lugar, em terceiro lugar, duas coisas, três coisas, para ser franca, para ser franco, sinceramente, em resumo, resumindo, próxima pergunta`,
  italian: `per esempio, ad esempio, primo, secondo, terzo, due cose, tre cose, a dire il vero, sinceramente, un'altra cosa, risultato, in breve, in sintesi, insomma, prossima domanda`,
  romanian: `de exemplu, în primul rând, în al doilea rând, în al treilea rând, două lucruri, trei lucruri, sincer, încă ceva, rezultat, pe scurt, următoarea întrebare`,
  scandinavian: `for eksempel, till exempel, til dæmis, for det første, for det andet, for det andre, for det tredje,
    för det första, för det andra, för det tredje, två saker, tre saker, to ting, tre ting, för att vara ärlig, helt ærligt, helt ærlig, en sak till, en ting til, kort sagt, resultat, resultatet, niðurstaðan`,
  finnish: `esimerkiksi, ensinnäkin, toiseksi, kolmanneksi, kaksi asiaa, kolme asiaa, rehellisesti, vielä yksi asia, lyhyesti, muuten, seuraava kysymys`,
  baltic: `näiteks, esiteks, teiseks, lühidalt, piemēram, pirmkārt, otrkārt, īsi sakot, pavyzdžiui, pirma, antra, trečia, trumpai tariant`,
  bulgarian: `например, първо, второ, трето, накратко, честно казано, още нещо, две неща, между другото`,
  polish: `na przykład, po pierwsze, po drugie, po trzecie, dwie rzeczy, trzy rzeczy, szczerze, szczerze mówiąc, jeszcze jedno, krótko mówiąc, podsumowując, następne pytanie`,
  czech: `například, napríklad, zaprvé, zadruhé, zatřetí, zatretie, za prvé, za druhé, za třetí, za tretie, po prvé,
    po druhé, po tretie, dvě věci, tři věci, upřímně, ještě něco, ještě jedna věc, zkrátka, mimochodem, další otázka`,
  southSlavic: `na primjer, na primer, на пример, prvo, drugo, treće, kao prvo, kao drugo, kao treće, prvič, drugič,
    još nešto, še nekaj, ukratko, na kratko, rezultat`,
  hungarian: `például, először, először is, másodszor, harmadszor, két dolog, három dolog, őszintén, őszintén szólva, még valami, röviden, következő kérdés`,
  albanian: `për shembull`,
  greek: `για παράδειγμα, πρώτον, δεύτερον, τρίτον, δύο πράγματα, τρία πράγματα, ειλικρινά, για να είμαι ειλικρινής, κάτι ακόμα, με λίγα λόγια`,
  russian: `например, во-первых, во-вторых, в-третьих, две вещи, три вещи, честно, честно говоря, если честно, ещё одно, еще одно, ещё кое-что, еще кое-что, короче,
    короче говоря, кстати, итог, результат, следующий вопрос`,
  ukrainian: `наприклад, по-перше, по-друге, по-третє, дві речі, три речі, чесно, чесно кажучи, якщо чесно, ще одне, коротше, коротше кажучи, до речі, наступне питання`,
  turkish: `örneğin, mesela, birincisi, ikincisi, İkincisi, iki şey, üç şey, dürüst olayım, açıkçası, bir şey daha, kısacası, özetle, sonraki soru`,
  centralAsian: `мысалы, мисалы, масалан, жишээ нь`,
  caucasian: `მაგალითად, შედეგი, პირველ რიგში, პირველი, მეორე, მესამე, კიდევ ერთი რამ, օրինակ`,
  arabic: `على سبيل المثال, مثلًا, مثلاً, أولا, ثانيا, شيئان, بصراحة, شيء آخر, وشيء آخر, باختصار, الخلاصة, النتيجة, المشكلة, السبب, الأسوأ`,
  persian: `حتماً, آهان, برای مثال, مثلا, اول از همه, اول اینکه, دوم اینکه, سوم اینکه, دو چیز, سه چیز, راستش, راستش را بخواهید, یک چیز دیگر, خلاصه`,
  urdu: `مثال کے طور پر, سب سے پہلے, پہلی بات, دوسری بات, ایک اور بات`,
  hebrew: `לדוגמה, למשל, קודם כל, קודם כול, ראשית, שנית, שני דברים, שלושה דברים, האמת, אם להיות כנה, דבר אחד, דבר נוסף, עוד דבר, עוד משהו, עוד דבר אחד, עוד דבר נוסף,
    ועוד דבר, ועוד משהו, ועוד דבר אחד, ועוד דבר נוסף, בקיצור, לסיכום, התוצאה, הבעיה, הסיבה, הכי גרוע, הכי טוב`,
  hindi: `जैसे, उदाहरण के लिए, उदाहरणार्थ, सबसे पहले, पहली बात, दूसरी बात, तीसरी बात, दो बातें, तीन बातें, सच कहूँ, सच कहूँ तो, एक और बात, दरअसल, कुल मिलाकर, संक्षेप में, नतीजा,
    समस्या, कारण`,
  bengali: `যেমন, প্রথমত, দ্বিতীয়ত, আরেকটা কথা`,
  southIndian: `உதாரணமாக, முதலில், இன்னொரு விஷயம், ఉదాహరణకు, ಉದಾಹರಣೆಗೆ, ഉദാഹരണത്തിന്`,
  thai: `ตัวอย่างเช่น, อย่างแรก, ข้อแรก, อีกอย่าง, อีกอย่างหนึ่ง, อีกเรื่อง, อีกเรื่องหนึ่ง, สรุป, สรุปแล้ว, สรุปคือ`,
  vietnamese: `ừ, ví dụ, thứ nhất, thứ hai, thứ ba, hai điều, ba điều, nói thật, thật ra, một điều nữa, còn một điều nữa, tóm lại`,
  indonesian: `misalnya, contohnya, pertama, kedua, ketiga, dua hal, tiga hal, terus terang, jujur saja, satu lagi, singkatnya`,
  others: `halimbawa, kwa mfano`,
  chinese: `比如, 比如说, 比如說, 例如, 第一, 第二, 第三, 首先, 其次, 两件事, 兩件事, 说真的, 說真的, 说实话, 說實話, 另外, 还有一点, 還有一點, 总之, 總之, 结论, 結論, 结果, 結果, 问题,
    問題, 原因, 理由, 缺点, 优点`,
  japanese: `例えば, たとえば, 二つあります, 三つあります, 正直, 正直に言うと, まず, 次に, もう一つ, もうひとつ, 要するに, つまり, ちなみに, 一つ目, 二つ目, 三つ目,
    一点目, 二点目, 三点目`,
  korean: `예를 들어, 예를 들면, 요약하면, 첫째, 둘째, 셋째, 두 가지예요, 두 가지, 세 가지, 솔직히, 솔직히 말하면, 우선, 한 가지 더, 하나 더, 결론, 요컨대, 참고로, 결과, 문제, 이유, 단점, 장점`,
}

/** What people talk about in each language. Nobody is called so. */
const THINGS = `excel, word, powerpoint, outlook, onenote, sharepoint, google, google maps, google docs, gmail, whatsapp,
  facebook, instagram, youtube, tiktok, linkedin, twitter, slack, teams, microsoft teams, zoom, skype, amazon, amazon prime,
  ebay, paypal, netflix, spotify, iphone, ipad, android, windows, apple, samsung, ikea, uber, airbnb, chatgpt, figma, notion, trello,
  jira, photoshop, dropbox, internet, online, laptop, wifi`

/**
 * The keys of `OPENERS` are dropped here: a phrase from one language counts in all of them, and
 * `sinceramente`, listed three times, is kept once. The split needs a comma with white space
 * behind it, which also takes in the line breaks and indents within the lists: "honestly," at a
 * line's end and "to be honest" on the next become two entries. Nothing is trimmed, so a blank at
 * either end of a list would stay in its phrase, which then wouldn't match. Small letters are
 * needed since `isNobody` looks up small letters; `İkincisi` has its own entry because its first
 * letter becomes an `i` with a combining dot, unlike plain `ikincisi`.
 */
const KNOWN = new Set(
  [...Object.values(OPENERS), THINGS].flatMap((phrases) => phrases.toLowerCase().split(/,\s+/)),
)

/** "And one more thing" */
const AND = /^(?:and|und|en|et|y|e|i|și|och|og|ja|a|in|és|και|и|і|й) /

/** "有趣的是：…" is "the funny thing is", "我想：…" is "I thought": no name has a pronoun, but for 我妻. */
const CHINESE_SENTENCE =
  /^(?:\p{Script=Han}{1,6}的是|[我你您他她它这這](?!妻$)\p{Script=Han}{0,8})$/u

/**
 * "Mother said: …", "I thought: …", "there are two reasons: …", "the worst thing: …" in scripts without capital letters, where any
 * words may look like a name.
 */
const UNCASED_SENTENCE = new RegExp(
  [
    'ว่า$',
    '^\\p{Script=Han}+(?:[说說道]|[写寫][着著]|[一两兩二三四五][个個件样樣点點种種]\\p{Script=Han}{0,3})$',
    '(?:こと|もの)$',
    '(?:言いました|言って|言うと?|思いました|あります)$',
    '(?:했어요|하셨어요|했는데|생각했어요)$',
    '[은는한던] (?:점|것|건|거|일|문제|이유)$',
    '^(?:هناك|قال|قالت|قلت|فقالت|فقال|كانت|كان|قاعدتي)(?:\\s|$)',
    '^(?:أكثر )?ما \\S+ني$',
    '(?:گفت|گفتم|می‌گفت)$',
    '(?:^|\\s)(?:אמר|אמרה|אמרתי|חשבתי|אומרת|אומר)(?:\\s|$)',
    '(?:^मैं|^मेरा|^मेरी|कहा|बोला|बोली|बोले|सोचा|थीं|कहती थीं)(?:\\s|$)',
    '(?:^আমি|^আমার|বললেন|বলল|বলেন|বলতেন|ভাবলাম)(?:\\s|$)',
    '(?:కావాలి|ఏమిటంటే)$',
    '^(?:నేను|నా|என்|நான்)\\s',
  ].join('|'),
  'u',
)

/** "And then she said: …" is longer than "Ana's iPhone" and "Male voice". Behind "Ana, " stands what she is. */
const CASED_SENTENCE = new RegExp(`^[^\\s,]+(?: ${SMALL}\\S*){3,}$`, 'u')

/** "What bothers me: …" */
const CASED_CLAUSE = new RegExp(
  `^(?:What|Was|Wat|Ce qu[ei]|Lo que|O que|El que|Quello che|Ciò che|Co|To, co|Vad|Hvad|Hva|Det som|Что|То, что|Що|Mikä) ${SMALL}`,
  'u',
)

/** Whether the words before a colon are nobody's name for certain. */
export const isNobody = (name: string): boolean => {
  // Brings the name into the form that the set has: small letters and a straight apostrophe, so
  // "Tout d’abord" is found as "tout d'abord". Only the first curly apostrophe is changed, which
  // is enough as long as no listed phrase has two. This form is for the set alone. The patterns
  // below need the name as it was written, because capital letters carry their meaning: in small
  // letters, "Ana Maria Horvat Novak" would be one word with three small ones behind it, which
  // `CASED_SENTENCE` takes for a sentence, and "What bothers me" would no longer begin with the
  // "What" of `CASED_CLAUSE`.
  const words = name.toLowerCase().replace('’', "'")
  // The whole phrase is looked up before its first word is cut off, because `AND` also fits the
  // beginning of listed phrases: "in short" would be left as "short", which isn't listed. Cutting
  // helps "and one more thing", which becomes "one more thing". It happens once, and only with a
  // blank behind the word, so "Andrea" stays whole. The set compares entire phrases: "first" is
  // nobody, "first speaker" isn't found. In `CASED_SENTENCE`, three or more small words must
  // follow the first one up to the end: "And then she said" fits, "Ana van der Berg" doesn't,
  // since "Berg" has a capital. A name of four words written wholly in small letters does fit.
  return (
    KNOWN.has(words) ||
    KNOWN.has(words.replace(AND, '')) ||
    CASED_SENTENCE.test(name) ||
    CASED_CLAUSE.test(name) ||
    CHINESE_SENTENCE.test(name) ||
    UNCASED_SENTENCE.test(name)
  )
}
