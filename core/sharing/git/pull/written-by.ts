import { lstat } from 'node:fs/promises'
import { lookInside } from '../../../kernel/inside'
import type { MergeFile } from '../../model/git-sync'
import { commitsIn } from '../git-log'
import { gitStateFile } from '../git-state'
import type { Repository } from '../repository'

/** Tells of files that wait in an open merge when each side was written, and by whom theirs was. */
export async function writtenBy(
  repo: Repository,
): Promise<(paths: readonly string[]) => Promise<MergeFile['written']>> {
  const [commits, ownCommit, stopped] = await Promise.all([
    commitsIn(repo, ['HEAD..MERGE_HEAD']).catch(() => []),
    repo.git(['log', '-1', '--format=%ct', 'HEAD']),
    lstat(await gitStateFile(repo, 'MERGE_HEAD')),
  ])
  const sentAt = Number(ownCommit.out) * 1000
  const isOne = new Set(commits.map(({ name }) => name)).size === 1

  return async (paths) => {
    const times = await Promise.all(
      paths.map(async (path) => (await lookInside(repo.root, path))?.mtimeMs ?? 0),
    )
    // In between, the pull itself wrote it.
    const own = times.filter((at) => at > 0 && (at < sentAt || at > stopped.mtimeMs))
    const changed = commits.find(({ files }) => files.some(({ path }) => paths.includes(path)))
    // They may know the file by another name.
    const theirs = changed ?? (isOne ? commits[0] : undefined)
    return {
      ...(own.length > 0 && { ours: { by: null, at: Math.max(...own) } }),
      ...(theirs && { theirs: { by: theirs.name, at: theirs.at } }),
    }
  }
}
