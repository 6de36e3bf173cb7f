import type { FetchProblem } from '../model/git-sync'
import { branchesOf, hostOf } from './git'
import { hostFailure, noRemote, withoutProgress } from './host-failure'
import type { Repository } from './repository'
import type { GitOptions } from './run-git'

/** Repositories inside this one are no part of it, and what says where they are may be broken. */
export const NO_OTHERS = ['--no-recurse-submodules']

/** Looks what is new on the remote, without changing a file; gives what went wrong. */
export async function fetchRemote(
  repo: Repository,
  options?: Pick<GitOptions, 'onError' | 'signal'>,
): Promise<FetchProblem | null> {
  const { upstream } = await branchesOf(repo)
  if (!upstream) return noRemote()
  const { remote } = upstream
  const fetch = ['fetch', '-q', '--progress', ...NO_OTHERS, remote]
  const { code, err } = await repo.withHost(fetch, options)
  return code === 0 ? null : hostFailure(withoutProgress(err), await hostOf(repo, remote))
}
