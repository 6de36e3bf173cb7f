import type { SyncStatus } from '../model/git-sync'
import { git, upstreamOf } from './git'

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

/** The commit that HEAD stands for; null on a branch without commits. */
export async function headOf(bin: string, root: string): Promise<string | null> {
  const { code, out } = await git(bin, ['rev-parse', '-q', '--verify', 'HEAD'], root)
  return code === 0 ? out.trim() : null
}

export const merging = async (bin: string, root: string): Promise<boolean> =>
  (await git(bin, ['rev-parse', '-q', '--verify', 'MERGE_HEAD'], root)).code === 0

/** How many commits a range has. */
export async function countCommits(
  bin: string,
  root: string,
  range: string,
  paths: readonly string[] = [],
): Promise<number> {
  const args = ['rev-list', '--count', range, ...(paths.length > 0 ? ['--', ...paths] : [])]
  return numberIn((await git(bin, args, root)).out)
}

const numberIn = (text: string | undefined): number => Number.parseInt(text ?? '', 10) || 0

/** What waits on either side, read without files' content. */
export async function syncStatus(bin: string, root: string): Promise<SyncStatus> {
  const [{ upstream }, head, open, changed] = await Promise.all([
    upstreamOf(bin, root),
    headOf(bin, root),
    merging(bin, root),
    hasChanges(bin, root),
  ])
  const { ahead, incoming } = await commitsApart(bin, root, head !== null, upstream?.ref ?? null)
  return {
    remote: upstream?.remote ?? null,
    incoming,
    toSend: ahead + (changed ? 1 : 0),
    merging: open,
  }
}

async function hasChanges(bin: string, root: string): Promise<boolean> {
  const asked = ['status', '--porcelain', '-z', '--untracked-files=all', '--', ...IN_WORKSPACE]
  // Whoever works with git meanwhile has the index for themselves.
  return (await git(bin, asked, root, { GIT_OPTIONAL_LOCKS: '0' })).out !== ''
}

async function commitsApart(bin: string, root: string, born: boolean, theirs: string | null) {
  if (!born)
    return { ahead: 0, incoming: theirs ? await countCommits(bin, root, theirs, IN_WORKSPACE) : 0 }
  if (!theirs) return { ahead: await countCommits(bin, root, 'HEAD', IN_WORKSPACE), incoming: 0 }
  const range = ['--left-right', '--count', `HEAD...${theirs}`, '--', ...IN_WORKSPACE]
  const [ahead, incoming] = (await git(bin, ['rev-list', ...range], root)).out.split(/\s+/)
  return { ahead: numberIn(ahead), incoming: numberIn(incoming) }
}

/** The commits that wait to be pulled; null before anything was fetched. */
export async function incomingRange(bin: string, root: string): Promise<string[] | null> {
  const { upstream } = await upstreamOf(bin, root)
  if (!upstream?.ref) return null
  return [(await headOf(bin, root)) ? `HEAD..${upstream.ref}` : upstream.ref]
}
