/*
 * Lists the report brands as flat rows in the order in which they are read, each opened by its id
 * and with its file's name as detail.
 */
import { basename } from '../../base/text'
import type { ExplorerItem } from '../../kernel/model/explorer'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { listBrands } from '../../records/brands/brand-files'

export async function brandItems(workspace: ReadOnlyWorkspace): Promise<ExplorerItem[]> {
  const brands = await listBrands(workspace)
  return brands.map(({ id, name, path }) => ({
    key: `brand:${path}`,
    label: name,
    path,
    kind: 'file',
    detail: basename(path),
    view: { id: 'research.brand', ref: id, title: name },
  }))
}
