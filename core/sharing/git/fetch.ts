import type { FetchProblem } from '../model/git-sync'
import { branchesOf, hostOf, type Upstream } from './git'
import { hostFailure, noRemote, withoutProgress } from './host-failure'
import type { Repository } from './repository'
import type { GitOptions, GitResult } from './run-git'

/** Repositories inside this one are no part of it, and what says where they are may be broken. */
export const NO_OTHERS = ['--no-recurse-submodules']

/** Fetches the team's branch, also for whoever cloned another one alone. */
export async function fetchFrom(
  repo: Repository,
  { remote, branch }: Upstream,
  { progress = false, ...options }: GitOptions & { progress?: boolean } = {},
): Promise<GitResult> {
  const all = `+refs/heads/*:refs/remotes/${remote}/*`
  const hasAll = (await repo.setting(`remote.${remote}.fetch`)) === all
  // With a star, a branch that isn't there yet is no mistake.
  const own = hasAll ? [] : [all.replaceAll('*', `${branch}*`)]
  const told = progress ? ['--progress'] : []
  return repo.withHost(['fetch', '-q', ...told, ...NO_OTHERS, remote, ...own], options)
}

/** Looks what is new on the remote, without changing a file; gives what went wrong. */
export async function fetchRemote(
  repo: Repository,
  options?: Pick<GitOptions, 'onError' | 'signal'>,
): Promise<FetchProblem | null> {
  const { upstream } = await branchesOf(repo)
  if (!upstream) return noRemote()
  const { remote } = upstream
  const { code, err } = await fetchFrom(repo, upstream, { ...options, progress: true })
  return code === 0 ? null : hostFailure(withoutProgress(err), await hostOf(repo, remote))
}
