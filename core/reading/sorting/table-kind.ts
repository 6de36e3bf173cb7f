/*
 * Decides what a table holds by a chain of tests in which the first match wins: transcript
 * columns, then words of the name, then sheer size, then the balance between columns with answers
 * and columns about people. `peopleIn` supplies that last count and tells a contact list from a
 * survey that also asks for personal facts. What matches nothing is a survey if it is wide and a
 * plain source if not. The order matters, as a later test relies on the earlier ones having
 * failed.
 */
import { plural } from '../../base/text'
import type { DropKind } from '../../documents/model/drop'
import { listed } from '../../quant/model/answers'
import { namesPeople } from '../../quant/model/personal-headers'
import { asks } from '../questionnaire-lines'
import { transcriptColumns } from '../transcripts/columns/table'
import { documentKind, type FileFacts } from './document-kind'
import { FACTS_ABOUT_PEOPLE, TIMESTAMPS } from './kind-names'
import { namedKind, phrases, wordsOf } from './name-rules'

export interface Sorted {
  kind: DropKind
  /** In the researcher's words. */
  reason: string
}

export const as = (kind: DropKind, reason: string): Sorted => ({ kind, reason })

/** A table this large holds answers, whatever its columns are called. */
const LIST_COLUMNS = 15
const LIST_ROWS = 100
const MANY_COLUMNS = 8

/**
 * Compared with whole headers in lower case, so `name` counts but `name of shop` doesn't.
 */
const PARTICIPANT_COLUMNS = listed(
  'participant, participant id, id, name, first name, last name, full name, email, e-mail, phone, company, role, job title, segment, age, gender, location, country, city, market, availability, consent, status, recruited, incentive',
)
/** Tickets and shops have several of these, too. */
const OF_THINGS = listed('id, status, company, segment, location, country, city, market')
/** `Contact: Phone`, `Contact_Mail`: one column for each answer to choose */
const OF_SEVERAL = /^(.{3,}?)\s*[:_[]/s
const FURTHER_COLUMNS = listed(FACTS_ABOUT_PEOPLE.join(', '))
const SURVEY_COLUMN =
  /^(?:(?:response|respondent|record)[ _]?id|submitted(?: at)?|submission date|submitdate|(?:start|end|recorded) ?date|started|lastpage|progress|duration.*|time_sum|finished|timestamp|ip ?address|_(?:id|index|uuid)|\w+_complete|q\d+.*)$/s
const TIMESTAMP_COLUMNS = listed(TIMESTAMPS.join(', '))
const holdsAnswers = (header: string): boolean =>
  SURVEY_COLUMN.test(header) || TIMESTAMP_COLUMNS.includes(header) || asks(header)

/** What a table most likely holds, by its name and its columns. */
export function classifyTable(facts: FileFacts): Sorted {
  const { name, columns = [], rows, hasTimes = true } = facts
  const spoken = transcriptColumns(columns)
  // Without a speaker, a text column needs real start times; a log with dates would pass as a talk
  // otherwise. Callers that don't set `hasTimes` get the benefit of the doubt.
  if (spoken && (spoken.speaker >= 0 || hasTimes)) {
    // A column that wasn't found has no entry in `columns`, and the empty array makes `flatMap`
    // drop it from the reason.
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
  // Has to come before the test of size, or a ticket export of 101 rows would be a survey.
  if (document.kind === 'support-tickets') return as('source', document.reason)

  const headers = columns.map((column) => column.trim().toLowerCase()).filter(Boolean)
  const shape = [
    plural(headers.length, 'column'),
    ...(rows === undefined ? [] : [plural(rows, 'row')]),
  ].join(', ')
  if (headers.length > LIST_COLUMNS || (rows ?? 0) > LIST_ROWS) return as('survey', shape)
  const answers = headers.filter(holdsAnswers)
  const { people, areListed } = peopleIn(headers)
  // A tie goes to the answers: `id, q1` has one of each and is a survey. `name, email, happy?` has
  // one answer against two about people, so it goes on to the next test.
  if (answers.length > 0 && answers.length >= people.length)
    return as('survey', `Columns: ${some(answers)}`)
  if (areListed)
    return as('skip', `A list of people (${some(people)}): their details stay out of the Workspace`)
  return headers.length > MANY_COLUMNS ? as('survey', shape) : as('source', 'A table')
}

/** The columns about people, and whether the table is a list of them. */
function peopleIn(headers: readonly string[]): { people: string[]; areListed: boolean } {
  const parts = headers.map((header) => OF_SEVERAL.exec(header)?.[1])
  // More than two columns with the same beginning are options of one question. `contact: phone`,
  // `contact: mail` and `contact: post` share `contact`, so none of them is a contact detail.
  const isChoice = (at: number) =>
    parts[at] !== undefined && parts.filter((part) => part === parts[at]).length > 2
  const contacts = headers.filter(
    (header, at) => !asks(header) && !isChoice(at) && namesPeople(header),
  )
  // The further facts count only beside a contact: `ville` is about a person next to `prénom`, but
  // not next to `pays`.
  const people = headers.filter(
    (header) =>
      PARTICIPANT_COLUMNS.includes(header) ||
      contacts.includes(header) ||
      (contacts.length > 0 && FURTHER_COLUMNS.includes(header)),
  )
  // Among many answers, people are asked their age and name, too. Name and phone are for calling them.
  const areAsked =
    headers.length > MANY_COLUMNS && contacts.length < 2 && people.length * 2 < headers.length
  // `id, title, status` has two such columns, but both fit things as well, so it is no list of
  // people.
  const areThings = people.every((header) => OF_THINGS.includes(header))
  return { people, areListed: people.length > 1 && !areAsked && !areThings }
}

/** What surveys are called by the figures they are made for, and more loosely than questionnaires */
const SCORES = phrases(
  'nps, csat, poll, polls, 调查, 調查, 調査, satisfaction, *zufriedenheit*, satisfacción, satisfação, soddisfazione, *tevredenheid*, *tillfredshet, *tilfredshed, *tilfredshet, *tyytyväisyys*, satysfakcj*',
  'brugerundersøgelse*, brukerundersøkelse*, spokojenost*, spokojnosť*, elégedettség*, felmérés*, satisfacție*, memnuniyet*, ικανοποίηση*, удовлетворённост*, задоволен*, задовољств*, zadovoljstv*, שביעות רצון, رضا العملاء',
  '満足度, 满意度, 滿意度, 만족도, khảo sát, hài lòng, kepuasan',
)

const some = (names: string[]): string =>
  names.slice(0, 3).join(', ') + (names.length > 3 ? '…' : '')
