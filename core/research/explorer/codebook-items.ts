/*
 * Builds the rows of the Codebook section: shared codes first, then general tags, the codes of
 * each Study and the reserved task codes. Codes are made into a tree, which becomes nested rows.
 * All rows open the same view, so they differ only in key and label.
 */
import type { ExplorerItem } from '../../kernel/model/explorer'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { TASK_CODES } from '../../records/model/built-in-codes'
import { type CodeBranch, codeTree } from '../../records/model/code-tree'
import { CODEBOOK_VIEW } from '../../records/model/codebook-view'
import type { Code } from '../../records/model/records'
import { readCodebookFiles } from '../codebook/codebook-file'

/**
 * For lists whose order carries meaning, such as Task start before Task end. Other codes are left
 * to the default order of codeTree.
 */
const OWN_ORDER = { byName: false }

const group = (key: string, label: string, count: number, children: ExplorerItem[]) => ({
  key,
  label,
  kind: 'group' as const,
  detail: String(count),
  view: { ...CODEBOOK_VIEW },
  children,
})

/**
 * The scope goes into every key down the tree, so a code id that occurs in two codebooks still
 * gives two distinct keys. A code with others below it becomes a group.
 */
const itemsOf = (branches: CodeBranch<Code>[], scope: string): ExplorerItem[] =>
  branches.map(({ code: { id, name }, below }) => ({
    key: `${scope}:${id}`,
    label: name,
    kind: below.length > 0 ? 'group' : 'file',
    view: { ...CODEBOOK_VIEW },
    ...(below.length > 0 && { children: itemsOf(below, scope) }),
  }))

export async function codebookItems(workspace: ReadOnlyWorkspace): Promise<ExplorerItem[]> {
  // The first entry is the shared codebook and the rest belong to Studies. The defaults below
  // cover a missing entry or list.
  const [shared, ...ofStudies] = await readCodebookFiles(workspace)
  const { codes = [], dimensions = [] } = shared ?? {}
  const general = dimensions.map(({ id, name, values }) => {
    const scope = `general:${id}`
    return group(scope, name, values.length, itemsOf(codeTree(values, OWN_ORDER), scope))
  })
  // The count of general tags is that of the dimensions, while each dimension counts its own
  // values. Archived Studies and those without own codes get no group.
  return [
    ...itemsOf(codeTree(codes), 'global'),
    ...(general.length > 0 ? [group('general', 'General tags', general.length, general)] : []),
    ...ofStudies.flatMap(({ study, codes }) =>
      !study || study.archived || codes.length === 0
        ? []
        : [
            group(
              `study:${study.path}`,
              `${study.name} codes`,
              codes.length,
              itemsOf(codeTree(codes), study.path),
            ),
          ],
    ),
    group(
      'reserved',
      'Reserved task codes',
      TASK_CODES.length,
      itemsOf(codeTree(TASK_CODES, OWN_ORDER), 'reserved'),
    ),
  ]
}
