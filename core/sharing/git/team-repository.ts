import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { ReadableError } from '../../base/errors'
import { isThere } from '../../kernel/workspace-path'
import { pastedAddress } from '../model/repository-address'
import { complaintIn, remoteHost, shownAddress } from './git'
import type { GitGuard } from './guard/git-guard'
import { hostFailure } from './host-failure'
import type { Repository } from './repository'
import { complaintOf } from './run-git'
import { keepSignIn, type SignIn, signInOf, withSignIn } from './sign-in'

/** Why a team's repository can't be used. */
export class GitStartError extends ReadableError {
  constructor(
    message: string,
    readonly kind: 'sign-in' | 'other' = 'other',
  ) {
    super(message)
  }
}

/** Where a team's repository is. */
export interface TeamRemote {
  address: string
  signIn: SignIn | null
}

const NO_ADDRESS =
  'That isn’t a repository address. Copy it from the repository’s page on your host (Code › HTTPS or SSH): it looks like https://github.com/our-team/research.git.'

/** On a host, or a folder that is named in full: a bare word would be one in the app's own. */
const ADDRESS = /^(?:[a-z][a-z\d+.-]*:\/\/.|[^/:]+:.|[/~])/i
/** What the browser shows of a repository. A group or a repository may be called so, too. */
const PAGE = /^https?:.*(?:[?#]|\/(?:-|tree|blob|src|browse|commits?|pulls?|issues|wiki)(?:\/|$))/i
const NO_REPOSITORY =
  /repository '.*' not found|does not exist|is this a git repository|unable to update url base/i

/** The address as pasted, once it can be one. */
export function teamRemote(pasted: string): TeamRemote {
  const address = pastedAddress(pasted)
  if (!address) throw new GitStartError('Paste the repository’s address first.')
  if (/^-|\s/.test(address) || !ADDRESS.test(address)) throw new GitStartError(NO_ADDRESS)
  const signIn = signInOf(address)
  return { address: signIn?.address ?? address, signIn }
}

export function remoteProblem(stderr: string, address: string): GitStartError {
  const where = remoteHost(address) ?? 'the repository'
  const { kind } = hostFailure(stderr, where)
  if (kind === 'network')
    return new GitStartError(`Can't reach ${where}: check the network, then try again.`)
  // Asked for a page that isn't there, many hosts want a sign-in first.
  if (PAGE.test(address)) return new GitStartError(NO_ADDRESS)
  if (kind === 'sign-in')
    return new GitStartError(
      `Signing in to ${where} didn't work: this Mac's git has no credentials it accepts for this repository, the address is wrong, or you have no access to it. Sign in in the terminal, then try again.`,
      'sign-in',
    )
  if (NO_REPOSITORY.test(stderr)) return new GitStartError(NO_ADDRESS)
  const complaint = complaintOf({ err: stderr, out: '' })
  const why = complaintIn(shownAddress(complaint)) ?? 'it stopped without saying why.'
  return new GitStartError(`Git couldn't reach the repository: ${why}`)
}

/** Refuses a remote that holds anything: the team's first Workspace would be mixed with it. */
export async function requireEmptyRemote(
  outside: Repository,
  remote: TeamRemote,
  dataRoot: string,
): Promise<void> {
  const asked = ['ls-remote', '-q', '--', remote.address]
  const { code, out, err } = await withSignIn(outside, asked, remote, dataRoot)
  if (code !== 0) throw remoteProblem(err, remote.address)
  if (out.trim())
    throw new GitStartError(
      'That repository has commits in it already. Make a new, empty one on your host (no README), or join this one with Join your team’s space › Git repository.',
    )
}

/** Makes a folder a repository with this remote, or leaves it as it was. */
export async function initRepo(
  repo: Repository,
  { address, signIn }: TeamRemote,
  guard: GitGuard,
): Promise<void> {
  const folder = join(repo.root, '.git')
  const before = await isThere(folder)
  for (const args of [
    ['-c', 'init.defaultBranch=main', 'init', '-q'],
    ['remote', 'add', 'origin', address],
  ]) {
    const result = await repo.git(args)
    if (result.code !== 0) {
      if (!before) await rm(folder, { recursive: true, force: true })
      throw new ReadableError(
        `Git couldn't set up the repository: ${shownAddress(complaintOf(result))}`,
      )
    }
    if (!before) await guard.trustNew(repo)
  }
  if (signIn) await keepSignIn(repo, signIn, guard.dataRoot)
}
