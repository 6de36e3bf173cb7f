import { compareTitles } from '../../base/text'
import type { ExplorerItem } from '../../kernel/model/explorer'
import type { View } from '../../kernel/model/navigation'

/** By what the researcher reads. */
export const byLabel = (items: readonly ExplorerItem[]): ExplorerItem[] =>
  items.toSorted((a, b) => compareTitles(a.label, b.label))

/** A row for a folder that holds one record. */
export const recordItem = (
  path: string,
  label: string,
  icon: string,
  view: Pick<View, 'id' | 'ref'>,
): ExplorerItem => ({ key: path, label, path, kind: 'dir', icon, view: { ...view, title: label } })
