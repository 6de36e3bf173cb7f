import { joinLists } from './join-lists'
import { type Clash, type Joined, joinProse } from './join-prose'

/** How what an editor began with, what it holds and what others wrote meanwhile become one value. */
export type Way<T> = (from: T, mine: T, theirs: T) => Joined<T>

/** One for each field, so that no new one is forgotten. */
export type Ways<T> = { [Field in keyof T]-?: Way<Exclude<T[Field], undefined>> }

export const asProse: Way<string> = joinProse

export const asList =
  <T>(keyOf: (item: T) => string): Way<T[]> =>
  (from, mine, theirs) => ({ value: joinLists(from, mine, theirs, keyOf), clashes: [] })

export const asIds: Way<string[]> = asList((id) => id)

/** A choice among few, a colour, a date: the last one holds. */
export const asChoice = <T>(_from: T, mine: T): Joined<T> => ({ value: mine, clashes: [] })

export interface FieldClash extends Clash {
  field: string
}

/**
 * What an editor changed, joined with what others wrote into the same fields since it opened. `from`
 * is what it began with; a field that isn't in there is set as it is.
 */
export function joinFields<T extends object>(
  ways: Ways<T>,
  from: Partial<T>,
  changes: Partial<T>,
  now: Partial<T>,
): { fields: Partial<T>; clashes: FieldClash[] } {
  const fields: Partial<T> = {}
  const clashes: FieldClash[] = []
  for (const field of Object.keys(changes) as (keyof T & string)[]) {
    const mine = changes[field]
    if (mine === undefined) continue
    const [was, theirs] = [from[field], now[field]]
    if (was === undefined || theirs === undefined || isSame(was, theirs)) fields[field] = mine
    else if (!isSame(was, mine)) {
      const joined = (ways[field] as Way<unknown>)(was, mine, theirs)
      fields[field] = joined.value as T[typeof field]
      clashes.push(...joined.clashes.map((clash) => ({ field, ...clash })))
    }
  }
  return { fields, clashes }
}

const isSame = (a: unknown, b: unknown): boolean => JSON.stringify(a) === JSON.stringify(b)
