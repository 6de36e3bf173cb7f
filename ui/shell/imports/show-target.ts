import type { View } from '../../../core/kernel/model/navigation'

const LISTS: Record<string, { id: string; label: string }> = {
  'research.session': { id: 'research.sessions', label: 'Sessions' },
  'research.source': { id: 'research.sources', label: 'Documents' },
  'research.dataset': { id: 'research.datasets', label: 'Datasets' },
}

/** Where to look at what was added: the one item, the list they are all in, or the Study. */
export function showTarget(study: { ref: string; name: string }, added: readonly View[]): View {
  const [first] = added
  if (first && added.every(({ id, ref }) => id === first.id && ref === first.ref)) return first
  const list = first && added.every(({ id }) => id === first.id) ? LISTS[first.id] : undefined
  return list
    ? { id: list.id, ref: study.ref, title: `${study.name} · ${list.label}` }
    : { id: 'research.study', ref: study.ref, title: study.name }
}
