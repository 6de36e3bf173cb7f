import { joinLists } from './join-lists'
import { type Choose, type Clash, type Joined, joinProse } from './join-prose'
import type { Sides } from './join-sentences'

/** How what an editor began with, what it holds and what others wrote meanwhile become one value. */
export type Way<T> = (old: T, ours: T, theirs: T) => Joined<T>

/** One for each field, so that no new one is forgotten. */
export type Ways<T> = { [Field in keyof T]-?: Way<Exclude<T[Field], undefined>> }

type Prose = string | null | undefined

/**
 * Null says nothing, as an empty text does. Blanks around a text are no words: a file has others than
 * its editor, and both sides have to see the same clashes.
 */
export const asProse = (
  old: Prose,
  ours: Prose,
  theirs: Prose,
  choose?: Choose,
): Joined<string> => {
  const sides = [old, ours, theirs].map((text) =>
    BLANKS_AROUND.exec((text ?? '').replaceAll('\r\n', '\n'))!.slice(1),
  ) as Sides<Around>
  const words = sides.map(([, text]) => text) as Sides
  const { value, clashes } = joinProse(...words, choose)
  const [above, , behind] = sides[1]
  return { value: `${above}${value}${behind}`, clashes }
}

type Around = [above: string, text: string, behind: string]

const BLANKS_AROUND = /^((?:[^\S\n]*\n)*)(.*?)(\s*)$/s

export const asList =
  <T>(keyOf: (item: T) => string): Way<T[]> =>
  (old, ours, theirs) => ({ value: joinLists(old, ours, theirs, keyOf), clashes: [] })

export const asIds: Way<string[]> = asList((id) => id)

/** A choice among few, a colour, a date: the last one holds. */
export const asChoice = <T>(_old: T, ours: T): Joined<T> => ({ value: ours, clashes: [] })

/** A group of fields, each in its own way. */
export const asFields =
  <T extends object>(ways: Ways<T>): Way<T> =>
  (old, ours, theirs) => {
    const { fields, clashes } = joinFields(ways, old, ours, theirs)
    return { value: { ...theirs, ...fields }, clashes }
  }

/** Names with a text for each. */
export const asTexts: Way<Record<string, string>> = (old, ours, theirs) => {
  const clashes: Clash[] = []
  const entries = asNamed(old, ours, theirs).map(([name, text]): [string, string] => {
    const [our, their] = [ours[name], theirs[name]]
    if (our === undefined || their === undefined) return [name, text]
    const joined = asProse(old[name] ?? '', our, their)
    clashes.push(...joined.clashes)
    return [name, joined.value]
  })
  return { value: Object.fromEntries(entries), clashes }
}

/** Names with a choice for each. */
export const asChoices = <T>(...sides: Sides<Named<T>>) => ({
  value: Object.fromEntries(asNamed(...sides)),
  clashes: [],
})

type Named<T> = Record<string, T>

const asNamed = <T>(...sides: Sides<Named<T>>): [string, T][] =>
  joinLists(...(sides.map(Object.entries) as Sides<[string, T][]>), ([name]) => name)

export interface FieldClash extends Clash {
  field: string
}

/**
 * What an editor changed, joined with what others wrote into the same fields since it opened. `old`
 * is what it began with; a field that isn't in there is set as it is.
 */
export function joinFields<T extends object>(
  ways: Ways<T>,
  old: Partial<T>,
  ours: Partial<T>,
  theirs: Partial<T>,
): { fields: Partial<T>; clashes: FieldClash[] } {
  const fields: Partial<T> = {}
  const clashes: FieldClash[] = []
  for (const field of Object.keys(ours) as (keyof T & string)[]) {
    const [was, our, their] = [old[field], ours[field], theirs[field]]
    if (our === undefined) continue
    if (was === undefined || their === undefined || isSame(was, their)) fields[field] = our
    else if (!isSame(was, our)) {
      const joined = (ways[field] as Way<unknown>)(was, our, their)
      fields[field] = joined.value as T[typeof field]
      clashes.push(...joined.clashes.map((clash) => ({ field, ...clash })))
    }
  }
  return { fields, clashes }
}

export const isSame = (a: unknown, b: unknown): boolean => JSON.stringify(a) === JSON.stringify(b)
