import { plural } from '../../base/text'
import type { DropKind } from '../../documents/model/drop'
import {
  namesResearchQuestions,
  questionsNamedIn,
} from '../../documents/model/research-question-titles'
import { listed } from '../../quant/model/answers'
import { namesPeople } from '../../quant/model/personal-headers'
import { MEDIA_EXTENSIONS } from '../../sessions/model/recording-formats'
import {
  bareExtension,
  SOURCE_EXTENSIONS,
  SPSS_EXTENSIONS,
  TABLE_EXTENSIONS,
} from '../model/formats'
import { asks, looksLikeQuestionnaire } from '../questionnaire-lines'
import { transcriptColumns } from '../transcripts/table'
import { askingKind, asksSeveral } from './asking-text'
import { documentKind, endsInSentence, type FileFacts, headingsOf, ruleFor } from './document-kind'
import {
  FACTS_ABOUT_PEOPLE,
  FINDINGS_PARTS,
  GUIDES,
  QUESTIONNAIRES,
  RESEARCH_PLANS,
  TIMESTAMPS,
} from './kind-names'
import { looksLikeTranscript } from './looks-like-transcript'
import {
  FAQ,
  NAME_RULES,
  type NamedKind,
  NOTES_NAME,
  phrases,
  SURVEY_RESULTS,
  wordsIn,
  wordsOf,
} from './name-rules'

const SUBTITLES = ['vtt', 'srt']
/** Documents that Sessions read as transcripts too. */
const EITHER = ['txt', 'text', 'md', 'markdown', 'docx']
const MAY_BE_QUESTIONNAIRES = ['docx', 'pdf', 'md', 'markdown', 'txt', 'text']

const isDocument = (extension: string) =>
  SOURCE_EXTENSIONS.includes(extension) && !TABLE_EXTENSIONS.includes(extension)

/** A table this large holds answers, whatever its columns are called. */
const LIST_COLUMNS = 15
const LIST_ROWS = 100
const MANY_COLUMNS = 8

const PARTICIPANT_COLUMNS = listed(
  'participant, participant id, id, name, first name, last name, full name, email, e-mail, phone, company, role, job title, segment, age, gender, location, country, city, market, availability, consent, status, recruited, incentive',
)
const FURTHER_COLUMNS = listed(FACTS_ABOUT_PEOPLE.join(', '))
const SURVEY_COLUMN =
  /^(?:(?:response|respondent) ?id|submitted(?: at)?|submission date|(?:start|end|recorded) ?date|progress|duration.*|finished|timestamp|ip ?address|q\d+.*)$/s
const TIMESTAMP_COLUMNS = listed(TIMESTAMPS.join(', '))
const holdsAnswers = (header: string): boolean =>
  SURVEY_COLUMN.test(header) || TIMESTAMP_COLUMNS.includes(header) || asks(header)

export interface Sorted {
  kind: DropKind
  /** In the researcher's words. */
  reason: string
}

const as = (kind: DropKind, reason: string): Sorted => ({ kind, reason })

/** What a dropped file most likely is; the first rule that applies decides. */
export function classify(facts: FileFacts): Sorted {
  const extension = bareExtension(facts.name)
  if (MEDIA_EXTENSIONS.includes(extension)) return as('recording', 'Video or audio file')
  if (SUBTITLES.includes(extension)) return as('transcript', `${extension.toUpperCase()} subtitles`)
  if (SPSS_EXTENSIONS.includes(extension)) return as('survey', 'SPSS data file')
  if (TABLE_EXTENSIONS.includes(extension)) return classifyTable(facts)
  if (isDocument(extension)) return classifyDocument(facts, extension)
  return as('skip', 'Not a file type a Study reads')
}

function classifyTable(facts: FileFacts): Sorted {
  const { name, columns = [], rows, hasTimes = true } = facts
  const spoken = transcriptColumns(columns)
  if (spoken && (spoken.speaker >= 0 || hasTimes)) {
    const found = [spoken.text, spoken.speaker, spoken.start].flatMap(
      (column) => columns[column]?.trim() ?? [],
    )
    return as('transcript', `Columns: ${found.join(', ')}`)
  }
  const named = namedKind(name, ['skip', 'survey'])
  if (!named && SCORES.test(wordsOf(name))) return as('survey', 'Name says “survey”')
  if (named?.kind === 'skip')
    return as('skip', `Name says “${named.reason}”: people’s details stay out of the Workspace`)
  if (named) return as('survey', `Name says “${named.reason}”`)
  const document = documentKind({ name })
  if (document.kind === 'support-tickets') return as('source', document.reason)

  const headers = columns.map((column) => column.trim().toLowerCase()).filter(Boolean)
  const shape = [
    plural(headers.length, 'column'),
    ...(rows === undefined ? [] : [plural(rows, 'row')]),
  ].join(', ')
  if (headers.length > LIST_COLUMNS || (rows ?? 0) > LIST_ROWS) return as('survey', shape)
  const contacts = headers.filter((header) => !asks(header) && namesPeople(header))
  const people = headers.filter(
    (header) =>
      PARTICIPANT_COLUMNS.includes(header) ||
      contacts.includes(header) ||
      (contacts.length > 0 && FURTHER_COLUMNS.includes(header)),
  )
  const answers = headers.filter(holdsAnswers)
  if (answers.length > 0 && answers.length >= people.length)
    return as('survey', `Columns: ${some(answers)}`)
  if (people.length > 1)
    return as('skip', `A list of people (${some(people)}): their details stay out of the Workspace`)
  return headers.length > MANY_COLUMNS ? as('survey', shape) : as('source', 'A table')
}

/** What surveys are called by the figures they are made for, and more loosely than questionnaires */
const SCORES = phrases('nps, csat, poll, polls, 调查, 調查, 調査')

const some = (names: string[]): string =>
  names.slice(0, 3).join(', ') + (names.length > 3 ? '…' : '')

const namedKind = (name: string, kinds: readonly NamedKind[]) =>
  NAME_RULES.find((rule) => kinds.includes(rule.kind) && rule.names.test(wordsOf(name)))

const LONGEST_TITLE = 80

/** Around what a title says: its number, marks of emphasis, and a colon. */
const AROUND_TITLE = /^[*_]*(?:\d+[.)]\s*)?|\s*[:：]?[*_]*$/g
const asksResearch = (title: string): boolean =>
  title.length <= LONGEST_TITLE && namesResearchQuestions(title.replace(AROUND_TITLE, ''))
/** "Aims and research questions": guides and reports begin so, too. */
const asksResearchBesides = (title: string): boolean =>
  title.length <= LONGEST_TITLE && questionsNamedIn(title.replace(AROUND_TITLE, '')) !== null
/** A plan ends before there are any: what also has such a part is a report. */
const FINDINGS_TITLE = new RegExp(`^ ?(?:${phrases(...FINDINGS_PARTS).source}) ?$`, 'u')
const tellsFindings = (title: string): boolean =>
  title.length <= LONGEST_TITLE &&
  FINDINGS_TITLE.test(wordsIn(title).replace(/^ (?:\p{N}+ )+/u, ' '))
const GUIDE_TITLE = /^(?:\d+[.)]\s*)?(?:discussion|interview) guide$/
const PLAN_NAMES = phrases(...RESEARCH_PLANS)
const GUIDE_NAMES = phrases(...GUIDES)
const QUESTIONNAIRE_NAMES = phrases(...QUESTIONNAIRES)

function classifyDocument(facts: FileFacts, extension: string): Sorted {
  const { name, text = '' } = facts
  const words = wordsOf(name)
  const mayAsk = MAY_BE_QUESTIONNAIRES.includes(extension)
  const isRead = EITHER.includes(extension)
  const source = () => as('source', documentKind(facts).reason)
  const named = namedKind(
    name,
    mayAsk && !SURVEY_RESULTS.test(words)
      ? ['guide', 'questions', 'plan', 'transcript']
      : ['guide', 'plan', 'transcript'],
  )
  if (named?.kind === 'transcript')
    return isRead
      ? as('transcript', 'Name says “transcript”')
      : as('source', 'A transcript, in a format Sessions don’t read')
  const isNotes = NOTES_NAME.test(words)
  // "Enquêté 12" and "Befragung Ana" may be talks, too.
  const mayBeTalk = named?.kind === 'questions' && isRead && looksLikeTranscript(text)
  if (named && !isNotes && !mayBeTalk) return as(named.kind, `Name says “${named.reason}”`)
  const lines = text.split('\n').filter((line) => line.trim())
  const headings = headingsOf(text)
  const titles = (headings.length > 0 ? headings : lines.slice(0, 3)).map(wordsIn)
  const title = titles[0] ?? ''
  const isFaq = (FAQ.exec(title)?.index ?? title.length) < 2
  if (isRead && !isFaq && looksLikeTranscript(text))
    return as('transcript', 'Lines start with times or speakers')
  if (isNotes) return source()

  // Many a heading is only bold, or not even that.
  const mayBeTitles = [...headings, ...lines]
  const mayBePlan = !mayBeTitles.some(tellsFindings)
  if (mayBePlan) {
    if (mayBeTitles.some(asksResearch)) return as('plan', 'Has a “Research questions” heading')
    if (PLAN_NAMES.test(title)) return as('plan', 'Has a “Research plan” heading')
  }
  const isGuide = GUIDE_NAMES.test(title) && asksSeveral(text)
  if (isGuide || headings.some((heading) => GUIDE_TITLE.test(heading)))
    return as('guide', 'Has a “Discussion guide” heading')
  if (
    mayAsk &&
    // Its own may only be bold where each question is a heading.
    [...titles, wordsIn(lines[0] ?? '')].some((each) => QUESTIONNAIRE_NAMES.test(each)) &&
    looksLikeQuestionnaire(text)
  )
    return as('questions', 'A list of questions with answer options')
  const isSentence = headings.length === 0 && endsInSentence(lines[0] ?? '')
  const isNamed =
    isFaq || SURVEY_RESULTS.test(words) || ruleFor(words) || (!isSentence && ruleFor(title))
  const asking = isNamed ? null : askingKind(text)
  if (asking === 'guide') return as('guide', 'Asks one question after the other')
  if (asking && mayAsk) return as('questions', 'A list of questions with answer options')
  if (mayBePlan && !isNamed && mayBeTitles.some(asksResearchBesides))
    return as('plan', 'Has a “Research questions” heading')
  return source()
}

/** What a researcher may make of a file with this name. */
export function kindOptions(name: string): DropKind[] {
  const extension = bareExtension(name)
  if (MEDIA_EXTENSIONS.includes(extension)) return ['recording', 'skip']
  if (SUBTITLES.includes(extension)) return ['transcript', 'skip']
  if (SPSS_EXTENSIONS.includes(extension)) return ['survey', 'skip']
  if (TABLE_EXTENSIONS.includes(extension)) return ['transcript', 'survey', 'source', 'skip']
  if (!isDocument(extension)) return ['skip']
  return [
    ...(EITHER.includes(extension) ? (['transcript'] as const) : []),
    'plan',
    'guide',
    ...(MAY_BE_QUESTIONNAIRES.includes(extension) ? (['questions'] as const) : []),
    'source',
    'skip',
  ]
}
