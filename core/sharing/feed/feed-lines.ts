import type { FeedLine } from '../../kernel/model/team'
import type { ChangedItem, Delta } from './describe-change'

/** Changes within this time of a line's first one join it. */
const GROUP_MS = 15 * 60_000
/** Most lines of a feed. */
export const KEEP = 100

/** A change and whose it is. */
export interface TeamChange extends Omit<FeedLine, 'what'> {
  delta: Delta
  /** Those of its items that are theirs. */
  things: readonly string[]
}

export const thingsOf = (items: readonly ChangedItem[]): string[] => items.map(({ thing }) => thing)

interface Line extends TeamChange {
  began: number
}

/** What teammates did, the latest first, from their changes, the oldest first. */
export function feedLines(changes: readonly TeamChange[]): FeedLine[] {
  const lines: Line[] = []
  for (const change of changes) {
    const line = lines.findLast((each) => isLike(each, change))
    if (line && change.at - line.began < GROUP_MS) {
      // Who tags a Note three times saves it three times: it is one.
      line.things = [...new Set([...line.things, ...change.things])]
      line.path = change.path
      line.at = change.at
      line.email ||= change.email
    } else lines.push({ ...change, began: change.at })
  }
  return lines
    .reverse()
    .slice(0, KEEP)
    .map(({ delta, things, began, ...line }) => ({ ...line, what: what(delta, things.length) }))
}

const isLike = (a: TeamChange, b: TeamChange): boolean =>
  a.name === b.name &&
  (!a.email || !b.email || a.email === b.email) &&
  a.agent === b.agent &&
  a.place === b.place &&
  a.delta.noun[1] === b.delta.noun[1]

/** `a note`, `an Insight`, `3 codes`, `plan.md`. */
export function what({ noun: [one, several], items }: Delta, count: number): string {
  // A file is one, however often somebody saved it.
  if (items.length === 0 || one === several) return one
  if (count !== 1) return `${count} ${several}`
  return `${/^[AEIOU]/.test(one) ? 'an' : 'a'} ${one}`
}
