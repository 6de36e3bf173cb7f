import { copyFile, rename, rm } from 'node:fs/promises'
import { resolve } from 'node:path'
import { writeFileAtomic } from '../../system/atomic-file'
import { nullIfMissing } from '../../system/null-if-missing'
import { type GitResult, git } from './git'

/** A file of git's own for this folder, such as `MERGE_HEAD`. */
export async function gitStateFile(bin: string, root: string, name: string): Promise<string> {
  const { out } = await git(bin, ['rev-parse', '--git-path', name], root)
  return resolve(root, out.replace(/\n$/, ''))
}

export const writeGitState = async (
  bin: string,
  root: string,
  name: string,
  line: string,
): Promise<void> =>
  writeFileAtomic(await gitStateFile(bin, root, name), line === '' ? '' : `${line}\n`)

const copyOf = (index: string) => `${index}.quillmoor`

/** Ends what a program that was cut short had done but for its last step. */
export async function endSteps(bin: string, root: string, isOpen: boolean): Promise<void> {
  const index = await gitStateFile(bin, root, 'index')
  if (isOpen) await rename(copyOf(index), index).catch(nullIfMissing)
  else await rm(copyOf(index), { force: true })
}

/**
 * Runs steps on a copy of git's index, which takes its place once they worked: a step
 * that fails, or a program that ends halfway, leaves the index as it was.
 */
export async function onIndexCopy(
  bin: string,
  root: string,
  steps: (
    run: (args: string[], env?: NodeJS.ProcessEnv, input?: string) => Promise<GitResult>,
  ) => Promise<GitResult>,
): Promise<GitResult> {
  const index = await gitStateFile(bin, root, 'index')
  const copy = copyOf(index)
  try {
    await copyFile(index, copy)
    const result = await steps((args, env = {}, input) =>
      git(bin, args, root, { ...env, GIT_INDEX_FILE: copy }, input, { timeoutMs: null }),
    )
    if (result.code === 0) await rename(copy, index)
    return result
  } finally {
    await rm(copy, { force: true })
  }
}
