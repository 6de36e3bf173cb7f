import { isDeepStrictEqual } from 'node:util'
import { isMapping, type Mapping } from '../../base/yaml'

/** Whose words a record holds and since when: that is no matter of choice. */
export const SIGNED = ['source', 'author', 'skill', 'written', 'edited']

/** Whether the second of two who both signed a record anew did so last; null when nobody has to ask. */
export function signedLast(base: unknown, one: Mapping, other: Mapping): boolean | null {
  const [old, mine, yours] = [isMapping(base) ? base : {}, one, other].map((record) =>
    SIGNED.map((key) => record[key]),
  )
  const isSettled = [
    [mine, yours],
    [old, mine],
    [old, yours],
  ].some(([a, b]) => isDeepStrictEqual(a, b))
  const isSignature = [one, other].some(({ author, edited }) => author ?? edited)
  if (isSettled || !isSignature) return null
  const since = ({ edited, written }: Mapping) => String(edited ?? written ?? '')
  return since(other) > since(one)
}

const TIME = /^\d{4}-\d\d-\d\dT\d\d:\d\d/

/** Whether a value is a time that only a program writes: nobody could choose between two. */
export const isTime = (value: unknown): value is string =>
  typeof value === 'string' && TIME.test(value)

/**
 * Tells which Notes a Session's summary was written from. Of two that changed, neither stands for
 * the Notes that both have now, so either shows the summary as out of date.
 */
export const WRITTEN_FROM = 'notesHash'
