import { withoutExtension } from '../../base/text'
import { isDay } from '../../base/time'
import type { DocumentKind } from '../../documents/model/document-kinds'
import {
  ANSWERS,
  DESK_RESEARCH,
  DIARIES,
  FIELD_NOTES,
  GUIDES,
  PEOPLE,
  PLANS,
  QUESTIONNAIRES,
  RESEARCH_PLANS,
  RESULTS,
  STAKEHOLDERS,
  SUPPORT_TICKETS,
  TRANSCRIPTS,
} from './kind-names'

/** Chinese, Japanese, Korean and Thai words have no blanks between them, or some. */
const UNSPACED =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}\p{Script=Thai}]/u

/** Letters that many write as others in a file's name: "Gespraechsleitfaden", "Sporgeskema". */
const AS_TYPED: readonly [RegExp, string][] = [
  [/ae|æ|aa/g, 'a'],
  [/oe|ø/g, 'o'],
  [/ue/g, 'u'],
  [/ł/g, 'l'],
  [/ı/g, 'i'],
  [/đ/g, 'd'],
  [/ß/g, 'ss'],
]

/** A text as its words in lower case and without accents, with a blank around each. */
export const wordsIn = (text: string): string =>
  ` ${AS_TYPED.reduce(
    (plain, [letters, typed]) => plain.replace(letters, typed),
    text.toLowerCase().normalize('NFKD').replace(/\p{M}/gu, '').normalize('NFC'),
  )
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim()} `

/** The same of a file's name: `UserInterviewGuide_v2.docx` has the words user, interview, guide and v2. */
export const wordsOf = (file: string): string =>
  wordsIn(withoutExtension(file).replace(/([a-z])([A-Z])/g, '$1 $2'))

/** Finds words and phrases in what `wordsOf` gives, also with a number behind them: `guide2`. */
export const phrases = (...lists: readonly string[]): RegExp =>
  new RegExp(
    lists
      .flatMap((list) => list.split(/,\s+/))
      .map((phrase) => {
        const words = wordsIn(phrase).trim()
        if (UNSPACED.test(words)) return [...words.replaceAll(' ', '')].join(' ?')
        return `${phrase.startsWith('*') ? '' : ' '}${words}${phrase.endsWith('*') ? '' : '\\d* '}`
      })
      .join('|'),
    'u',
  )

export type NamedKind = 'guide' | 'skip' | 'survey' | 'questions' | 'plan' | 'transcript'

/** What a file's name says it is; the first that matches decides. */
export const NAME_RULES: readonly { kind: NamedKind; names: RegExp; reason: string }[] = [
  { kind: 'guide', names: phrases(...GUIDES), reason: 'guide' },
  { kind: 'skip', names: phrases(...PEOPLE), reason: 'participant list' },
  { kind: 'survey', names: phrases(...QUESTIONNAIRES, ...ANSWERS), reason: 'survey' },
  { kind: 'questions', names: phrases(...QUESTIONNAIRES), reason: 'questionnaire' },
  { kind: 'plan', names: phrases(...PLANS, ...RESEARCH_PLANS), reason: 'plan' },
  { kind: 'transcript', names: phrases(...TRANSCRIPTS), reason: 'transcript' },
]

/** What a file's name says, where only some kinds are asked for. */
export const namedKind = (name: string, kinds: readonly NamedKind[]) =>
  NAME_RULES.find((rule) => kinds.includes(rule.kind) && rule.names.test(wordsOf(name)))

/** What kind of Document the name of any other file says it is. */
export const DOCUMENT_RULES: readonly { kind: DocumentKind; names: RegExp; reason: string }[] = [
  { kind: 'diary-entry', names: phrases(...DIARIES), reason: 'diary' },
  { kind: 'support-tickets', names: phrases(...SUPPORT_TICKETS), reason: 'support tickets' },
  {
    kind: 'stakeholder-notes',
    names: phrases(...STAKEHOLDERS, 'kick off notes, kickoff notes'),
    reason: 'stakeholder',
  },
  { kind: 'desk-research', names: phrases(...DESK_RESEARCH), reason: 'desk research' },
  {
    kind: 'field-notes',
    names: phrases(...FIELD_NOTES, 'site visit, visit'),
    reason: 'field notes',
  },
]

/** They tell the outcome of a survey from its questions. */
export const SURVEY_RESULTS = phrases(...ANSWERS, ...RESULTS)

export const NOTES_NAME = phrases(...FIELD_NOTES, ...DIARIES)

export const STAKEHOLDER = phrases(...STAKEHOLDERS)

/** Their answers look like somebody's who is interviewed. */
export const FAQ = phrases(
  'faq, faqs, frequently asked questions, häufige fragen, häufig gestellte fragen, foire aux questions, questions fréquentes, preguntas frecuentes, perguntas frequentes, domande frequenti, veelgestelde vragen, vanliga frågor, vanlige spørsmål, ofte stillede spørgsmål, usein kysyttyä, częste pytania, często zadawane pytania, časté otázky, často kladené otázky, gyakori kérdések, întrebări frecvente, sık sorulan sorular, частые вопросы, часто задаваемые вопросы, поширені запитання, συχνές ερωτήσεις, أسئلة شائعة, الأسئلة الشائعة, שאלות נפוצות, câu hỏi thường gặp, pertanyaan umum, よくある質問, よくあるご質問, 常见问题, 常見問題, 자주 묻는 질문',
  'คำถามที่พบบ่อย, अक्सर पूछे जाने वाले प्रश्न, سوالات متداول, preguntes freqüents, često postavljana pitanja, pogosta vprašanja, често задавани въпроси, korduma kippuvad küsimused, dažniausiai užduodami klausimai, biežāk uzdotie jautājumi',
)

/** The first day written in a file's name as `2026-03-14`, `2026_03_14` or `2026.03.14`. */
export function dateInName(name: string): string | null {
  const found = /(?<!\d)(20\d\d)[-_.](\d\d)[-_.](\d\d)(?!\d)/.exec(name)
  const day = found?.slice(1).join('-')
  return isDay(day) ? day : null
}
