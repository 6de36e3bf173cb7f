import { realpath } from 'node:fs/promises'
import { MEDIA_EXTENSIONS } from '../../sessions/model/recording-formats'
import { nullIfMissing } from '../../system/null-if-missing'
import { readFile } from '../../system/read-file'
import type { SyncStatus } from '../model/git-sync'
import { branchesOf } from './git'
import { gitStateFile } from './git-state'
import { extensionsHere, hasExtension } from './keep-out'
import { keptCommit, namedBranch } from './kept-refs'
import { leftByTeam } from './left-sessions'
import type { Repository } from './repository'
import { complaintOf, enclosingRepository, piecesOf } from './run-git'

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
  const { top } = await enclosingRepository(repo.root)
  // A setting may name another folder.
  if (top && !(await repo.setting('core.worktree'))) return repo.from(await realpath(top))
  const { out } = await repo.git(['rev-parse', '--show-toplevel'])
  return repo.from(out.replace(/\n$/, ''))
}

/** The commit that HEAD stands for; null on a branch without commits. */
export async function headOf(repo: Repository): Promise<string | null> {
  const branch = await namedBranch(repo)
  const kept = branch && (await keptCommit(repo, `refs/heads/${branch}`))
  return kept || commitOf(repo, 'HEAD')
}

/** The team's commit that an open merge brings; null while none is open. */
export async function mergeHeadOf(repo: Repository): Promise<string | null> {
  const file = await gitStateFile(repo, 'MERGE_HEAD')
  const text = await readFile(file, 'utf8').catch(nullIfMissing)
  return /^[0-9a-f]{40,}/.exec(text ?? '')?.[0] ?? null
}

export const merging = async (repo: Repository): Promise<boolean> =>
  (await mergeHeadOf(repo)) !== null

/** How many commits each of two branches has that the other lacks. */
export async function commitsApart(
  repo: Repository,
  head: string | null,
  team: string | null,
  paths: readonly string[] = [],
): Promise<{ ahead: number; incoming: number }> {
  if (head === team) return { ahead: 0, incoming: 0 }
  const range = head && team ? `${head}...${team}` : (head ?? team)!
  const sides = ['--left-right', '--count', range, ...(paths.length > 0 ? ['--', ...paths] : [])]
  const { code, out, err } = await repo.git(['rev-list', ...sides])
  if (code !== 0) throw new Error(complaintOf({ out, err }) || 'git was stopped')
  // Of a single branch, all commits count as the other side's.
  const [left = 0, right = 0] = out.split(/\s+/).map(Number)
  return head && !team ? { ahead: right, incoming: 0 } : { ahead: left, incoming: right }
}

/** What waits on either side, read without files' content. */
export async function syncStatus(repo: Repository): Promise<SyncStatus> {
  const [{ head, upstream }, open, changed] = await Promise.all([
    branchesOf(repo),
    merging(repo),
    hasChanges(repo),
  ])
  const team = upstream?.commit ?? null
  const { ahead, incoming } = await commitsApart(repo, head, team, IN_WORKSPACE)
  return {
    remote: upstream?.remote ?? null,
    incoming,
    toSend: ahead + (changed ? 1 : 0),
    merging: open,
  }
}

/** A Sync has git note which files it looked at: else it won't change one that was only touched. */
export async function hasChanges(repo: Repository, { noted = false } = {}): Promise<boolean> {
  const asked = ['status', '--porcelain', '-z', '--untracked-files=all', '--', ...IN_WORKSPACE]
  // Whoever works with git meanwhile has the index for themselves.
  const env = noted ? {} : { GIT_OPTIONAL_LOCKS: '0' }
  const { code, out } = await repo.git(asked, { env })
  if (code !== 0) return true // a Sync says why git can't tell
  const stay = await extensionsHere(repo.root)
  const files = piecesOf(out).filter((file) => !file.startsWith('??') || !hasExtension(file, stay))
  if (!files.every((file) => file.startsWith('??') && hasExtension(file, MEDIA_EXTENSIONS)))
    return true
  const left = files.length > 0 ? await leftByTeam(repo) : []
  // Git names files from the repository's top here.
  return !files.every((file) => left.some((path) => file.endsWith(path)))
}

/** The commits that wait to be pulled; null before anything was fetched. */
export async function incomingRange(repo: Repository): Promise<string[] | null> {
  const { head, upstream } = await branchesOf(repo)
  if (!upstream?.commit) return null
  return [head ? `${head}..${upstream.commit}` : upstream.commit]
}
