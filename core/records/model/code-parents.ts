import type { Code } from './records'

/**
 * Below which of these codes each stands; null at the top. There stands one below another list's, too,
 * and each that is below itself: two people may have nested two codes in each other.
 */
export function codeParents<Nested extends Pick<Code, 'id' | 'parent'>>(
  codes: readonly Nested[],
): ReadonlyMap<Nested, string | null> {
  const parents = new Map(codes.map(({ id, parent }) => [id, parent]))
  const isBelowItself = ({ id, parent }: Nested) => {
    const above = new Set<string>()
    for (let at = parent; at && !above.has(at); at = parents.get(at) ?? null) above.add(at)
    return above.has(id)
  }
  return new Map(
    codes.map((code) => {
      const { parent } = code
      return [code, parent && parents.has(parent) && !isBelowItself(code) ? parent : null]
    }),
  )
}
