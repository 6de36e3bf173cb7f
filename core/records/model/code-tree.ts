import { compareTitles } from '../../base/text'
import type { Code } from './records'

type Nested = Pick<Code, 'id' | 'name' | 'parent'>

export interface CodeBranch<Each extends Nested> {
  code: Each
  below: CodeBranch<Each>[]
}

/**
 * One list's codes, each with those under it. A code under another list's stands at the top. They go by
 * name, unless they keep an order of their own, as a task's start and end do.
 */
export function codeTree<Each extends Nested>(
  codes: readonly Each[],
  { byName = true } = {},
): CodeBranch<Each>[] {
  const parentOf = parentsIn(codes)
  const under = new Map<string | null, Each[]>()
  for (const code of codes) {
    const parent = parentOf(code)
    under.set(parent, [...(under.get(parent) ?? []), code])
  }
  const listed = new Set<string | null>()
  const branches = (parent: string | null): CodeBranch<Each>[] => {
    // Of two codes with one id, the first has what is below them.
    if (listed.has(parent)) return []
    listed.add(parent)
    const here = under.get(parent) ?? []
    if (byName) here.sort((a, b) => compareTitles(a.name, b.name))
    return here.map((code) => ({ code, below: branches(code.id) }))
  }
  return branches(null)
}

/**
 * Tells below which of these codes one stands; null at the top. There stands each that is below itself,
 * too: two people may have nested two codes in each other.
 */
function parentsIn(codes: readonly Nested[]): (code: Nested) => string | null {
  const parents = new Map(codes.map(({ id, parent }) => [id, parent]))
  const isBelowItself = ({ id, parent }: Nested) => {
    const above = new Set<string>()
    for (let at = parent; at && !above.has(at); at = parents.get(at) ?? null) above.add(at)
    return above.has(id)
  }
  return (code) => {
    const { parent } = code
    return parent && parents.has(parent) && !isBelowItself(code) ? parent : null
  }
}
