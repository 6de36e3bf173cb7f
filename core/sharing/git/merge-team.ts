import { writeFileAtomic } from '../../system/atomic-file'
import type { Me } from '../identity'
import { gitStateFile, onIndexCopy, writeGitState } from './git-state'
import { authorEnvironment } from './open-merge'
import { type Repository, WITHOUT_RECORDINGS } from './repository'
import { type GitResult, piecesOf } from './run-git'
import { setAside } from './set-aside'
import { EMPTY_TREE, headOf, merging } from './sync-status'

/** Whoever writes without a pause can't hold up a Sync for ever. */
const MOST_TRIES = 10

/** A new file goes along when a teammate has renamed its folder. */
const RENAMES = ['-c', 'merge.directoryRenames=true']
const ANY_START = '--allow-unrelated-histories'

interface Merge {
  /** At its own folder: git names files from there. */
  repo: Repository
  /** The team's latest commit. */
  theirs: string
  /** What the merge commit says. */
  message: string
  author: Me
}

/**
 * Merges the team's commits, or leaves the merge open for picks. `git merge` would take back everything
 * that was written while it worked when somebody wrote to a file it wants to change. So the
 * merge is made beside the folder, which then changes in one short step or not at all.
 * `commitRest` commits what was written since, and the merge goes on from there.
 */
export async function mergeTeam(
  merge: Merge,
  commitRest: () => Promise<unknown>,
): Promise<GitResult> {
  const { repo, theirs } = merge
  let team = theirs
  for (let tries = 1; ; tries++) {
    const head = await headOf(repo)
    const { result, made } = await mergeOnce(merge, head, team)
    if (result.code === 0 || tries === MOST_TRIES || (await merging(repo))) return result
    await commitRest()
    if ((await headOf(repo)) === head) return result
    // Only what is new has to be merged again.
    team = made ?? theirs
  }
}

interface Attempt {
  result: GitResult
  /** The merge as a commit, although the folder isn't there yet. */
  made?: string
}

async function mergeOnce(merge: Merge, head: string | null, team: string): Promise<Attempt> {
  const { repo, theirs } = merge
  const run = (args: string[], env = {}) =>
    repo.git(args, { env: { ...WITHOUT_RECORDINGS, ...env }, timeoutMs: null })
  const goTo = async (commit: string) => {
    const putBack = await setAside(repo, head ?? EMPTY_TREE, commit)
    const result = await run(['merge', '-q', '--ff-only', commit])
    await putBack()
    return result
  }

  if (!head || (await run(['merge-base', '--is-ancestor', head, theirs])).code === 0)
    return { result: await goTo(theirs) }
  const asked = ['merge-tree', '--write-tree', '-z', '--no-messages', ANY_START, head, team]
  const merged = await run([...RENAMES, ...asked])
  const [tree = '', ...clashes] = piecesOf(merged.out)
  if (!/^[0-9a-f]{40,}$/.test(tree)) return { result: await mergeInFolder(merge, merged) }

  if (clashes.length > 0) return { result: await leaveOpen(merge, { head, tree, clashes }) }
  const commit = await commitTree(merge, tree, [head, theirs])
  if (commit.code !== 0) return { result: commit }
  const made = commit.out.trim()
  return { result: await goTo(made), made }
}

/** Makes a commit that nothing points to yet. */
export async function commitTree(
  { repo, author, message }: Pick<Merge, 'repo' | 'author' | 'message'>,
  tree: string,
  parents: readonly string[],
): Promise<GitResult> {
  const { out } = await repo.git(['config', '--type=bool', 'commit.gpgsign'])
  const signed = out.trim() === 'true' ? ['-S'] : []
  const after = parents.flatMap((parent) => ['-p', parent])
  const commit = ['commit-tree', ...signed, ...after, '-m', message, tree]
  return repo.git(commit, { env: authorEnvironment(author) })
}

/** Git before 2.38 can't merge beside the folder, but takes nothing back either. */
async function mergeInFolder(
  { repo, theirs, author, message }: Merge,
  refused: GitResult,
): Promise<GitResult> {
  if (!/^usage:/m.test(refused.err)) return refused
  const env = { ...authorEnvironment(author), ...WITHOUT_RECORDINGS }
  const merge = [...RENAMES, 'merge', '-q', '-m', message, '--ff', ANY_START, theirs]
  return repo.git(merge, { env, timeoutMs: null })
}

/** Leaves the merge as `git merge` does, for the researcher to pick and to finish. */
async function leaveOpen(
  { repo, theirs, message }: Merge,
  { head, tree, clashes }: { head: string; tree: string; clashes: string[] },
): Promise<GitResult> {
  const asked = ['diff', '--cached', '-z', '--name-only', head]
  const staged = piecesOf((await repo.git(asked)).out)
  if (staged.length > 0) {
    const err = `${staged.join(', ')} would be committed with the merge. Commit or unstage it in the terminal, then Sync again.`
    return { code: 1, out: '', err }
  }
  const none = '0'.repeat(head.length)
  const pathOf = (clash: string) => clash.slice(clash.indexOf('\t') + 1)
  const paths = new Set(clashes.map(pathOf))
  // A file that each side gave another name is gone for both: there is nothing to pick.
  const kept = new Set(clashes.filter((clash) => !/^\S+ \S+ 1\t/.test(clash)).map(pathOf))
  const waiting = clashes.filter((clash) => kept.has(pathOf(clash)))
  const entries = [...[...paths].map((path) => `0 ${none}\t${path}`), ...waiting]
  const mergeHead = await gitStateFile(repo, 'MERGE_HEAD')
  const putBack = await setAside(repo, head, tree)
  const result = await onIndexCopy(repo, async (run) => {
    const changed = await run(['read-tree', '-m', '-u', head, tree], { env: WITHOUT_RECORDINGS })
    if (changed.code !== 0) return changed
    const listed = await run(['update-index', '-z', '--index-info'], {
      input: entries.join('\0'),
    })
    if (listed.code !== 0) return listed
    await writeGitState(repo, 'MERGE_MSG', message)
    await writeGitState(repo, 'MERGE_MODE', '')
    return run(['update-ref', 'AUTO_MERGE', tree])
  })
  // Last: a merge that is open before its clashes are listed would be finished without them.
  if (result.code === 0) await writeFileAtomic(mergeHead, `${theirs}\n`)
  // Undoing the pull would remove what has taken the place of a teammate's.
  else await putBack()
  return result
}
