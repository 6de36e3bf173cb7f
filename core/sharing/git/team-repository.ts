import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { ReadableError } from '../../base/errors'
import { isThere } from '../../kernel/workspace-path'
import { firstLineOf, remoteHost, shownAddress } from './git'
import { networkFailure } from './network-failure'
import { complaintOf, type Repository } from './repository'

/** Why a team's repository can't be used. */
export class GitStartError extends ReadableError {
  constructor(
    message: string,
    readonly kind: 'sign-in' | 'other' = 'other',
  ) {
    super(message)
  }
}

/** The address as pasted, once it can be one. */
export function repoAddress(pasted: string): string {
  const address = pasted.trim()
  if (!address) throw new GitStartError('Paste the repository’s address first.')
  if (/^-|\s/.test(address))
    throw new GitStartError(
      'That isn’t a repository address. Copy it from the repository’s page on your host (Code › HTTPS or SSH).',
    )
  return address
}

export function remoteProblem(stderr: string, address: string): GitStartError {
  const where = remoteHost(address) ?? 'the repository'
  const { kind } = networkFailure(stderr, where)
  if (kind === 'network')
    return new GitStartError(`Can't reach ${where}: check the network, then try again.`)
  if (kind === 'sign-in')
    return new GitStartError(
      `Signing in to ${where} didn't work: this Mac's git has no credentials it accepts for this repository, the address is wrong, or you have no access to it. Sign in in the terminal, then try again.`,
      'sign-in',
    )
  const why = firstLineOf(shownAddress(stderr)) ?? 'it stopped without saying why.'
  return new GitStartError(`Git couldn't reach the repository: ${why}`)
}

/** Refuses a remote that holds anything: the team's first Workspace would be mixed with it. */
export async function requireEmptyRemote(repo: Repository, address: string): Promise<void> {
  const { code, out, err } = await repo.withHost(['ls-remote', '-q', '--', address])
  if (code !== 0) throw remoteProblem(err, address)
  if (out.trim())
    throw new GitStartError(
      'That repository has commits in it already. Make a new, empty one on your host (no README), or join this one with Join your team’s space › Git repository.',
    )
}

/** Makes a folder a repository with this remote, or leaves it as it was. */
export async function initRepo(repo: Repository, address: string): Promise<void> {
  const folder = join(repo.root, '.git')
  const before = await isThere(folder)
  for (const args of [
    ['-c', 'init.defaultBranch=main', 'init', '-q'],
    ['remote', 'add', 'origin', address],
  ]) {
    const result = await repo.git(args)
    if (result.code === 0) continue
    if (!before) await rm(folder, { recursive: true, force: true })
    throw new ReadableError(
      `Git couldn't set up the repository: ${shownAddress(complaintOf(result))}`,
    )
  }
}
