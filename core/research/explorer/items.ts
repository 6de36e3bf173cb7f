import { basename, compareTitles } from '../../base/text'
import { linksOutIn } from '../../kernel/inside'
import type { ExplorerItem } from '../../kernel/model/explorer'
import type { View } from '../../kernel/model/navigation'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'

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

/** Links that lead out, in the place of the records that they might hold. Opened, they say so. */
export const linkItems = async (
  { root }: ReadOnlyWorkspace,
  folder: string,
): Promise<ExplorerItem[]> =>
  (await linksOutIn(root, folder)).map((path) => ({
    key: path,
    label: basename(path),
    path,
    kind: 'file',
    icon: 'file',
    detail: 'Leads out',
  }))
