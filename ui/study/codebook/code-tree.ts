import { compareTitles } from '../../../core/base/text'
import { codeParents } from '../../../core/records/model/code-parents'
import type { CountedCode } from '../../../core/records/model/records'

export interface TreeRow {
  code: CountedCode
  /** 0 at the top. */
  level: number
  hasChildren: boolean
}

/** One codebook's codes, each followed by those under it. A code under another codebook's stands at the top. */
export function codeTree(codes: readonly CountedCode[]): TreeRow[] {
  const parents = codeParents(codes)
  const below = new Map<string | null, CountedCode[]>()
  for (const code of codes) {
    const parent = parents.get(code) ?? null
    below.set(parent, [...(below.get(parent) ?? []), code])
  }
  const listed = new Set<string | null>()
  const rows = (parent: string | null, level: number): TreeRow[] => {
    // Of two codes with one id, the first has what is below them.
    if (listed.has(parent)) return []
    listed.add(parent)
    return (below.get(parent) ?? [])
      .sort((a, b) => compareTitles(a.name, b.name))
      .flatMap((code) => [
        { code, level, hasChildren: below.has(code.id) },
        ...rows(code.id, level + 1),
      ])
  }
  return rows(null, 0)
}

/** A code and all that is nested under it, which can't be its parent. */
export function withDescendants(codes: readonly CountedCode[], id: string): Set<string> {
  const found = new Set([id])
  for (let size = 0; size !== found.size; ) {
    size = found.size
    for (const code of codes) if (code.parent && found.has(code.parent)) found.add(code.id)
  }
  return found
}
