import type { Repository } from './repository'

/** The commits made on this clone, and not brought in by a pull, reset or rebase. */
export async function ownCommits(repo: Repository): Promise<Set<string>> {
  const { out } = await repo.git(['reflog', '--format=%H%x09%gs'])
  const own = out.split('\n').flatMap((line) => {
    const [id, subject = ''] = line.split('\t', 2)
    return id && /^(commit|cherry-pick|revert)\b/.test(subject) ? [id] : []
  })
  return new Set(own)
}
