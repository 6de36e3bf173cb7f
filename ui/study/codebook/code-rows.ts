import { type CodeBranch, codeTree } from '../../../core/records/model/code-tree'
import type { CountedCode } from '../../../core/records/model/records'

export interface CodeRow {
  code: CountedCode
  /** 0 at the top. */
  level: number
  hasChildren: boolean
}

/** One codebook's codes, each followed by those under it. */
export function codeRows(codes: readonly CountedCode[]): CodeRow[] {
  const rows = (branches: CodeBranch<CountedCode>[], level: number): CodeRow[] =>
    branches.flatMap(({ code, below }) => [
      { code, level, hasChildren: below.length > 0 },
      ...rows(below, level + 1),
    ])
  return rows(codeTree(codes), 0)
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
