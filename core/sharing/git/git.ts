import { dirname, join } from 'node:path'
import { isThere } from '../../kernel/workspace-path'
import { findProgram, TOOL_DIRS } from '../../system/find-program'
import { runProgram } from '../../system/run-program'
import { keptCommit, namedBranch, namedRef } from './kept-refs'
import type { Repository } from './repository'
import { complaintOf, type GitPlace, gitSetting } from './run-git'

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

/** Where git fetches a remote from. */
export async function addressOf(repo: Repository, remote: string): Promise<string | null> {
  const settings = await repo.allSettings()
  const named = settings.filter(({ name }) => name === `remote.${remote}.url`)
  const isPlain =
    named.length === 1 && !settings.some(({ name }) => /^url\..+insteadof$/.test(name))
  return isPlain ? named[0]!.value : repo.ask('remote', 'get-url', remote)
}

export async function hostOf(repo: Repository, remote: string): Promise<string | null> {
  const address = await addressOf(repo, remote)
  return address ? remoteHost(address) : null
}

export interface Upstream {
  remote: string
  /** Its name on the remote. */
  branch: string
  /**
   * Its latest commit here. Until the branch was sent, the last that it has in common with the team's;
   * null where the team has none either.
   */
  commit: string | null
}

export interface Branches {
  /** Null when a commit is checked out on its own. */
  branch: string | null
  /** Its latest commit; null while it has none. */
  head: string | null
  /** The branch that it is synced with; without settings, its namesake on `origin`. */
  upstream: Upstream | null
}

/** Both branches of a Sync, and where they stand. */
export async function branchesOf(repo: Repository): Promise<Branches> {
  const branch = await currentBranch(repo)
  if (!branch) return { branch, head: null, upstream: null }
  const settings = new Map((await repo.allSettings()).map(({ name, value }) => [name, value]))
  const configured = settings.get(`branch.${branch}.remote`)
  const merged = settings.get(`branch.${branch}.merge`)?.replace(/^refs\/heads\//, '')
  // Without an address, git would look for one in other files, or take the name for it.
  const remotes = [...settings]
    .flatMap(([name, address]) => (address && /^remote\.(.+)\.url$/.exec(name)?.[1]) || [])
    .sort()
  const remote = [configured, 'origin', remotes[0]].find((name) => name && remotes.includes(name))
  const theirs = (remote === configured && merged) || branch
  const upstream = remote ? { remote, branch: theirs } : null
  const { head, team } = await latestCommits(repo, branch, upstream)
  return { branch, head, upstream: upstream && { ...upstream, commit: team } }
}

async function currentBranch(repo: Repository): Promise<string | null> {
  const name = await namedBranch(repo)
  return name ?? ((await repo.git(['symbolic-ref', '-q', '--short', 'HEAD'])).out.trim() || null)
}

/**
 * Where a branch and the team's stand now, asked at once; null for one without commits. One that nobody
 * has sent yet goes on from where it left the team's.
 */
export async function latestCommits(
  repo: Repository,
  branch: string,
  upstream: Pick<Upstream, 'remote' | 'branch'> | null,
): Promise<{ head: string | null; team: string | null; isSent: boolean }> {
  const own = `refs/heads/${branch}`
  const theirs = upstream && `refs/remotes/${upstream.remote}/${upstream.branch}`
  const known = [await keptCommit(repo, own), theirs && (await keptCommit(repo, theirs))] as const
  if (known[0] && known[1]) return { head: known[0], team: known[1], isSent: true }
  const asked = [
    'for-each-ref',
    '--format=%(objectname) %(refname)',
    own,
    ...(theirs ? [theirs] : []),
  ]
  const { code, out, err } = await repo.git(asked)
  if (code !== 0) throw new Error(complaintOf({ out, err }) || 'git was stopped')
  const commits = new Map(
    out.split('\n').map((line) => {
      const [commit = '', ...ref] = line.split(' ')
      return [ref.join(' '), commit]
    }),
  )
  const head = commits.get(own) ?? null
  const team = (theirs && commits.get(theirs)) || null
  if (team || !head || !upstream) return { head, team, isSent: team !== null }
  return { head, team: await begunAt(repo, head, upstream.remote), isSent: false }
}

/** Where a branch that nobody has sent yet left the team's. */
async function begunAt(repo: Repository, head: string, remote: string): Promise<string | null> {
  const branch = await teamBranch(repo, remote)
  return branch && (await repo.ask('merge-base', head, `refs/remotes/${remote}/${branch}`))
}

/** The branch that whoever joins gets; null while the remote has none that is known here. */
export async function teamBranch(repo: Repository, remote: string): Promise<string | null> {
  const place = `refs/remotes/${remote}/`
  const named = (await namedRef(repo, `${place}HEAD`))?.slice(place.length)
  const likely = named ?? 'main'
  if (await keptCommit(repo, place + likely)) return likely
  const listed = (await repo.ask('for-each-ref', '--format=%(refname)', place)) ?? ''
  const names = listed.split('\n').map((name) => name.slice(place.length))
  const others = names.filter((name) => name && name !== 'HEAD')
  return [likely, 'main', 'master'].find((name) => others.includes(name)) ?? others[0] ?? null
}
