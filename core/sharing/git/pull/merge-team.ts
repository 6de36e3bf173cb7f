import type { Identity } from '../../model/identity'
import { type ListSteps, writeGitState } from '../git-state'
import { asAuthor, type Repository } from '../repository'
import { type GitResult, piecesOf } from '../run-git'
import { EMPTY_TREE, headOf, merging } from '../sync-status'
import { changeFolder, deletedSince, type FolderChange, planChange } from './change-folder'
import { keepFiles, treeOf } from './changed-files'
import { twinsIn } from './files-apart'
import { type MergedCommits, mergeCommits, startsOf } from './merge-commits'
import type { Moves } from './moved-folders'
import { setAside } from './set-aside'

/** Whoever writes without a pause can't hold up a Sync for ever. */
const MOST_TRIES = 10

const NO_COMMIT = '0'.repeat(40)

interface Merge {
  /** At its own folder: git names files from there. */
  repo: Repository
  /** The team's latest commit. */
  theirs: string
  /** What the merge commit says. */
  message: string
  author: Identity
}

/**
 * Merges the team's commits, or leaves the merge open for picks. `git merge` would take back everything
 * that was written while it worked when somebody wrote to a file it wants to change. So the
 * merge is made beside the folder, which then changes in one short step or not at all.
 * `commitRest` commits what was written since, and the merge goes on from there.
 */
export async function mergeTeam(
  merge: Merge,
  head: string | null,
  commitRest: () => Promise<unknown>,
): Promise<Attempt> {
  const { repo, theirs } = merge
  let ours = head
  let team = theirs
  for (let tries = 1; ; tries++) {
    const attempt = await mergeOnce(merge, ours, team)
    if (attempt.result.code === 0 || tries === MOST_TRIES || (await merging(repo))) return attempt
    await commitRest()
    const now = await headOf(repo)
    if (now === ours) return attempt
    ours = now
    // Only what is new has to be merged again.
    team = attempt.commit ?? theirs
  }
}

interface Attempt {
  result: GitResult
  /** What the branch goes to, although the folder may not be there yet; none while picks wait. */
  commit?: string
}

async function mergeOnce(merge: Merge, head: string | null, team: string): Promise<Attempt> {
  const { repo, theirs } = merge
  const starts = head ? await startsOf(repo, head, team) : []
  if (!head || (starts[0] === head && (await twinsIn(repo, team, head)).length === 0))
    return { result: await goTo(repo, head, team), commit: team }
  const merged = await mergeCommits(repo, head, team, starts)
  const tree = await treeOf(repo, merged.files)
  if (merged.waiting.length > 0) return { result: await leaveOpen(merge, head, tree, merged) }
  const commit = await commitTree(merge, tree, [head, theirs])
  if (commit.code !== 0) return { result: commit }
  const made = commit.out.trim()
  keepFiles(repo, made, merged.files)
  return { result: await goTo(repo, head, made, merged.moves), commit: made }
}

/** Brings folder and branch to a commit that goes on from here. */
async function goTo(
  repo: Repository,
  head: string | null,
  commit: string,
  moves?: Moves,
): Promise<GitResult> {
  const from = head ?? EMPTY_TREE
  const putBack = await setAside(repo, from, commit)
  const change = await planChange(repo, from, commit, moves)
  const result = await pullIn(repo, change, {
    steps: (run) => run(['read-tree', '-m', from, commit]),
    last: () => {
      const told = ['-m', `merge ${commit}: Fast-forward`]
      return repo.git(['update-ref', ...told, 'HEAD', commit, head ?? NO_COMMIT])
    },
  })
  await putBack()
  return result
}

/** Once what was deleted meanwhile is committed, too. */
async function pullIn(
  repo: Repository,
  change: FolderChange,
  steps: Required<ListSteps>,
): Promise<GitResult> {
  const deleted = deletedSince(change)
  if (deleted === undefined) return changeFolder(repo, change, steps)
  return {
    code: 1,
    out: '',
    err: `${deleted} was deleted here, which isn't committed yet. Sync again.`,
  }
}

/** Makes a commit that nothing points to yet. */
export async function commitTree(
  { repo, author, message }: Pick<Merge, 'repo' | 'author' | 'message'>,
  tree: string,
  parents: readonly string[],
): Promise<GitResult> {
  const signed = (await repo.isSet('commit.gpgsign')) ? ['-S'] : []
  const after = parents.flatMap((parent) => ['-p', parent])
  const commit = ['commit-tree', ...signed, ...after, '-m', message, tree]
  return repo.git(commit, { env: asAuthor(author) })
}

/** Leaves the merge as `git merge` does, for the researcher to pick and to finish. */
async function leaveOpen(
  { repo, theirs, message }: Merge,
  head: string,
  tree: string,
  { waiting, moves }: MergedCommits,
): Promise<GitResult> {
  const asked = ['diff', '--cached', '-z', '--name-only', head]
  const staged = piecesOf((await repo.git(asked)).out)
  if (staged.length > 0) {
    const err = `${staged.join(', ')} would be committed with the merge. Commit or unstage it in the terminal, then Sync again.`
    return { code: 1, out: '', err }
  }
  const none = '0'.repeat(head.length)
  const entries = [
    ...[...new Set(waiting.map(({ path }) => path))].map((path) => `0 ${none}\t${path}`),
    ...waiting.map(({ path, side, version }) => `${version} ${side}\t${path}`),
  ]
  const putBack = await setAside(repo, head, tree)
  const change = await planChange(repo, head, tree, moves)
  const result = await pullIn(repo, change, {
    async steps(run) {
      const changed = await run(['read-tree', '-m', head, tree])
      if (changed.code !== 0) return changed
      return run(['update-index', '-z', '--index-info'], { input: entries.join('\0') })
    },
    async last() {
      await writeGitState(repo, 'MERGE_MSG', message)
      await writeGitState(repo, 'MERGE_MODE', '')
      const known = await repo.git(['update-ref', 'AUTO_MERGE', tree])
      if (known.code === 0) await writeGitState(repo, 'MERGE_HEAD', theirs)
      return known
    },
  })
  // Undoing the pull would remove what has taken the place of a teammate's.
  if (result.code !== 0) await putBack()
  return result
}
