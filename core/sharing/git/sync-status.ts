import type { SyncStatus } from '../model/git-sync'
import { upstreamOf } from './git'
import type { Repository } from './repository'
import { complaintOf } from './run-git'

/** What everything differs from before anything was fetched. */
export const EMPTY_TREE = '4b825dc642cb6eb9a060e54bf8d69288fbee4904'

/** The Finder's files, which no researcher changed. */
export const DS_STORE_SPEC = ':(glob)**/.DS_Store'
/** What lies in the Workspace folder, which may be one of many in a repository. */
export const IN_WORKSPACE = [
  '.',
  ':(exclude,glob)**/.DS_Store',
  // Files that are being written are there for a moment only, and so are git's own in a merge.
  ':(exclude,glob)**/.~*.tmp',
  ':(exclude,glob)**/.merge_file_*',
]

/** What a Sync had staged waits for the next one. */
export const unstage = (repo: Repository) => repo.git(['reset', '-q', '--', '.'])

/** Git's own answer that there is no such commit; a program that was stopped gives none. */
const NO_SUCH = 128

export async function commitOf(repo: Repository, name: string): Promise<string | null> {
  const result = await repo.git(['rev-parse', '--verify', name])
  if (result.code === NO_SUCH) return null
  if (result.code !== 0) throw new Error(complaintOf(result) || 'git was stopped')
  return result.out.trim()
}

/** The whole repository's folder, from which git names files. */
export async function topOf(repo: Repository): Promise<Repository> {
  const { out } = await repo.git(['rev-parse', '--show-toplevel'])
  return repo.at(out.replace(/\n$/, ''))
}

/** The commit that HEAD stands for; null on a branch without commits. */
export const headOf = (repo: Repository): Promise<string | null> => commitOf(repo, 'HEAD')

/** The team's commit that an open merge brings; null while none is open. */
export const mergeHeadOf = (repo: Repository): Promise<string | null> =>
  commitOf(repo, 'MERGE_HEAD')

export const merging = async (repo: Repository): Promise<boolean> =>
  (await mergeHeadOf(repo)) !== null

/** How many commits a range has. */
export async function countCommits(
  repo: Repository,
  range: string,
  paths: readonly string[] = [],
): Promise<number> {
  const args = ['rev-list', '--count', range, ...(paths.length > 0 ? ['--', ...paths] : [])]
  return numberIn((await repo.git(args)).out)
}

const numberIn = (text: string | undefined): number => Number.parseInt(text ?? '', 10) || 0

/** What waits on either side, read without files' content. */
export async function syncStatus(repo: Repository): Promise<SyncStatus> {
  const [{ upstream }, head, open, changed] = await Promise.all([
    upstreamOf(repo),
    headOf(repo),
    merging(repo),
    hasChanges(repo),
  ])
  const { ahead, incoming } = await commitsApart(repo, head !== null, upstream?.ref ?? null)
  return {
    remote: upstream?.remote ?? null,
    incoming,
    toSend: ahead + (changed ? 1 : 0),
    merging: open,
  }
}

async function hasChanges(repo: Repository): Promise<boolean> {
  const asked = ['status', '--porcelain', '-z', '--untracked-files=all', '--', ...IN_WORKSPACE]
  // Whoever works with git meanwhile has the index for themselves.
  return (await repo.git(asked, { env: { GIT_OPTIONAL_LOCKS: '0' } })).out !== ''
}

async function commitsApart(repo: Repository, born: boolean, theirs: string | null) {
  if (!born)
    return { ahead: 0, incoming: theirs ? await countCommits(repo, theirs, IN_WORKSPACE) : 0 }
  if (!theirs) return { ahead: await countCommits(repo, 'HEAD', IN_WORKSPACE), incoming: 0 }
  const range = ['--left-right', '--count', `HEAD...${theirs}`, '--', ...IN_WORKSPACE]
  const [ahead, incoming] = (await repo.git(['rev-list', ...range])).out.split(/\s+/)
  return { ahead: numberIn(ahead), incoming: numberIn(incoming) }
}

/** The commits that wait to be pulled; null before anything was fetched. */
export async function incomingRange(repo: Repository): Promise<string[] | null> {
  const { upstream } = await upstreamOf(repo)
  if (!upstream?.ref) return null
  return [(await headOf(repo)) ? `HEAD..${upstream.ref}` : upstream.ref]
}
