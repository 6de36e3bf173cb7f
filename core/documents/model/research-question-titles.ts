/** What a plan's list of research questions is called, without accents, as people write it in their language. */
const NAMES = [
  '(?:(?:key|main|primary|central|core|our) )?research questions',
  '(?:(?:zentrale|unsere) )?(?:forschungs|untersuchungs)fragen?|(?:zentrale )?fragestellung(?:en)?',
  'questions? de (?:la )?recherche',
  'preguntas? de (?:la )?investigacion',
  '(?:perguntas?|questao|questoes) (?:de|da) (?:pesquisa|investigacao)',
  'domand[ae] di ricerca',
  '(?:onderzoeks|deel)vra(?:ag|gen)',
  'forskningsfrag(?:a|or|orna)|fragestallning(?:ar)?|forskningssp[oø]r(?:gs|s)mal|problemstilling(?:er)?',
  'tutkimuskysymy(?:s|kset)',
  'pytani[ae] badawcze',
  'vyzkumn[ae] otazk[ay]',
  'kutatasi kerdes(?:ek)?',
  'intreba(?:re|ri) de cercetare',
  'arastirma soru(?:su|lari)',
  'исследовательски[ие]и? вопросы?|вопросы? исследования',
  'дослідницьк[іи]и? питання|питання дослідження',
  'ερευνητικ[αο] ερωτημ(?:α|ατα)',
  '(?:سؤال|أسئلة|اسئلة) (?:البحث|الدراسة)',
  'שאל(?:ות|ת) ה?מחקר',
  'リサーチ[ ・]?クエスチョン|(?:調査|研究)(?:設問|課題|の問い|上の問い)',
  '(?:研究|调研|調研)(?:问题|問題)',
  '(?:연구|조사|리서치) ?(?:질문|문제)',
  'câu hỏi nghiên cứu',
  'preguntes de (?:la )?(?:recerca|investigacio)',
  'raziskovaln[ao] vprasanj[ea]',
  '(?:pertanyaan|rumusan) (?:penelitian|masalah|riset)',
  'výskumn[ée] otázk[ay]',
  'istraživačk[ao] pitanj[ea]',
  'изследователски въпроси',
  '(?:سوالات|سؤالات|پرسش[ \u200c]?های) (?:تحقیق|پژوهش)',
  'คำถาม(?:การ)?วิจัย',
  'शोध प्रश्न',
]

/** So that a heading in capitals is known, too: Greek ones have no accents, and Turkish ones another i. */
const plain = (text: string): string =>
  text.normalize('NFKD').replace(/\p{M}/gu, '').toLowerCase().replaceAll('ı', 'i')

const TITLE = new RegExp(`^(?:${NAMES.map(plain).join('|')})$`, 'u')

/** Whether the items under a heading are research questions. */
export const asksResearchQuestions = (title: string): boolean => TITLE.test(plain(title))

/** The same in documents written elsewhere, which may say "Research question" above several. */
export const namesResearchQuestions = (title: string): boolean =>
  /^research question$/i.test(title) || asksResearchQuestions(title)

const BETWEEN_NAMES = /\s+(?:and|und|et|y|e|en|och|og|ja|i|a|și|ve|и|та|και)\s+|\s*[&,+/]\s*/u

/** "Frågeställningar" of "Syfte och frågeställningar", as many call the part that has both; null for others. */
export const questionsNamedIn = (title: string): string | null =>
  title
    .split(BETWEEN_NAMES)
    .find((part, _, { length }) => length > 1 && namesResearchQuestions(part)) ?? null
