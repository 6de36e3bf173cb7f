import type { ExplorerItem } from '../../../core/kernel/model/explorer'
import type { TreeNode } from '../../../core/kernel/model/files'
import { viewKey } from '../../../core/kernel/model/navigation'
import { isIconName } from '../../kit/icons/Icon'

/** What a row belongs to: an Explorer section's id, or the file tree. */
export type Scope = string
export const FILES: Scope = 'raw'
export const STUDIES_SCOPE: Scope = 'research.studies'

/** Tells an open or closed row apart from every other. */
export const expansionKey = (scope: Scope, row: Pick<ExplorerItem, 'key'>): string =>
  `${scope}:${row.key}`

/** The row stays as it is while a folder above it, or its own, gets another name. */
export function movedExpansion(key: string, from: string, to: string): string {
  const at = key.indexOf(':') + 1
  const rest = key.slice(at + from.length)
  return key.startsWith(from, at) && /^([/:]|$)/.test(rest) ? key.slice(0, at) + to + rest : key
}

export const fileRow = ({ name, path, kind, children }: TreeNode): ExplorerItem => ({
  key: path,
  label: name,
  path,
  kind,
  ...(children && { children: children.map(fileRow) }),
})

export const isExpandable = ({ kind, children }: ExplorerItem): boolean =>
  kind !== 'file' && children !== undefined && children.length > 0

/** The set holds what was flipped: rows that start open are closed by it. */
export const isOpen = (expanded: ReadonlySet<string>, scope: Scope, row: ExplorerItem): boolean =>
  isExpandable(row) && expanded.has(expansionKey(scope, row)) !== Boolean(row.open)

/** Every Study, archived ones too. */
export const allStudies = (items: readonly ExplorerItem[]): ExplorerItem[] =>
  items.flatMap((row) =>
    row.view?.id === 'research.study' ? [row] : allStudies(row.children ?? []),
  )

/** The Study that a tab belongs to. */
export function studyOfTab(
  studies: readonly ExplorerItem[],
  key: string,
): ExplorerItem | undefined {
  const ref = /^view:[^:]*:(.*)$/s.exec(key)?.[1] ?? key
  const holds = (row: ExplorerItem): boolean =>
    (row.view !== undefined && viewKey(row.view) === key) ||
    row.path === key ||
    (row.children?.some(holds) ?? false)
  return allStudies(studies).find(
    (row) =>
      holds(row) ||
      (row.path !== undefined && (ref === row.path || ref.startsWith(`${row.path}/`))),
  )
}

const VIEW_ICONS: Record<string, string> = {
  'research.session': 'video',
  'research.source': 'file',
  'research.notes': 'comment',
  'research.synthesis': 'edit',
  'research.sessionSummary': 'edit',
  'research.insight': 'insight',
}

export function iconFor({ icon, key, view, kind }: ExplorerItem, scope: Scope): string {
  if (isIconName(icon)) return icon
  if (scope === 'skills') return 'skill'
  if (scope === 'research.codebook') return key.includes(':code-') ? 'tag' : 'folder'
  const ofView = view && VIEW_ICONS[view.id]
  if (ofView) return ofView
  if (kind === 'group') return scope === STUDIES_SCOPE ? 'research' : 'folder'
  return kind === 'dir' ? 'folder' : 'file'
}
