import { git } from './git'

/** The commits made on this clone, and not brought in by a pull, reset or rebase. */
export async function ownCommits(bin: string, root: string): Promise<Set<string>> {
  const { out } = await git(bin, ['reflog', '--format=%H%x09%gs'], root)
  const own = out.split('\n').flatMap((line) => {
    const [id, subject = ''] = line.split('\t', 2)
    return id && /^(commit|cherry-pick|revert)\b/.test(subject) ? [id] : []
  })
  return new Set(own)
}
