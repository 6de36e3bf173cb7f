import { copyFile, rename, rm } from 'node:fs/promises'
import { resolve } from 'node:path'
import { writeFileAtomic } from '../../system/atomic-file'
import { nullIfMissing } from '../../system/null-if-missing'
import type { Repository } from './repository'
import type { GitResult } from './run-git'

/** A file of git's own for this folder, such as `MERGE_HEAD`. */
export async function gitStateFile(repo: Repository, name: string): Promise<string> {
  const { out } = await repo.git(['rev-parse', '--git-path', name])
  return resolve(repo.root, out.replace(/\n$/, ''))
}

export const writeGitState = async (repo: Repository, name: string, line: string): Promise<void> =>
  writeFileAtomic(await gitStateFile(repo, name), line === '' ? '' : `${line}\n`)

const copyOf = (index: string) => `${index}.quillmoor`

/** Ends what a program that was cut short had done but for its last step. */
export async function endSteps(repo: Repository, isOpen: boolean): Promise<void> {
  const index = await gitStateFile(repo, 'index')
  if (isOpen) await rename(copyOf(index), index).catch(nullIfMissing)
  else await rm(copyOf(index), { force: true })
}

/**
 * Runs steps on a copy of git's index, which takes its place once they worked: a step
 * that fails, or a program that ends halfway, leaves the index as it was.
 */
export async function onIndexCopy(
  repo: Repository,
  steps: (run: Repository['git']) => Promise<GitResult>,
): Promise<GitResult> {
  const index = await gitStateFile(repo, 'index')
  const copy = copyOf(index)
  try {
    await copyFile(index, copy)
    const result = await steps((args, { env, ...options } = {}) =>
      repo.git(args, { timeoutMs: null, ...options, env: { ...env, GIT_INDEX_FILE: copy } }),
    )
    if (result.code === 0) await rename(copy, index)
    return result
  } finally {
    await rm(copy, { force: true })
  }
}
