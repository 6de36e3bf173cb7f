import { resolve } from 'node:path'
import { readFile } from '../../system/read-file'
import { gitStateFile } from './git-state'
import type { Repository } from './repository'

/** What stands there where git keeps its branches in one table. */
const NO_NAME = '.invalid'

/** The branch that is checked out, read as git keeps it; null where only git can tell. */
export async function namedBranch(repo: Repository): Promise<string | null> {
  const name = /^ref: refs\/heads\/(.+)\n$/.exec(await read(repo, 'HEAD'))?.[1]
  return name && name !== NO_NAME ? name : null
}

/** The same for the commit that a branch stands at: git writes it there at each step. */
export async function keptCommit(repo: Repository, ref: string): Promise<string | null> {
  // Git takes no such name for a branch.
  if (ref.includes('..')) return null
  const shared = (await read(repo, 'commondir')).trimEnd() || '.'
  return /^([0-9a-f]{40,64})\n$/.exec(await read(repo, shared, ref))?.[1] ?? null
}

async function read(repo: Repository, ...path: string[]): Promise<string> {
  const folder = await gitStateFile(repo, '.')
  return readFile(resolve(folder, ...path), 'utf8').catch(() => '')
}
