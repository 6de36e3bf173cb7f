import { isColumnCode } from '../../model/answers'
import type { ColumnGuess } from '../../model/dataset-import'
import type { VariableType } from '../../model/dataset-records'
import { asksForContact, asksNoName } from '../../model/personal-headers'
import {
  areListedNames,
  areSmallNames,
  mayBeNames,
  namesIn,
  sayWho,
} from '../private/column-of-names'
import { beginsAsName } from '../private/first-names'
import { areHandlesLeft, contactsLeft } from '../private/left-contacts'
import { phonesInside, piiOf, tellingSentence } from '../private/personal-data'
import { areOrders } from '../private/phone-words'
import { tellsOfResponse } from './column-type'
import type { ColumnAnswers } from './given-answers'

interface Column {
  header: string
  question: string
  type: VariableType
  /** All who answered chose the one option that the column is for. */
  isOption: boolean
  given: ColumnAnswers
}

/** What a column tells of people: why it is private, or what its reader should look for. */
export function peopleIn(
  column: Column,
): Pick<ColumnGuess, 'pii' | 'piiReason' | 'mayHold' | 'telling'> {
  const { filled } = column.given
  const phones = tellsOfResponse(column.header) ? {} : phonesInside(filled)
  const piiReason = reasonOf(column, 'reason' in phones ? phones.reason : null)
  if (piiReason !== null)
    return { pii: true, piiReason, telling: tellingSentence(piiReason, filled) }
  if (mayNamePeople(column)) return { pii: false, piiReason, mayHold: 'names' }
  const maybe = 'maybe' in phones ? phones.maybe : undefined
  return { pii: false, piiReason, ...(maybe && { mayHold: 'phones', telling: maybe }) }
}

function reasonOf(
  { header, question, type, isOption, given: { filled, answers, written } }: Column,
  phonesReason: string | null,
): string | null {
  const isAboutResponse = tellsOfResponse(header)
  const title = isColumnCode(header) ? question : header
  const isRepeated = answers.length > 0 && written.size <= answers.length / 2
  const isChoice = type === 'ordinal' || type === 'multiple' || isRepeated
  const about = { question, isChoice, isRating: type === 'ordinal', isAboutResponse, isOption }
  // Below "Contact" stands how people got in touch, and several ways are nobody's names.
  const areWays = type === 'multiple' && asksForContact(title) && !answers.some(beginsAsName)
  return (
    piiOf(areWays ? '' : title, filled, about) ??
    // Jan is a month, too.
    (type === 'date' ? null : namesIn(header, question, answers, new Set(written.keys()))) ??
    phonesReason ??
    (isAboutResponse || type === 'id' || areOrders([header, question], filled)
      ? null
      : contactsLeft([header, question], filled))
  )
}

/** Whether only the researcher knows if these are people: cities and brands look the same. */
function mayNamePeople({ header, question, type, isOption, given }: Column): boolean {
  const { filled, answers, written } = given
  const texts = [header, question]
  const distinct = new Set(written.keys())
  if (isOption || (type !== 'text' && type !== 'single')) return false
  if (texts.some(asksNoName) && !areListedNames(answers)) return false
  return (
    mayBeNames(answers, distinct, type === 'text') ||
    sayWho(texts, distinct) ||
    areSmallNames(texts, answers, distinct) ||
    areHandlesLeft(filled)
  )
}
