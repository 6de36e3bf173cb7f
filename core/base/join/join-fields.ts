import { joinLists } from './join-lists'
import { type Choose, type Clash, type Joined, joinProse } from './join-prose'

/** How what an editor began with, what it holds and what others wrote meanwhile become one value. */
export type Way<T> = (from: T, mine: T, theirs: T) => Joined<T>

/** One for each field, so that no new one is forgotten. */
export type Ways<T> = { [Field in keyof T]-?: Way<Exclude<T[Field], undefined>> }

type Prose = string | null | undefined

/**
 * Null says nothing, as an empty text does. Blanks around a text are no words: a file has others than
 * its editor, and both sides have to see the same clashes.
 */
export const asProse = (
  from: Prose,
  mine: Prose,
  theirs: Prose,
  choose?: Choose,
): Joined<string> => {
  const [before, ours, others] = [from, mine, theirs].map((text) =>
    BLANKS_AROUND.exec((text ?? '').replaceAll('\r\n', '\n'))!.slice(1),
  ) as [Around, Around, Around]
  const { value, clashes } = joinProse(before[1], ours[1], others[1], choose)
  return { value: `${ours[0]}${value}${ours[2]}`, clashes }
}

type Around = [above: string, text: string, behind: string]

const BLANKS_AROUND = /^((?:[^\S\n]*\n)*)(.*?)(\s*)$/s

export const asList =
  <T>(keyOf: (item: T) => string): Way<T[]> =>
  (from, mine, theirs) => ({ value: joinLists(from, mine, theirs, keyOf), clashes: [] })

export const asIds: Way<string[]> = asList((id) => id)

/** A choice among few, a colour, a date: the last one holds. */
export const asChoice = <T>(_from: T, mine: T): Joined<T> => ({ value: mine, clashes: [] })

/** A group of fields, each in its own way. */
export const asFields =
  <T extends object>(ways: Ways<T>): Way<T> =>
  (from, mine, theirs) => {
    const { fields, clashes } = joinFields(ways, from, mine, theirs)
    return { value: { ...theirs, ...fields }, clashes }
  }

/** Names with a text for each. */
export const asTexts: Way<Record<string, string>> = (from, mine, theirs) => {
  const clashes: Clash[] = []
  const entries = asNamed(from, mine, theirs).map(([name, text]): [string, string] => {
    const [ours, others] = [mine[name], theirs[name]]
    if (ours === undefined || others === undefined) return [name, text]
    const joined = asProse(from[name] ?? '', ours, others)
    clashes.push(...joined.clashes)
    return [name, joined.value]
  })
  return { value: Object.fromEntries(entries), clashes }
}

/** Names with a choice for each. */
export const asChoices = <T>(...sides: [from: Named<T>, mine: Named<T>, theirs: Named<T>]) => ({
  value: Object.fromEntries(asNamed(...sides)),
  clashes: [],
})

type Named<T> = Record<string, T>

const asNamed = <T>(from: Named<T>, mine: Named<T>, theirs: Named<T>): [string, T][] =>
  joinLists(Object.entries(from), Object.entries(mine), Object.entries(theirs), ([name]) => name)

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

export const isSame = (a: unknown, b: unknown): boolean => JSON.stringify(a) === JSON.stringify(b)
