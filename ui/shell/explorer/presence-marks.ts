import type { ExplorerItem } from '../../../core/kernel/model/explorer'
import { presentAt, presentIn, type Teammate } from '../presence/presence'

const presentOn = (others: readonly Teammate[], { view, kind, path }: ExplorerItem): Teammate[] =>
  presentAt(others, view ? { view } : kind === 'file' && path !== undefined ? { file: path } : {})

const presentBelow = (others: readonly Teammate[], row: ExplorerItem): Teammate[] =>
  (row.children ?? []).flatMap((child) => [
    ...presentOn(others, child),
    ...presentBelow(others, child),
  ])

/** Always the same, so that a row without teammates isn't drawn again. */
const NOBODY: readonly Teammate[] = []

/** Who a row names: those at it, and while it hides what is below, those there too. */
export function matesAt(
  others: readonly Teammate[],
  row: ExplorerItem,
  folded: boolean,
): readonly Teammate[] {
  if (others.length === 0) return NOBODY
  const study = row.view?.id === 'research.study' ? row.path : undefined
  const found = new Set([
    ...presentOn(others, row),
    ...(folded ? presentBelow(others, row) : []),
    ...(folded && study !== undefined ? presentIn(others, study) : []),
  ])
  return [...found].sort((a, b) => b.at - a.at)
}
