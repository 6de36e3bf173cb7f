/*
 * Sorts a dropped file into a kind and says why, going from cheap evidence to costly: first the
 * extension, then the words of the file name, then headings and lines, and last how much of the
 * text is questions. `classify` settles media, subtitles and SPSS files by extension alone, leaves
 * tables to `classifyTable`, and passes other readable formats to `classifyDocument`. Order
 * decides there, as later tests count on earlier ones having failed. What no test claims becomes a
 * source, with its reason from `documentKind`. `kindOptions` goes through the same extension
 * groups, so the two have to change together.
 */
import type { DropKind } from '../../documents/model/drop'
import {
  namesResearchQuestions,
  questionsNamedIn,
} from '../../documents/model/research-question-titles'
import { MEDIA_EXTENSIONS } from '../../sessions/model/recording-formats'
import {
  bareExtension,
  SOURCE_EXTENSIONS,
  SPSS_EXTENSIONS,
  TABLE_EXTENSIONS,
} from '../model/formats'
import { looksLikeQuestionnaire } from '../questionnaire-lines'
import { askingKind, asksSeveral } from './asking-text'
import { documentKind, endsInSentence, type FileFacts, headingsOf, ruleFor } from './document-kind'
import { FINDINGS_PARTS, GUIDES, QUESTIONNAIRES, RESEARCH_PLANS } from './kind-names'
import { looksLikeTranscript } from './looks-like-transcript'
import { FAQ, NOTES_NAME, namedKind, phrases, SURVEY_RESULTS, wordsIn, wordsOf } from './name-rules'
import { as, classifyTable, type Sorted } from './table-kind'

const SUBTITLES = ['vtt', 'srt']
/** Documents that Sessions read as transcripts too. */
const EITHER = ['txt', 'text', 'md', 'markdown', 'docx']
/**
 * The formats of EITHER and `pdf`: a PDF may turn out to be a questionnaire, but not a transcript.
 */
const MAY_BE_QUESTIONNAIRES = ['docx', 'pdf', 'md', 'markdown', 'txt', 'text']

const isDocument = (extension: string) =>
  SOURCE_EXTENSIONS.includes(extension) && !TABLE_EXTENSIONS.includes(extension)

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

const LONGEST_TITLE = 80

/** Around what a title says: its number, marks of emphasis, and a colon. */
const AROUND_TITLE = /^[*_]*(?:\d+[.)]\s*)?|\s*[:：]?[*_]*$/g
/**
 * `**2. Research questions:**` loses `**2. ` in front and `:**` behind, which leaves "Research
 * questions" to compare.
 */
const asksResearch = (title: string): boolean =>
  title.length <= LONGEST_TITLE && namesResearchQuestions(title.replace(AROUND_TITLE, ''))
/** "Aims and research questions": guides and reports begin so, too. */
const asksResearchBesides = (title: string): boolean =>
  title.length <= LONGEST_TITLE && questionsNamedIn(title.replace(AROUND_TITLE, '')) !== null
/** A plan ends before there are any: what also has such a part is a report. */
const FINDINGS_TITLE = new RegExp(`^ ?(?:${phrases(...FINDINGS_PARTS).source}) ?$`, 'u')
/**
 * The whole title has to match, after its numbers: ` 4 2 key findings ` becomes ` key findings `,
 * but "Findings from last year" is no such part.
 */
const tellsFindings = (title: string): boolean =>
  title.length <= LONGEST_TITLE &&
  FINDINGS_TITLE.test(wordsIn(title).replace(/^ (?:\p{N}+ )+/u, ' '))
/**
 * Needs no flag for case, as `headingsOf` gives lower case. A heading that says just this is
 * enough; GUIDE_NAMES also wants three questions in the text.
 */
const GUIDE_TITLE = /^(?:\d+[.)]\s*)?(?:discussion|interview) guide$/
const PLAN_NAMES = phrases(...RESEARCH_PLANS)
const GUIDE_NAMES = phrases(...GUIDES)
const QUESTIONNAIRE_NAMES = phrases(...QUESTIONNAIRES)

/** "Your last visit" is a part of a questionnaire, and tells of no visit. */
const SPEAKS_TO_YOU = / (?:your?|ihre?|votre|vos|uw|vuestr[ao]s?|din|ditt|dit|ваш[аеи]?) /u

function classifyDocument(facts: FileFacts, extension: string): Sorted {
  const { name, text = '', transcript } = facts
  const words = wordsOf(name)
  const mayAsk = MAY_BE_QUESTIONNAIRES.includes(extension)
  const isRead = EITHER.includes(extension)
  const source = () => as('source', documentKind(facts).reason)
  // A name that tells of survey results can't make the file a questionnaire, so `questions` is not
  // among the kinds to look for.
  const named = namedKind(
    name,
    mayAsk && !SURVEY_RESULTS.test(words)
      ? ['guide', 'questions', 'plan', 'transcript']
      : ['guide', 'plan', 'transcript'],
  )
  // Comes before the check for notes, so a name that says both is decided by "transcript".
  if (named?.kind === 'transcript')
    return isRead
      ? as('transcript', 'Name says “transcript”')
      : as('source', 'A transcript, in a format Sessions don’t read')
  const isNotes = NOTES_NAME.test(words)
  // "Enquêté 12", "Befragung Ana" and "Neuer Brief, Ana" may be talks, too.
  const isTalk =
    (named?.kind === 'questions' || named?.kind === 'plan') &&
    isRead &&
    looksLikeTranscript(text, transcript)
  if (named && !isNotes && !isTalk) return as(named.kind, `Name says “${named.reason}”`)
  const lines = text.split('\n').filter((line) => line.trim())
  const headings = headingsOf(text)
  // Without any headings, the first three lines that aren't blank stand in for them.
  const titles = (headings.length > 0 ? headings : lines.slice(0, 3)).map(wordsIn)
  const title = titles[0] ?? ''
  const isFaq = (FAQ.exec(title)?.index ?? title.length) < 2
  // Still tried for files named as notes, which only leave below: notes with speakers in them are
  // a transcript.
  if (isRead && !isFaq && looksLikeTranscript(text, transcript))
    return as('transcript', 'Lines start with times or speakers')
  if (isNotes) return source()

  // Many a heading is only bold, or not even that.
  const mayBeTitles = [...headings, ...lines]
  // A single findings title anywhere rules out a plan, both here and in the last check.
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
  const isTitle = !isSentence && !SPEAKS_TO_YOU.test(title)
  // Once the name or title says what the document is, its share of questions no longer counts.
  const isNamed =
    isFaq || SURVEY_RESULTS.test(words) || ruleFor(words) || (isTitle && ruleFor(title))
  const asking = isNamed ? null : askingKind(text)
  if (asking === 'guide') return as('guide', 'Asks one question after the other')
  if (asking && mayAsk) return as('questions', 'A list of questions with answer options')
  // Last, because guides with such a heading must have had their chance in `askingKind`.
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
