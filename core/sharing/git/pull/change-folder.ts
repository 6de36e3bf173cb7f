import { renameSync, unlinkSync } from 'node:fs'
import { mkdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { messageOf } from '../../../base/errors'
import { inGroups } from '../../../base/in-groups'
import { dirname } from '../../../base/text'
import { removeEmptyFolders, removeIfEmpty } from '../../../kernel/empty-folders'
import { entryInside } from '../../../kernel/inside'
import { landingOf } from '../../../kernel/workspace-path'
import { fileState } from '../../../system/file-state'
import { gitStateFile, type ListSteps, onIndexCopy } from '../git-state'
import type { Repository } from '../repository'
import type { GitResult } from '../run-git'
import { movedFolders } from './align-folders'
import { indexLine, type TreeChange, treeChange, writeVersions } from './changed-files'
import { followFolders } from './follow-folders'
import { mendPull } from './mend-pull'
import type { Moves } from './moved-folders'
import { removePullNote, writePullNote } from './pull-note'

/** So many files change places before the window gets its turn. */
const AT_ONCE = 50

/** What will change in the folder, and how each file looked when that was planned. */
export interface FolderChange extends TreeChange {
  moves: Moves
  looks: ReadonlyMap<string, string | null>
}

export async function planChange(
  repo: Repository,
  from: string,
  to: string,
  /** Folders whose way is known; else it is looked up. */
  moves?: Moves,
): Promise<FolderChange> {
  const change = await treeChange(repo, from, to)
  const looks = new Map(
    await inGroups(change.files, async ({ path }) => {
      return [path, fileState(await entryInside(repo.root, path))] as const
    }),
  )
  return { ...change, looks, moves: moves ?? (await movedFolders(repo, from, to)) }
}

/** A file that somebody deleted since it was committed: a pull must not bring it back. */
export const deletedSince = ({ files, looks }: FolderChange): string | undefined =>
  files.find(({ path, before }) => before && looks.get(path) === null)?.path

/**
 * Brings the folder from one of git's trees to another. Git itself would write over each file, and
 * a full disk or a crash leaves the beginning of one, which then counts as the researcher's work.
 * So all are written beside the folder first, and then change places. Nothing that somebody wrote
 * meanwhile is replaced: the folder is as it was then, and the result says so.
 */
export async function changeFolder(
  repo: Repository,
  change: FolderChange,
  { steps, last }: Required<ListSteps>,
): Promise<GitResult> {
  const { from, to, files, moves } = change
  const beside = await gitStateFile(repo, 'quillmoor-pull')
  const fresh = files.flatMap(({ path, after }) => (after ? [indexLine(after, path)] : []))
  const result = await onIndexCopy(repo, {
    async steps(run) {
      const listed = await steps(run)
      if (listed.code !== 0) return listed
      await rm(beside, { recursive: true, force: true })
      await writeVersions(repo, fresh, beside)
      await writePullNote(repo, { from, to, moves: [...moves] })
      await changePlaces(repo.root, change, beside)
      await run(['update-index', '-q', '--refresh'])
      return listed
    },
    last,
  }).catch((problem): GitResult => ({ code: 1, out: '', err: messageOf(problem) }))
  await rm(beside, { recursive: true, force: true }) // a full disk has room again
  if (result.code === 0) {
    await followFolders(repo, moves, to)
    await removePullNote(repo)
  } else await mendPull(repo)
  return result
}

async function changePlaces(
  root: string,
  { files, looks }: FolderChange,
  beside: string,
): Promise<void> {
  let changed = 0
  const step = async (path: string, look: string | null, change: (file: string) => void) => {
    if (++changed % AT_ONCE === 0) await nextTurn()
    const file = await entryInside(root, path)
    if (fileState(file) !== look) throw new Error(`${path} was changed meanwhile`)
    change(file)
  }
  // First what goes: a new name may differ from the old one in a capital only.
  const gone = files.filter(({ after }) => !after)
  for (const { path } of gone)
    await step(path, looks.get(path) ?? null, (file) => looks.get(path) && unlinkSync(file))
  for (const folder of new Set(gone.map(({ path }) => dirname(path))))
    await removeEmptyFolders(root, folder)

  const folders = new Set<string>()
  for (const { path, before, after } of files) {
    if (!after) continue
    const folder = dirname(path)
    if (!folders.has(folder)) {
      await mkdir((await landingOf(root, folder)).absolute, { recursive: true })
      folders.add(folder)
    }
    if (!before) await removeIfEmpty(root, path)
    const look = before ? (looks.get(path) ?? null) : null
    await step(path, look, (file) => renameSync(join(beside, path), file))
  }
}
