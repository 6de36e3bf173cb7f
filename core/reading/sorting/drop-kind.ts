import { plural } from '../../base/text'
import type { DropKind } from '../../documents/model/drop'
import { asksResearchQuestions } from '../../documents/model/research-question-titles'
import { MEDIA_EXTENSIONS } from '../../sessions/model/recording-formats'
import {
  bareExtension,
  SOURCE_EXTENSIONS,
  SPSS_EXTENSIONS,
  TABLE_EXTENSIONS,
} from '../model/formats'
import { looksLikeQuestionnaire } from '../questionnaire-lines'
import { transcriptColumns } from '../transcripts/table'
import { documentKind, type FileFacts, headingsOf } from './document-kind'
import { looksLikeTranscript } from './looks-like-transcript'
import {
  FAQ,
  holds,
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
const QUESTIONNAIRES = ['docx', 'pdf', 'md', 'markdown', 'txt', 'text']

const isDocument = (extension: string) =>
  SOURCE_EXTENSIONS.includes(extension) && !TABLE_EXTENSIONS.includes(extension)

/** A table this large holds answers, whatever its columns are called. */
const LIST_COLUMNS = 15
const LIST_ROWS = 100
const MANY_COLUMNS = 8

const PARTICIPANT_COLUMNS = phrases(
  'participant, participant id, id, name, first name, last name, full name, email, e-mail, phone, company, role, job title, segment, age, gender, location, country, city, market, availability, consent, status, recruited, incentive',
)
const SURVEY_COLUMN =
  /^(?:(?:response|respondent) ?id|submitted(?: at)?|submission date|(?:start|end|recorded) ?date|progress|duration.*|finished|timestamp|ip ?address|q\d+.*)$|\?$/s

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
  const people = headers.filter((header) => PARTICIPANT_COLUMNS.includes(header))
  const answers = headers.filter((header) => SURVEY_COLUMN.test(header))
  if (answers.length > 0 && answers.length >= people.length)
    return as('survey', `Columns: ${some(answers)}`)
  if (people.length > 1)
    return as('skip', `A list of people (${some(people)}): their details stay out of the Workspace`)
  return headers.length > MANY_COLUMNS ? as('survey', shape) : as('source', 'A table')
}

const some = (names: string[]): string =>
  names.slice(0, 3).join(', ') + (names.length > 3 ? '…' : '')

const namedKind = (name: string, kinds: readonly NamedKind[]) =>
  NAME_RULES.find((rule) => kinds.includes(rule.kind) && holds(wordsOf(name), rule.names))

const NUMBER = /^\d+[.)]\s*/
const hasResearchQuestions = (title: string): boolean =>
  title === 'research question' || asksResearchQuestions(title)
const GUIDE_TITLE = /^(?:\d+[.)]\s*)?(?:discussion|interview) guide$/
const SURVEY_WORDS = phrases('survey, questionnaire, fragebogen, umfrage')

function classifyDocument(facts: FileFacts, extension: string): Sorted {
  const { name, text = '' } = facts
  const words = wordsOf(name)
  const mayAsk = QUESTIONNAIRES.includes(extension)
  const isRead = EITHER.includes(extension)
  const source = () => as('source', documentKind(facts).reason)
  const named = namedKind(
    name,
    mayAsk && !holds(words, SURVEY_RESULTS)
      ? ['guide', 'questions', 'plan', 'transcript']
      : ['guide', 'plan', 'transcript'],
  )
  if (named?.kind === 'transcript')
    return isRead
      ? as('transcript', 'Name says “transcript”')
      : as('source', 'A transcript, in a format Sessions don’t read')
  const isNotes = holds(words, NOTES_NAME)
  if (named && !isNotes) return as(named.kind, `Name says “${named.reason}”`)
  const headings = headingsOf(text)
  const titles = headings.length > 0 ? headings : firstLines(text)
  const isFaq = FAQ.some((name) => wordsIn(titles[0] ?? '').startsWith(` ${name} `))
  if (isRead && !isFaq && looksLikeTranscript(text))
    return as('transcript', 'Lines start with times or speakers')
  if (isNotes) return source()

  if (headings.some((title) => hasResearchQuestions(title.replace(NUMBER, ''))))
    return as('plan', 'Has a “Research questions” heading')
  if (headings.some((title) => GUIDE_TITLE.test(title)))
    return as('guide', 'Has a “Discussion guide” heading')
  if (
    mayAsk &&
    titles.some((title) => holds(wordsIn(title), SURVEY_WORDS)) &&
    looksLikeQuestionnaire(text)
  )
    return as('questions', 'A list of questions with answer options')
  return source()
}

const firstLines = (text: string): string[] =>
  text
    .split('\n')
    .filter((line) => line.trim())
    .slice(0, 3)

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
    ...(QUESTIONNAIRES.includes(extension) ? (['questions'] as const) : []),
    'source',
    'skip',
  ]
}
