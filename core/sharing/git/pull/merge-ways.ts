import { mergeKind } from '../../merge/merge-kind'
import { MERGE_DRIVER } from '../git-blocks'
import type { Repository } from '../repository'
import { orFail } from './changed-files'

/** `both` keeps all lines of either side; `not` waits for a pick. */
export type MergeWay = 'both' | 'not'

/**
 * How files are merged that aren't the Workspace's own kinds, where somebody has said so in
 * `.gitattributes`, such as for a lock file in a product's repository. A program that does it isn't
 * started here: it would know the file better than a merge by line.
 */
export async function otherWays(
  repo: Repository,
  paths: readonly string[],
): Promise<Map<string, MergeWay>> {
  const ways = new Map<string, MergeWay>()
  const others = paths.filter((path) => !mergeKind(path))
  if (others.length === 0) return ways
  const asked = ['check-attr', '-z', '--stdin', 'merge']
  const { out } = await orFail(repo.git(asked, { input: others.join('\0') }))
  const answers = out.split('\0')
  for (let at = 0; at + 2 < answers.length; at += 3) {
    const [path = '', , way = ''] = answers.slice(at, at + 3)
    const isProgram = way !== MERGE_DRIVER && (await repo.setting(`merge.${way}.driver`)) !== null
    if (way === 'unset' || way === 'binary' || isProgram) ways.set(path, 'not')
    else if (way === 'union') ways.set(path, 'both')
  }
  return ways
}
