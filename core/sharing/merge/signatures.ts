import { isDeepStrictEqual } from 'node:util'
import { isMapping, type Mapping } from '../../base/yaml'

/** Whose words a record holds and since when: that is no matter of choice. */
export const SIGNED = ['source', 'author', 'skill', 'written', 'edited']

/** Whether the second of two who both signed a record anew did so last; null when nobody has to ask. */
export function signedLast(old: unknown, first: Mapping, second: Mapping): boolean | null {
  const signatures = [isMapping(old) ? old : {}, first, second].map((record) =>
    SIGNED.map((key) => record[key]),
  )
  const isSettled = signatures.some((each, place) =>
    isDeepStrictEqual(each, signatures[(place + 1) % signatures.length]),
  )
  const isSignature = [first, second].some(({ author, edited }) => author ?? edited)
  if (isSettled || !isSignature) return null
  const since = ({ edited, written }: Mapping) => String(edited ?? written ?? '')
  return since(second) > since(first)
}

const TIME = /^\d{4}-\d\d-\d\dT\d\d:\d\d/

/** When something was, of which only a program tells: nobody could choose between two. */
export function timeIn(value: unknown): string | null {
  const time = isMapping(value) ? value.at : value
  return typeof time === 'string' && TIME.test(time) ? time : null
}

/** Goes with an Insight's status: who gave it that. */
export const STATUS_BY = 'statusBy'

/**
 * Where in a Document a Note stands, and what the paragraph says there: the app finds both again in
 * the text that was merged, so either side's will do.
 */
export const isFoundAgain = (path: string, value: unknown): boolean =>
  path.endsWith('].passage') ||
  (path.endsWith('].anchor') && isMapping(value) && value.kind === 'source')

/**
 * Tells which Notes a Session's summary was written from. Of two that changed, neither stands for
 * the Notes that both have now, so either shows the summary as out of date.
 */
export const WRITTEN_FROM = 'notesHash'
