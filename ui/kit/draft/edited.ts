import { asProse, isSame } from '../../../core/base/join/join-fields'
import type { Clash } from '../../../core/base/join/join-prose'

/** What somebody changed in a record: each field as it stood when they began, and as it is now. */
export type Edited<T> = { [Field in keyof T]?: { from: T[Field]; to: T[Field] } }

/** A line can't keep two versions of its words; a list of lines keeps both without a question. */
export type TextKind = 'line' | 'text' | 'list'

/** The fields that hold words. */
export type Texts<T> = { [Field in keyof T]?: TextKind }

export type Side = 'ours' | 'theirs' | 'both'

/** Words that the researcher and somebody else both changed. */
export interface Question<T> extends Clash {
  field: keyof T & string
  key: string
  isLine: boolean
  pick: Side | undefined
}

export type FieldPicks = ReadonlyMap<string, Side>

export const fieldsIn = <T>(edited: Edited<T>) => Object.keys(edited) as (keyof T & string)[]

export const sideOf = <T>(edited: Edited<T>, side: 'from' | 'to'): Partial<T> =>
  Object.fromEntries(fieldsIn(edited).map((field) => [field, edited[field]![side]])) as Partial<T>

/**
 * With a field changed once more; one that says again what it began with isn't changed, unless
 * something else is `sent` for it at this moment.
 */
export function edit<T>(
  edited: Edited<T>,
  saved: T,
  patch: Partial<T>,
  sent: Edited<T> = {},
): Edited<T> {
  const next = { ...edited }
  for (const field of Object.keys(patch) as (keyof T)[]) {
    const from = (edited[field] ?? { from: saved[field] }).from
    const to = patch[field] as T[typeof field]
    if (isSame(from, to) && !sent[field]) delete next[field]
    else next[field] = { from, to }
  }
  return next
}

/** What is left to save once `sent` is saved: what was typed since then. */
export function without<T>(edited: Edited<T>, sent: Edited<T>): Edited<T> {
  const next = { ...edited }
  for (const field of fieldsIn(sent)) {
    const [now, saved] = [edited[field], sent[field]!.to]
    if (!now || isSame(now.to, saved)) delete next[field]
    else next[field] = { from: saved, to: now.to }
  }
  return next
}

/** What is left once somebody doesn't want these words. */
export const withoutWords = <T>(edited: Edited<T>, words: string): Edited<T> => {
  const next = { ...edited }
  for (const field of fieldsIn(edited)) if (`${edited[field]!.to}` === words) delete next[field]
  return next
}

export const chosenText = ({ ours, theirs }: Clash, pick: Side | undefined): string | undefined =>
  pick === 'both' ? [ours, theirs].filter(Boolean).join('\n\n') : pick === 'theirs' ? theirs : ours

/** Where others changed the same words meanwhile: what is asked about it, and what came of that. */
export function settle<T>(
  edited: Edited<T>,
  saved: T,
  texts: Texts<T>,
  picks: FieldPicks,
): { questions: Question<T>[]; settled: Edited<T> } {
  const questions: Question<T>[] = []
  const settled = { ...edited }
  for (const field of fieldsIn(edited)) {
    const kind = texts[field]
    const { from, to } = edited[field]!
    if (!kind || kind === 'list' || isSame(from, saved[field])) continue
    const sides = [from, to, saved[field]] as [string, string, string]
    const keyOf = ({ ours, theirs }: Clash) => JSON.stringify([field, ours, theirs])
    const joined = asProse(...sides, (clash) => chosenText(clash, picks.get(keyOf(clash))))
    const asked = joined.clashes.map((clash): Question<T> => {
      const key = keyOf(clash)
      return { ...clash, field, key, isLine: kind === 'line', pick: picks.get(key) }
    })
    questions.push(...asked)
    if (asked.length > 0 && asked.every(({ pick }) => pick))
      settled[field] = { from: saved[field], to: joined.value as T[typeof field] }
  }
  return { questions, settled }
}
