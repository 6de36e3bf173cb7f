/*
 * Picks the one view to open after an import, going from the most specific to the most general: a
 * single item, then a list, then the Study.
 */
import type { AddedTarget } from '../shell/slots'

const LISTS: Record<string, { id: string; label: string }> = {
  'research.session': { id: 'research.sessions', label: 'Sessions' },
  'research.source': { id: 'research.sources', label: 'Documents' },
  'research.dataset': { id: 'research.datasets', label: 'Datasets' },
}

/**
 * A target with a file never equals one without.
 */
const isSame = (a: AddedTarget, b: AddedTarget): boolean =>
  'file' in a
    ? 'file' in b && a.file === b.file
    : !('file' in b) && a.id === b.id && a.ref === b.ref

/** Where to look at what was added: the one item, the list they are all in, or the Study. */
export function showTarget(
  study: { ref: string; name: string },
  added: readonly AddedTarget[],
): AddedTarget {
  const [first] = added
  // Duplicates of one target still count as one item.
  if (first && added.every((each) => isSame(each, first))) return first
  const kind = first && 'id' in first ? first.id : null
  // Mixed kinds, a file target, an empty `added` or a kind without an entry in `LISTS` fall
  // through to the Study.
  const list =
    kind && added.every((each) => 'id' in each && each.id === kind) ? LISTS[kind] : undefined
  return list
    ? { id: list.id, ref: study.ref, title: `${study.name} · ${list.label}` }
    : { id: 'research.study', ref: study.ref, title: study.name }
}
