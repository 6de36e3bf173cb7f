import { dirname, join } from 'node:path'
import { isThere } from '../../kernel/workspace-path'
import { findProgram, TOOL_DIRS } from '../../system/find-program'
import { runProgram } from '../../system/run-program'
import type { Repository } from './repository'
import { type GitPlace, gitSetting, piecesOf } from './run-git'

/** macOS's own git, which only asks to install the developer tools while they are missing. */
const SHIM = '/usr/bin/git'

/** What stopped git, and not what it only remarked on. */
export const complaintIn = (stderr: string): string | undefined =>
  stderr.split('\n').find((line) => line.trim() && !/^\s*(warning|hint):/i.test(line))

/** The git program to run; null on a machine that has none yet. */
export async function findGit(): Promise<string | null> {
  if (process.platform !== 'darwin') return findProgram('git')
  const { code, out } = await runProgram('/usr/bin/xcode-select', ['-p'], { timeoutMs: 5000 })
  const developer = out.toString().trim()
  if (code === 0 && developer && (await isThere(join(developer, 'usr/bin/git')))) return SHIM
  return findProgram('git', TOOL_DIRS)
}

/** The repository that holds a folder. One kept in the home folder itself doesn't count. */
export async function repoOf(folder: string, home: string): Promise<string | null> {
  for (let at = folder; ; at = dirname(at)) {
    if (at !== home && (await isThere(join(at, '.git')))) return at
    if (dirname(at) === at) return null
  }
}

/** The host of a remote's address; null for a folder on this machine. */
export function remoteHost(address: string): string | null {
  const trimmed = address.trim()
  if (/^[a-z][a-z\d+.-]*:\/\//i.test(trimmed))
    return URL.canParse(trimmed) ? new URL(trimmed).hostname || null : null
  return /^(?:[^@/:]+@)?([^/:]+):(?!\/\/)/.exec(trimmed)?.[1] ?? null
}

/**
 * A text without the user names and passwords of the addresses in it. Over SSH the user is a
 * part of the address, mostly `git`: nobody could join without it.
 */
export const shownAddress = (text: string): string =>
  text.replace(/([a-z][a-z\d+.-]*:\/\/)([^/:\s]*)[^/\s]*@/gi, (_, scheme, user) =>
    /ssh/i.test(scheme) ? `${scheme}${user}@` : scheme,
  )

/** The host of `origin`, else of the first remote. */
export async function repoHost(place: GitPlace): Promise<string | null> {
  const listed = await gitSetting(place, '--get-regexp', '^remote\\..*\\.url$')
  const remotes = (listed ?? '').split('\n').flatMap((line) => {
    const [, name, address] = /^remote\.(.*)\.url (.*)$/.exec(line) ?? []
    return name && address ? [{ name, address }] : []
  })
  const remote = remotes.find(({ name }) => name === 'origin') ?? remotes[0]
  return remote ? remoteHost(remote.address) : null
}

export async function hostOf(repo: Repository, remote: string): Promise<string | null> {
  const address = await repo.ask('remote', 'get-url', remote)
  return address ? remoteHost(address) : null
}

export interface Upstream {
  remote: string
  /** Its name on the remote. */
  branch: string
  /** Null until the branch was fetched. */
  ref: string | null
}

/** The branch that the current one is synced with; without settings, its namesake on `origin`. */
export async function upstreamOf(
  repo: Repository,
): Promise<{ branch: string | null; upstream: Upstream | null }> {
  const [head, listed] = await Promise.all([
    repo.git(['symbolic-ref', '-q', '--short', 'HEAD']),
    repo.git(['config', '-z', '--get-regexp', '^(branch|remote)\\.']),
  ])
  const branch = head.out.trim()
  if (!branch) return { branch: null, upstream: null }
  const settings = new Map(
    piecesOf(listed.out).map((setting) => {
      const [name = '', ...value] = setting.split('\n')
      return [name, value.join('\n')]
    }),
  )
  const configured = settings.get(`branch.${branch}.remote`)
  const merged = settings.get(`branch.${branch}.merge`)?.replace(/^refs\/heads\//, '')
  const remotes = [...settings.keys()]
    .flatMap((name) => /^remote\.(.+)\.[^.]+$/.exec(name)?.[1] ?? [])
    .sort()
  const remote = [configured, 'origin', remotes[0]].find((name) => name && remotes.includes(name))
  if (!remote) return { branch, upstream: null }
  const theirs = (remote === configured && merged) || branch
  const upstream = { remote, branch: theirs }
  return { branch, upstream: { ...upstream, ref: await fetchedRef(repo, upstream) } }
}

/** Where the team's branch is once it was fetched. */
export async function fetchedRef(
  repo: Repository,
  { remote, branch }: Omit<Upstream, 'ref'>,
): Promise<string | null> {
  const ref = `refs/remotes/${remote}/${branch}`
  return (await repo.git(['rev-parse', '-q', '--verify', ref])).code === 0 ? ref : null
}
