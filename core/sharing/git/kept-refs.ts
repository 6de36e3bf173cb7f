import { resolve } from 'node:path'
import { readFile } from '../../system/read-file'
import { gitStateFile } from './git-state'
import type { Repository } from './repository'

/** What stands there where git keeps its branches in one table. */
const NO_NAME = '.invalid'

/** The branch that is checked out, read as git keeps it; null where only git can tell. */
export async function namedBranch(repo: Repository): Promise<string | null> {
  const name = (await namedRef(repo, 'HEAD'))?.replace(/^refs\/heads\//, '')
  return name && name !== NO_NAME ? name : null
}

/** What a ref that stands for another names; null for any other, and where only git can tell. */
export async function namedRef(repo: Repository, ref: string): Promise<string | null> {
  return /^ref: (refs\/.+)\n$/.exec(await kept(repo, ref))?.[1] ?? null
}

/** The same for the commit that a branch stands at: git writes it there at each step. */
export async function keptCommit(repo: Repository, ref: string): Promise<string | null> {
  return /^([0-9a-f]{40,64})\n$/.exec(await kept(repo, ref))?.[1] ?? null
}

async function kept(repo: Repository, ref: string): Promise<string> {
  if (ref === 'HEAD') return read(repo, ref)
  if (ref.includes('..')) return '' // git takes no such name
  // A second work tree has only its own `HEAD`.
  return read(repo, (await read(repo, 'commondir')).trimEnd() || '.', ref)
}

async function read(repo: Repository, ...path: string[]): Promise<string> {
  const folder = await gitStateFile(repo, '.')
  return readFile(resolve(folder, ...path), 'utf8').catch(() => '')
}
