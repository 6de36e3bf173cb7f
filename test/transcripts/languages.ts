/** What people write and say in one language, for transcripts made up by chance. */
export interface Language {
  /** What the one who asks is called. */
  asks: string[]
  /** What those who answer are called, without a number. */
  answers: string
  /**
   * Each entry has exactly one space, because the name is split there: 'Ann O’Neill' becomes
   * ['Ann', 'O’Neill']. A second space would add a third part that the cast to a pair hides, which
   * is why 'Chiara Lo_Presti' has an underscore. The list must not be empty: the case 'somebody
   * who comes in' may take the last name of the first person, 'Doe' in English, for its third
   * speaker.
   */
  people: [first: string, last: string][]
  /**
   * Each of them ends in the question mark of its own script, so Arabic has ؟ and Japanese and
   * Chinese have ？, and a search for the plain sign alone would miss those. French puts a space
   * before the mark; this does no harm, since entries are parted only at a bar with a space on
   * both sides.
   */
  questions: string[]
  /** Said in each interview again; before the colon stands no name. */
  scale: string
  /**
   * Order and length both count here. The first sentence is the plain one that 'an answer in
   * parts' puts after each opener, and 'a thing named before a colon' draws from the two longest,
   * in English those of 40 and 31 characters. In all languages but Korean one sentence has a colon
   * in its middle, so that it looks like a name with words after it. A plain comma followed by a
   * space is where 'a numbered line a breath' breaks a line; 、 and ، do not break it.
   */
  words: string[]
  /** Begin a paragraph within an answer. */
  openers: string[]
  /** Over a table's columns: speaker, time, text. */
  header: [string, string, string]
}

/**
 * Builds a Language from strings in which ' | ' parts the entries, so no entry may contain a bar
 * between spaces. The name for those who answer and the scale are taken whole. All eight arguments
 * are strings, so two that are swapped still compile; only their order tells them apart. The casts
 * check nothing at run time: 'Speaker | Time | Text' gives the three headings, but with two of
 * them the third would be undefined although its type says string.
 */
const language = (
  asks: string,
  answers: string,
  people: string,
  questions: string,
  scale: string,
  words: string,
  openers: string,
  header: string,
): Language => ({
  asks: asks.split(' | '),
  answers,
  people: people.split(' | ').map((name) => name.split(' ') as [string, string]),
  questions: questions.split(' | '),
  scale,
  words: words.split(' | '),
  openers: openers.split(' | '),
  header: header.split(' | ') as [string, string, string],
})

/**
 * The signs in these names are there on purpose, since the written forms use the same ones around
 * a name. 'Interviewer:in' has a colon before the one that ends the name, 'Entrevistador(a)' and
 * 'Badacz(ka)' have brackets like those around a time, and others bring a slash, an asterisk, an
 * underscore, a raised dot, a hyphen or an apostrophe. Smoothing them out would make the
 * transcripts easier to read by rule and take away those cases. The same goes for the wide colon
 * in Japanese and Chinese. Any string is accepted as a key, so a misspelt language gives undefined
 * at run time.
 */
export const LANGUAGES: Record<string, Language> = {
  english: language(
    'Interviewer | Moderator | Researcher',
    'Participant',
    'John Doe | Ann O’Neill | Bo Mc-Kay',
    'Why is that? | What did you do next? | How long did it take?',
    'On a scale from 1 to 10: how easy was it?',
    'Well, I looked for the button. | Yes. | No, never: it was gone. | I paid by card, about 30 euros. | We always do it that way, my wife and I.',
    'For example | First | Second | To be honest',
    'Speaker | Time | Text',
  ),
  german: language(
    'Interviewer:in | Interviewer*in | Interviewer/in | Interviewer_in | InterviewerIn',
    'Teilnehmer:in',
    'Jürgen Groß | Zoë Müller-Lüdenscheidt | Ömer Yıldız',
    'Warum? | Was haben Sie dann gemacht? | Wie lange hat das gedauert?',
    'Auf einer Skala von 1 bis 10: Wie einfach war das?',
    'Na ja, ich habe den Knopf gesucht. | Ja. | Nein, nie: der war weg. | Ich habe mit Karte bezahlt, so 30 Euro. | Das machen wir immer so, meine Frau und ich.',
    'Zum Beispiel | Erstens | Zweitens | Ganz ehrlich',
    'Sprecher | Zeit | Text',
  ),
  french: language(
    'Enquêteur·rice | Intervieweur | Enquêtrice',
    'Participant·e',
    'Zoé Lefèvre | Jean-Luc Dupont | Aïcha Benali',
    'Pourquoi ? | Et ensuite ? | Combien de temps cela a-t-il pris ?',
    'Sur une échelle de 1 à 10 : c’était facile ?',
    'Eh bien, j’ai cherché le bouton. | Oui. | Non, jamais : il avait disparu. | J’ai payé par carte, 30 euros. | On fait toujours comme ça, ma femme et moi.',
    'Par exemple | Premièrement | Deuxièmement',
    'Locuteur | Temps | Texte',
  ),
  spanish: language(
    'Entrevistador/a | Entrevistadora | Moderador',
    'Participante',
    'José Núñez | María Ángeles | Íñigo Peña',
    '¿Por qué? | ¿Qué hizo después? | ¿Cuánto tiempo tardó?',
    'En una escala de 1 a 10: ¿fue fácil?',
    'Pues busqué el botón. | Sí. | No, nunca: ya no estaba. | Pagué con tarjeta, unos 30 euros. | Siempre lo hacemos así, mi mujer y yo.',
    'Por ejemplo | Primero | Segundo',
    'Hablante | Tiempo | Texto',
  ),
  portuguese: language(
    'Entrevistador(a) | Entrevistadora | Pesquisador',
    'Participante',
    'João Gonçalves | Inês Conceição | Luísa Magalhães',
    'Por quê? | O que fez depois? | Quanto tempo levou?',
    'Numa escala de 1 a 10: foi fácil?',
    'Bem, procurei o botão. | Sim. | Não, nunca: tinha desaparecido. | Paguei com cartão, uns 30 euros. | Fazemos sempre assim, a minha mulher e eu.',
    'Por exemplo | Primeiro | Segundo',
    'Orador | Hora | Texto',
  ),
  italian: language(
    'Intervistatore/trice | Intervistatrice | Moderatore',
    'Partecipante',
    'Niccolò D’Angelo | Giosuè Rossi | Chiara Lo_Presti',
    'Perché? | E dopo? | Quanto tempo ci ha messo?',
    'Su una scala da 1 a 10: quanto è stato facile?',
    'Allora, ho cercato il pulsante. | Sì. | No, mai: non c’era più. | Ho pagato con la carta, 30 euro. | Facciamo sempre così, mia moglie e io.',
    'Per esempio | Primo | Secondo',
    'Parlante | Tempo | Testo',
  ),
  dutch: language(
    'Interviewer | Onderzoeker | Gespreksleider',
    'Deelnemer',
    'Daniël IJsbrands | Noor Smit | Loïs Bakker',
    'Waarom? | Wat deed u toen? | Hoe lang duurde het?',
    'Op een schaal van 1 tot 10: hoe makkelijk was het?',
    'Nou, ik zocht de knop. | Ja. | Nee, nooit: die was weg. | Ik heb met de kaart betaald, zo’n 30 euro. | Dat doen we altijd zo, mijn vrouw en ik.',
    'Bijvoorbeeld | Ten eerste | Ten tweede',
    'Spreker | Tijd | Tekst',
  ),
  polish: language(
    'Badacz(ka) | Badaczka | Moderator',
    'Uczestnik/czka',
    'Łukasz Żółć | Świętosława Bąk | Michał Dąbrowski',
    'Dlaczego? | Co było dalej? | Ile to trwało?',
    'W skali od 1 do 10: czy to było łatwe?',
    'No cóż, szukałem przycisku. | Tak. | Nie, nigdy: zniknął. | Zapłaciłem kartą, około 30 euro. | Zawsze tak robimy, żona i ja.',
    'Na przykład | Po pierwsze | Po drugie',
    'Mówca | Czas | Tekst',
  ),
  turkish: language(
    'Görüşmeci | Araştırmacı | Moderatör',
    'Katılımcı',
    'Işıl Çağlar | İbrahim Öztürk | Gülşah Şahin',
    'Neden? | Sonra ne yaptınız? | Ne kadar sürdü?',
    '1 ile 10 arasında bir ölçekte: ne kadar kolaydı?',
    'Yani düğmeyi aradım. | Evet. | Hayır, asla: yoktu. | Kartla ödedim, 30 euro kadar. | Biz hep öyle yaparız, eşim ve ben.',
    'Örneğin | Birincisi | İkincisi',
    'Konuşmacı | Zaman | Metin',
  ),
  danish: language(
    'Interviewer | Forsker | Ordstyrer',
    'Deltager',
    'Søren Ågård | Åse Bjørn | Jørgen Kjær',
    'Hvorfor? | Hvad gjorde du så? | Hvor lang tid tog det?',
    'På en skala fra 1 til 10: hvor let var det?',
    'Altså, jeg ledte efter knappen. | Ja. | Nej, aldrig: den var væk. | Jeg betalte med kort, cirka 30 euro. | Sådan gør vi altid, min kone og jeg.',
    'For eksempel | For det første | For det andet',
    'Taler | Tid | Tekst',
  ),
  russian: language(
    'Интервьюер | Модератор | Исследователь',
    'Участник(ца)',
    'Алёна Щукина | Юрий Ёлкин | Мария Цой',
    'Почему? | А что потом? | Сколько это заняло?',
    'По шкале от 1 до 10: насколько это было легко?',
    'Ну, я искал кнопку. | Да. | Нет, никогда: она пропала. | Я заплатил картой, около 30 евро. | Мы всегда так делаем, жена и я.',
    'Например | Во-первых | Во-вторых',
    'Спикер | Время | Текст',
  ),
  arabic: language(
    'المحاور | الباحثة | مدير الجلسة',
    'المشارك',
    'محمد الشريف | فاطمة الزهراء | ليلى حداد',
    'لماذا؟ | ماذا فعلت بعد ذلك؟ | كم استغرق ذلك؟',
    'على مقياس من 1 إلى 10: هل كان سهلا؟',
    'حسنا، بحثت عن الزر. | نعم. | لا، أبدا: لقد اختفى. | دفعت بالبطاقة، حوالي 30 يورو. | نفعل ذلك دائما، أنا وزوجتي.',
    'على سبيل المثال | أولا | ثانيا',
    'المتحدث | الوقت | النص',
  ),
  japanese: language(
    '聞き手 | インタビュアー | 司会者',
    '参加者',
    '花子 山田 | 太郎 佐々木 | ひかり 高橋',
    'なぜですか？ | それからどうしましたか？ | どのくらいかかりましたか？',
    '1から10の段階で言うと：簡単でしたか？',
    'ええと、ボタンを探しました。 | はい。 | いいえ、一度も：なくなっていました。 | カードで払いました、30ユーロくらい。 | いつもそうしています、妻と私は。',
    '例えば | まず | 次に',
    '話者 | 時間 | 発言',
  ),
  chinese: language(
    '访谈者 | 主持人 | 研究员',
    '受访者',
    '伟 王 | 小芳 李 | 静 欧阳',
    '为什么？ | 然后您做了什么？ | 花了多长时间？',
    '从1到10打分：容易吗？',
    '嗯，我在找按钮。 | 是的。 | 没有，从来没有：它不见了。 | 我刷卡付的，大约30欧元。 | 我们一直这样做，我和我太太。',
    '比如 | 第一 | 第二',
    '发言人 | 时间 | 内容',
  ),
  korean: language(
    '면접관 | 진행자 | 연구원',
    '참가자',
    '민준 김 | 서연 이 | 지우 박',
    '왜요? | 그다음에 뭘 하셨나요? | 얼마나 걸렸나요?',
    '1에서 10까지 점수로: 쉬웠나요?',
    '음, 버튼을 찾았어요. | 네. | 아니요, 전혀 없었어요. | 카드로 냈어요, 30유로쯤. | 우리는 늘 그렇게 해요, 아내와 저는.',
    '예를 들어 | 첫째 | 둘째',
    '화자 | 시간 | 내용',
  ),
}
