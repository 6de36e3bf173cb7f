import { detailOf } from '../../core/records/model/finding-counts'

/** Session → its details. */
export type Attributes = Record<string, Record<string, string>>

/** Sessions with the same value of a detail stand together, those without it last. */
export function sessionsByDetail(
  sessions: readonly string[],
  attributes: Attributes,
  split: string,
): string[] {
  if (!split) return [...sessions]
  const values = [...new Set(sessions.map((id) => detailOf(attributes, id, split)))].filter(Boolean)
  const rank = (id: string) => {
    const value = detailOf(attributes, id, split)
    return value ? values.indexOf(value) : values.length
  }
  return sessions.toSorted((a, b) => rank(a) - rank(b))
}

/** Details that some Session has. */
export const splitAttributes = (sessions: readonly string[], attributes: Attributes): string[] =>
  [
    ...new Set(
      sessions.flatMap((id) =>
        Object.entries(attributes[id] ?? {})
          .filter(([, value]) => value.trim())
          .map(([name]) => name),
      ),
    ),
  ].sort()
