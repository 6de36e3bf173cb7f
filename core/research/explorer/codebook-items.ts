import { compareTitles } from '../../base/text'
import type { ExplorerItem } from '../../kernel/model/explorer'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { TASK_CODES } from '../../records/model/built-in-codes'
import { codeParents } from '../../records/model/code-parents'
import { CODEBOOK_VIEW } from '../../records/model/codebook-view'
import type { Code } from '../../records/model/records'
import { readCodebookFiles } from '../codebook/codebook-file'

const group = (key: string, label: string, count: number, children: ExplorerItem[]) => ({
  key,
  label,
  kind: 'group' as const,
  detail: String(count),
  view: { ...CODEBOOK_VIEW },
  children,
})

/** Codes below their parents. One whose parent is in another list stands at the top. */
function codeTree(codes: readonly Code[], scope: string, sorted = true): ExplorerItem[] {
  const parents = codeParents(codes)
  const under = (parent: string | null): ExplorerItem[] => {
    const here = codes.filter((code) => parents.get(code) === parent)
    if (sorted) here.sort((a, b) => compareTitles(a.name, b.name))
    return here.map(({ id, name }) => {
      const children = under(id)
      return {
        key: `${scope}:${id}`,
        label: name,
        kind: children.length > 0 ? 'group' : 'file',
        view: { ...CODEBOOK_VIEW },
        ...(children.length > 0 && { children }),
      }
    })
  }
  return under(null)
}

export async function codebookItems(workspace: ReadOnlyWorkspace): Promise<ExplorerItem[]> {
  const [shared, ...ofStudies] = await readCodebookFiles(workspace)
  const { codes = [], dimensions = [] } = shared ?? {}
  const general = dimensions.map(({ id, name, values }) => {
    const scope = `general:${id}`
    return group(scope, name, values.length, codeTree(values, scope, false))
  })
  return [
    ...codeTree(codes, 'global'),
    ...(general.length > 0 ? [group('general', 'General tags', general.length, general)] : []),
    ...ofStudies.flatMap(({ study, codes }) =>
      !study || study.archived || codes.length === 0
        ? []
        : [
            group(
              `study:${study.path}`,
              `${study.name} codes`,
              codes.length,
              codeTree(codes, study.path),
            ),
          ],
    ),
    group(
      'reserved',
      'Reserved task codes',
      TASK_CODES.length,
      codeTree(TASK_CODES, 'reserved', false),
    ),
  ]
}
