import type { Identity } from '../../model/identity'
import { type ListSteps, writeGitState } from '../git-state'
import { asAuthor, type Repository, WITHOUT_RECORDINGS } from '../repository'
import { type GitResult, isTooOld, piecesOf } from '../run-git'
import { EMPTY_TREE, headOf, merging } from '../sync-status'
import { alignFolders, type Trees } from './align-folders'
import { changeFolder, deletedSince, type FolderChange, planChange } from './change-folder'
import { filesApart, recordingsApart, twinsApart, twinsIn } from './files-apart'
import { keepRecordsWhole, type Merged } from './keep-records-whole'
import { commonTree, mergeTrees } from './merge-trees'
import type { Moves } from './moved-folders'
import { newestTexts } from './newest-texts'
import { setAside } from './set-aside'
import { settleDeletions } from './settle-deletions'

/** Whoever writes without a pause can't hold up a Sync for ever. */
const MOST_TRIES = 10

/** Folders are where they belong before git merges their files. */
const NO_GUESSES = ['-c', 'merge.directoryRenames=false']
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
  const isBehind = async () =>
    (await repo.git(['merge-base', '--is-ancestor', head!, theirs])).code === 0
  if (!head || ((await isBehind()) && (await twinsIn(repo, theirs, head)).length === 0))
    return { result: await goTo(repo, head, theirs) }
  const { merged, moves, refused } = await mergeBeside(merge, head, team)
  if (!merged) return { result: refused }
  if (merged.clashes.length > 0) return { result: await leaveOpen(merge, head, merged, moves) }
  const commit = await commitTree(merge, merged.tree, [head, theirs])
  if (commit.code !== 0) return { result: commit }
  const made = commit.out.trim()
  return { result: await goTo(repo, head, made, moves), made }
}

interface Beside {
  merged: Merged | null
  moves?: Moves
  /** What git said when it didn't merge. */
  refused: GitResult
}

async function mergeBeside(merge: Merge, ours: string, theirs: string): Promise<Beside> {
  const { repo } = merge
  const start = { base: await commonTree(repo, ours, theirs), ours, theirs }
  const aligned = await alignFolders(repo, start)
  const apart = await recordingsApart(repo, await filesApart(repo, aligned?.trees ?? start))
  const trees = await newestTexts(repo, apart)
  const settled = await settleDeletions(repo, trees)
  const sides = settled?.trees ?? trees
  const asked = [
    'merge-tree',
    '--write-tree',
    '-z',
    '--no-messages',
    ...(await commitsOf(merge, sides)),
  ]
  const env = WITHOUT_RECORDINGS
  const result = await repo.git([...NO_GUESSES, ...asked], { env, timeoutMs: null })
  const isOld = isTooOld(result.err)
  const [tree = '', ...clashes] = piecesOf(result.out)
  if (!isOld && !/^[0-9a-f]{40,}$/.test(tree)) return { merged: null, refused: result }
  const found = isOld ? await mergeTrees(repo, sides) : { tree, clashes }
  const made = settled ? await settled.putBack(found) : found
  const whole = await keepRecordsWhole(repo, settled && trees, made, aligned?.moved)
  const merged = await twinsApart(repo, whole, ours)
  return { merged, moves: aligned?.moves, refused: result }
}

/** Git merges commits only, and looks for where they parted. */
async function commitsOf(
  { repo, author }: Merge,
  { base, ours, theirs }: Trees,
): Promise<[string, string]> {
  const commit = async (tree: string, ...parents: string[]) => {
    const after = parents.flatMap((parent) => ['-p', parent])
    const made = ['commit-tree', ...after, '-m', 'In its place', `${tree}^{tree}`]
    return (await repo.git(made, { env: asAuthor(author) })).out.trim()
  }
  const start = await commit(base)
  return [await commit(ours, start), await commit(theirs, start)]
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
  { tree, clashes }: Merged,
  moves?: Moves,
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
