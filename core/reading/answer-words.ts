/** How questionnaires say in their language what kind of answer they want. */

const SEVERAL = [
  'select all|check all|tick all|(?:all|any) that apply|choose all|mark all|more than one|multiple answers|several (?:answers|options)|as many as|\\bmulti[ -]?(?:code|select|response)',
  'mehrfach(?:auswahl|nennung|antwort)|mehrere (?:antworten|kreuze|angaben|nennungen)|alles? zutreffende|die zutreffenden antworten',
  'plusieurs (?:réponses|choix)|choix multiples?|réponses? multiples?|tout(?:es)? (?:ce(?:lles)? qui|les (?:cases|réponses))|plusieurs cases',
  'respuestas? múltiples?|selección múltiple|varias (?:respuestas|opciones)|todas las (?:respuestas|opciones|que)|l[oa]s que correspond|(?:marcar|elegir|seleccionar) varias|más de una(?: respuesta| opción|[).])',
  'respostas? múltiplas?|várias (?:respostas|opções)|todas (?:as )?(?:respostas|opções|que)|mais (?:de|do que) uma(?: resposta| opção|[).])|(?:marcar|escolher|selecionar) várias',
  'più (?:risposte|opzioni)|rispost[ae] multipl[ae]|tutte le (?:risposte|opzioni|voci)|più di una(?: risposta| opzione|[).])',
  'meerdere (?:antwoorden|opties|keuzes)|meer dan één(?: antwoord| optie|[).])|alles (?:aan )?wat van toepassing|alle (?:toepasselijke|(?:antwoorden|opties) die)',
  'fler[ae] (?:svar|alternativ)|all[at] (?:alternativ )?som (?:stämmer|passar|gäller)|al(?:t|le) som passer|alle (?:de )?relevante|välj (?:alla|flera)|alle som passer|flere kryds|(?:vælg|velg) (?:gerne )?flere|mer(?:e end (?:é|e)t| enn ett| än ett)(?: svar| kryds|[).])',
  '(?:valita|valitse) (?:useita|useamman|kaikki)|useita (?:vaihtoehtoja|vastauksia)|useampi|kaikki sopivat',
  'kilka (?:odpowiedzi|opcji)|(?:wybrać|zaznaczyć) kilka|więcej niż jedn|wielokrotn\\p{L}+ wyb|wszystkie(?:,? które)? (?:pas|właściwe|odpowied)',
  'v[šs]etky (?:\\p{L}+ )?možnosti|více (?:odpovědí|možností)|(?:vybrat|označit|zaškrtnout) (?:i )?více|viac (?:odpovedí|možností)|všechny (?:\\p{L}+ )?(?:možnosti|odpovědi)',
  'több (?:válasz|lehetőség)|többet is|az összes megfelel|mai multe (?:răspunsuri|variante|opțiuni)|toate (?:răspunsurile|variantele|opțiunile) (?:potrivite|care)',
  'birden (?:fazla|çok)|(?:uygun|geçerli) (?:olanların|tüm)|tüm uygun',
  'нескольк\\p{L}+ (?:вариант|ответ)|выбрать несколько|все подходящие|вс[её],? что подходит|кілька (?:варіант|відповід)|[ву]сі (?:відповідні|підходящі)',
  'πολλαπλ\\p{L}+ (?:απαντήσ|επιλογ)|περισσότερες από μία|όλ[αες]+ όσ[αες]+ ισχύουν',
  'أكثر من (?:إجابة|اجابة|خيار)|عدة (?:إجابات|اجابات|خيارات)|(?:كل|جميع) ما ينطبق|(?:حدد|اختر) (?:كل|جميع) (?:الإجابات|الخيارات)',
  'כמה תשובות|יותר מתשובה אחת|(?:את )?כל (?:המתאים|התשובות|האפשרויות)',
  '複数(?:回答|選択)|いくつでも|すべてお?選|(?:(?:あて|当て)はまる|該当する)(?:もの|項目)を?(?:すべて|全て)',
  '多选|多選|複選|复选|[选選](?:择|擇)?多[项項]|选择所有|所有[适適]用',
  'més d.una resposta|diverses respostes|totes les opcions|sve što|всички подходящи|(?:više|več) odgovora?|повече от един отговор|няколко отговора|več odgovorov|mitu vastust|kelis atsakymus',
  'چند گزینه|تمام موارد|सभी लागू|ทุกข้อ|بیش از یک (?:گزینه|پاسخ)|एक से (?:अधिक|ज़्यादा) (?:उत्तर|विकल्प)|มากกว่า ?(?:หนึ่ง|1) ?(?:ข้อ|คำตอบ)|ได้หลายข้อ',
  'nhiều (?:đáp án|lựa chọn|câu trả lời|phương án)|tất cả (?:các )?(?:ô|đáp án|câu trả lời|phương án)|lebih dari satu(?: jawaban| pilihan|[).]|$)|pilih semua|semua yang (?:sesuai|berlaku)',
  '복수 ?(?:선택|응답)|중복 ?(?:선택|응답)|모두 (?:선택|고르|골라|체크|표시)|여러 ?개',
]

/**
 * Only a piece of a pattern: wherever it is put in, it needs `(?:…)` around it, or its bars would
 * split the whole pattern. It also needs the `u` flag for `\p{L}`. In "bis zu 3 Antworten" it
 * takes `bis zu`, and A_FEW then asks for a space, a number or word, and the beginning of a word
 * from ANSWER.
 */
const AT_MOST =
  'up to|at most|bis zu|max\\.?|maximal|höchstens|jusqu.à|maximum|máximo|hasta|até|massimo|fino a|maximaal|högst|upp till|op til|opptil|maks\\p{L}*|enintään|najwyżej|nejvýše|maximálně|legfeljebb|en fazla|не более|не больше|не більше'
/**
 * Stands in A_FEW to rule out a limit of one, which leaves nothing to combine: "maximal eine
 * Antwort" is no question with several answers, "maximal drei Antworten" is. Where a space is
 * asked for after it, `1 ` is ruled out but `10 ` isn't, so "up to 10 answers" still counts.
 */
const ONE = 'one|1|eine?|une?|una|uma|één|een|e[nt]t?|yhden|jedn\\p{L}*|egy|bir|одн\\p{L}*'
/**
 * Beginnings of words, so that `antwort` also finds "Antworten". They serve twice: ANSWER_COLUMN
 * lets more letters follow and allows one word before them, and ANSWER builds on them. A word
 * added here therefore changes both what counts as a column for answers and what counts as a limit
 * on them.
 */
const ANSWERED =
  'answer|antwort|réponse|respuesta|resposta|rispost|antwoord|svar|vastau|odpow|odpov|válasz|ответ|відповід'
/**
 * Adds the words for options, which only A_FEW uses. They stay out of ANSWERED because a column
 * headed "Option" holds something to choose, not room for an answer. Without a word from this list
 * after the number, "up to 3 days" would read like a limit on answers.
 */
const ANSWER = `${ANSWERED}|option|opci|opç|opzion|optie|alternativ|vaihtoeh|opcj|možnost|seçenek|варіант|вариант`
/** "Answer" or "Ihre Antwort" above a column: there is room for one, and nothing to choose. */
export const ANSWER_COLUMN = new RegExp(
  `^(?:\\p{L}+ )?(?:(?:${ANSWERED})\\p{L}*|cevap|yanıt|απάντηση|الإجابة|תשובה|回答|答案|답변|trả lời|jawaban)$`,
  'iu',
)
/** "Choose up to three", "Maximal 3 Antworten", "3 réponses maximum" */
const A_FEW = [
  `(?:${AT_MOST}) (?!(?:${ONE}) )[\\p{L}\\d]+ (?:${ANSWER})`,
  `(?:choose|pick|select|tick|eli[gj]a|escolha|scelga|scegli|marque) (?:${AT_MOST}) (?!(?:${ONE})(?!\\p{L}))[\\p{L}\\d]`,
  `(?<![\\p{L}\\d])(?!(?:${ONE}) )[\\p{L}\\d]+ (?:réponses|respuestas|respostas|risposte) (?:au |como |no |al )?(?:maximum|máximo|massimo)`,
  '[2-9２-９二三四五]つまで|最多[可选選择擇]*[2-9二三四五]|[2-9] ?개(?:까지|이내)',
]
/** "Todas las respuestas son anónimas" is a promise. */
const PRIVATE =
  'an[oóôώо][nνн][iíyýύиі][mμм]|confiden|konfiden|vertraulich|vertrouwelijk|fortrolig|nimettöm|luottamuk|névtelen|bizalmas|poufn|důvěrn|dôvern|gizli|匿名|保密|익명|ẩn danh|bảo mật|مجهول|سري|אנונימ|סודי'
/**
 * The outer group makes the lookahead hold for every alternative, not just the last. It searches
 * the rest of the sentence, with at most 60 characters before the word about privacy: in "Todas
 * las respuestas son anónimas" only ` son ` lies between, so there is no match. A full stop in
 * between ends the search, and the match stands. Without the `g` flag, the expression keeps no
 * position from one use to the next.
 */
export const SEVERAL_ANSWERS = new RegExp(
  `(?:${[...SEVERAL, ...A_FEW].join('|')})(?![^.?!。]{0,60}(?:${PRIVATE}))`,
  'iu',
)

/**
 * The short words count only when they fill a pair of brackets: "(open)" matches, "(open to all)"
 * doesn't. A backslash may stand before the closing bracket, as in Markdown's `\[open\]`. The two
 * full phrases at the end are clear enough to need no brackets.
 */
export const IN_OWN_WORDS = new RegExp(
  `[([（【](?:${[
    'open|open[ -](?:end(?:ed)?|text|question)|free text|offen|freitext|open vraag|texte libre|réponse libre|(?:respuesta|pregunta) abierta',
    '(?:resposta|pergunta) aberta|(?:risposta|domanda) aperta|pytanie otwarte|açık uçlu|открытый вопрос|ανοιχτή \\p{L}+',
    'سؤال مفتوح|שאלה פתוחה|自由(?:回答|記述|記入)|开放题|填空题?|開放題|주관식',
  ].join('|')})\\\\?[)\\]）】]|in your own words|in ihren eigenen worten`,
  'iu',
)

/** "Strongly disagree", "Stimme zu": below a statement, and no answer to an open question. */
export const AGREEMENT = new RegExp(
  [
    'agree|stimm\\p{L}* .{0,20}zu|trifft .{0,20}zu|d.accord|de acuerdo|concord|\\beens\\b|oneens|instäm|\\b(?:u?enig|mieltä)\\b',
    'zgadzam|souhlas|egyetért|\\b(?:dez)?acord\\b|katıl[ıi]|katılmı|συμφων|διαφων|соглас|згод|أوافق|מסכים',
    'そう思|同意|그렇(?:다|지)|đồng ý|setuju',
  ].join('|'),
  'iu',
)

/** Each with its first and its last number. */
const SCALES = [
  /(?:scale|skala)\s*(?:of|from|von)?\s*(-?\d+)\s*(?:to|-|–|—|bis)\s*(-?\d+)/i,
  /(?:échelle|escala|scala|schaal|skal\p{L}*|asteikolla|škále|шкал\p{L}|κλίμακα|مقياس|סולם)\s[^\d.?!]{0,8}(\d+)[^\d.?!]{1,8}(\d+)/iu,
  /(\d+)\s*(?:から|[〜～~–-]|到|至)\s*(\d+)\s*(?:まで)?の?(?:尺度|段階|スケール|点|分)/u,
]

/** The numbers of a scale that is named in words. */
export function scaleInWords(words: string): [number, number] | null {
  // The first pattern whose numbers rise wins. "Skala von 1 bis 10" gives [1, 10] with the first
  // one, which alone takes a minus sign: "scale of -5 to 5" gives [-5, 5].
  for (const scale of SCALES) {
    const [, from, to] = scale.exec(words) ?? []
    // `from` is still a string here, so a scale that begins with "0" passes, and only a missing
    // match fails. The comparison needs numbers, because as strings "5" would come after "10".
    if (from && Number(from) < Number(to)) return [Number(from), Number(to)]
  }
  // Also the result where the numbers fall or are equal, as in "Skala 10 bis 1": each pattern gets
  // one try at the words, and a pair that doesn't rise only passes the search on to the next.
  return null
}
