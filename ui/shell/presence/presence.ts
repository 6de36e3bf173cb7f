import type { FeedLine, PresenceRecord } from '../../../core/kernel/model/team'

/** A teammate as last read; `stale` once they were away for a while. */
export type Teammate = PresenceRecord

/** Who else is in a shared Workspace, and what they changed. */
export interface Presence {
  others: readonly Teammate[]
  changes: readonly FeedLine[]
  /** When both were read, in ms; times since are measured against it. */
  now: number
}

/** Nobody, or nobody known yet. */
export const NONE: Presence = { others: [], changes: [], now: 0 }

export const POLL_MS = 15_000

export function ago(at: number, now: number): string {
  const minutes = Math.floor(Math.max(0, now - at) / 60_000)
  if (minutes < 1) return 'now'
  return minutes < 60 ? `${minutes} min ago` : `${Math.floor(minutes / 60)} h ago`
}

/** `A`, `A and B`, `A, B and C`. */
export const names = (list: readonly string[]): string =>
  list.length < 2 ? (list[0] ?? '') : `${list.slice(0, -1).join(', ')} and ${list.at(-1)}`

/** What a teammate has in front, in words. */
export const where = ({ view, title }: Pick<Teammate, 'view' | 'title'>): string =>
  view ? (title && title !== view ? `${view} “${title}”` : view) : 'Home'

export const who = ({ name, email }: Pick<Teammate, 'name' | 'email'>): string =>
  email ? `${name} <${email}>` : name

/** Those who have the same view or the same file in front. */
export function presentAt(
  others: readonly Teammate[],
  place: { view?: { id: string; ref: string }; file?: string },
): Teammate[] {
  const { view, file } = place
  if (view) {
    return others.filter(({ target }) => target?.id === view.id && target.ref === view.ref)
  }
  return file === undefined ? [] : others.filter((each) => !each.target && each.path === file)
}

export const presentIn = (others: readonly Teammate[], study: string): Teammate[] =>
  others.filter((each) => each.study === study)

/** Tells a team change from every other across readings. */
export const changeKey = ({ name, agent, path, at }: FeedLine): string =>
  [name, agent, path, at].join('\0')
