import { withoutExtension } from '../../base/text'
import { isDay } from '../../base/time'
import type { DocumentKind } from '../../documents/model/document-kinds'

/** Words and phrases, matched as whole words in what `wordsOf` gives. */
export type Phrases = readonly string[]

export const phrases = (list: string): Phrases => list.split(', ')

/** A text as its words in lower case, with a blank around each. */
export const wordsIn = (text: string): string =>
  ` ${text
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim()} `

/** The same of a file's name: `UserInterviewGuide_v2.docx` has the words user, interview, guide and v2. */
export const wordsOf = (file: string): string =>
  wordsIn(withoutExtension(file).replace(/([a-z])([A-Z])/g, '$1 $2'))

export const holds = (words: string, any: Phrases): boolean =>
  any.some((phrase) => words.includes(` ${phrase} `))

export type NamedKind = 'guide' | 'skip' | 'survey' | 'questions' | 'plan' | 'transcript'

/** What a file's name says it is; the first that matches decides. */
export const NAME_RULES: readonly { kind: NamedKind; names: Phrases; reason: string }[] = [
  { kind: 'guide', names: phrases('guide, leitfaden, gesprächsleitfaden'), reason: 'guide' },
  {
    kind: 'skip',
    names: phrases(
      'screener, recruit, recruits, recruiting, recruitment, recruited, participant list, participant export, participant overview, participants, teilnehmer',
    ),
    reason: 'participant list',
  },
  {
    kind: 'survey',
    names: phrases('survey, questionnaire, responses, umfrage'),
    reason: 'survey',
  },
  {
    kind: 'questions',
    names: phrases('survey, questionnaire, questionnaires, fragebogen, umfrage'),
    reason: 'questionnaire',
  },
  {
    kind: 'plan',
    names: phrases('plan, research brief, brief, forschungsplan'),
    reason: 'plan',
  },
  {
    kind: 'transcript',
    names: phrases('transcript, transcripts, transkript'),
    reason: 'transcript',
  },
]

/** What kind of Document the name of any other file says it is. */
export const DOCUMENT_RULES: readonly { kind: DocumentKind; names: Phrases; reason: string }[] = [
  {
    kind: 'diary-entry',
    names: phrases('diary, diaries, tagebuch, journal'),
    reason: 'diary',
  },
  {
    kind: 'support-tickets',
    names: phrases(
      'ticket, tickets, support, zendesk, intercom, freshdesk, help desk, helpdesk, complaint, complaints, customer service, kundendienst',
    ),
    reason: 'support tickets',
  },
  {
    kind: 'stakeholder-notes',
    names: phrases(
      'stakeholder, stakeholders, kick off notes, kickoff notes, exec interview, executive interview, management interview',
    ),
    reason: 'stakeholder',
  },
  {
    kind: 'desk-research',
    names: phrases(
      'desk research, report, reports, article, articles, competitor, competitors, competitive, market research, market analysis, market study, market overview, analytics, benchmark, benchmarks, white paper, whitepaper, literature, secondary research, trend, trends, marktanalyse',
    ),
    reason: 'desk research',
  },
  {
    kind: 'field-notes',
    names: phrases(
      'field note, field notes, fieldnote, fieldnotes, observation, observations, site visit, visit, note, notes, debrief, notizen, protokoll, beobachtung, beobachtungen',
    ),
    reason: 'field notes',
  },
]

/** They tell the outcome of a survey from its questions. */
export const SURVEY_RESULTS = phrases(
  'result, results, responses, answers, report, findings, data, export, analysis, ergebnisse, antworten, auswertung',
)

export const NOTES_NAME = phrases(
  'note, notes, field notes, observation, observations, debrief, notizen, protokoll, diary, tagebuch, journal',
)

/** Their answers look like somebody's who is interviewed. */
export const FAQ = phrases(
  'faq, faqs, frequently asked questions, häufige fragen, häufig gestellte fragen, foire aux questions, questions fréquentes, preguntas frecuentes, perguntas frequentes, domande frequenti, veelgestelde vragen, vanliga frågor, vanlige spørsmål, ofte stillede spørgsmål, usein kysyttyä, częste pytania, często zadawane pytania, časté otázky, často kladené otázky, gyakori kérdések, întrebări frecvente, sık sorulan sorular, частые вопросы, часто задаваемые вопросы, поширені запитання, συχνές ερωτήσεις, أسئلة شائعة, الأسئلة الشائعة, שאלות נפוצות, câu hỏi thường gặp, pertanyaan umum, よくある質問, よくあるご質問, 常见问题, 常見問題, 자주 묻는 질문',
)

export const STAKEHOLDER = phrases(
  'stakeholder, stakeholders, exec interview, executive interview, management interview',
)

/** The first day written in a file's name as `2026-03-14`, `2026_03_14` or `2026.03.14`. */
export function dateInName(name: string): string | null {
  const found = /(?<!\d)(20\d\d)[-_.](\d\d)[-_.](\d\d)(?!\d)/.exec(name)
  const day = found?.slice(1).join('-')
  return isDay(day) ? day : null
}
