import { mkdir, stat } from 'node:fs/promises'
import { dirname as folderOf } from 'node:path'
import { dirname } from '../../base/text'
import { copyFileAtomic } from '../../system/atomic-file'
import { removeEmptyFolders } from '../empty-folders'
import { WorkspaceConflictError, WorkspacePathError } from '../model/errors'
import type { HistoryMove, UndoOutcome } from '../model/history'
import type { Workspace } from '../model/workspace'
import { isThere, landingOf } from '../workspace-path'
import { areApart, type Change, changesOf } from './entry-log'
import { conflictsOf, isFree } from './undo-conflicts'
import { MAX_FILE_BYTES, renewVersions, versionIn } from './versions'

/** Takes an entry back, in an entry of its own. Changes nothing while there are conflicts. */
export async function undoEntry(
  workspace: Workspace,
  id: string,
  { force = false }: { force?: boolean } = {},
): Promise<UndoOutcome> {
  const { history } = workspace
  const entry = await history.entry(id)
  if (!entry) throw new WorkspacePathError(`No such entry in the History: ${id}`)
  if (entry.undoneBy) throw new WorkspaceConflictError(`“${entry.label}” is already undone.`)

  const changes = changesOf(await history.events(id))
  if (!force) {
    const conflicts = await conflictsOf(workspace, id, changes)
    if (conflicts.length > 0) return { undone: false, conflicts }
  }
  // The new entry may push this one out of the History, and its versions with it.
  const versions = changes.flatMap((change) => ('path' in change && change.before) || [])
  if (versions.length > 0) await renewVersions((await history.dir())!, versions)
  const request = { actor: 'you' as const, label: `Undo: ${entry.label}`, undoes: id }
  const undoneBy = await history.action(request, async () => {
    for (const step of stepsBack(changes)) await takeBack(workspace, step)
    const by = history.currentId()!
    await history.markUndone(id, by)
    return by
  })
  return { undone: true, entry: (await history.entry(id)) ?? { ...entry, undoneBy } }
}

/** Files written at once. */
const AT_ONCE = 16

/**
 * The last change first. Files between two moves go side by side: a Study has
 * hundreds. Only one that took a folder's place goes before the folder's files.
 */
function stepsBack(changes: Change[]): Change[][] {
  const steps: Change[][] = []
  for (const change of changes.toReversed()) {
    const step = steps.at(-1) ?? []
    const joins =
      'path' in change &&
      step.length < AT_ONCE &&
      step.every((other) => 'path' in other && areApart(other.path, change.path))
    if (joins && step.length > 0) step.push(change)
    else steps.push([change])
  }
  return steps
}

async function takeBack(workspace: Workspace, step: Change[]): Promise<void> {
  const results = await Promise.allSettled(
    step.map(async (change) => {
      if ('from' in change) await moveBack(workspace, change)
      else if (change.before !== null) await putBack(workspace, change.path, change.before)
      // Kept whatever it is, or undoing this undo couldn't bring it back.
      else if (await isThere(workspace.absolutePath(change.path)))
        await workspace.remove(change.path, { keep: true })
    }),
  )
  for (const result of results) if (result.status === 'rejected') throw result.reason
  const left = step.flatMap((change) => {
    if ('from' in change) return [dirname(change.to)]
    return change.before === null ? [dirname(change.path)] : []
  })
  for (const folder of new Set(left)) await removeEmptyFolders(workspace.root, folder)
}

async function moveBack(workspace: Workspace, { from, to }: HistoryMove): Promise<void> {
  const there = await isThere(workspace.absolutePath(to))
  if (!there || !(await isFree(workspace, from, to))) return
  await workspace.rename(to, from)
}

async function putBack(workspace: Workspace, path: string, hash: string): Promise<void> {
  const { history, root } = workspace
  // What stands there now may be a recording, which no other write keeps.
  await history.before(path, true)
  const version = versionIn((await history.dir())!, hash)
  if ((await stat(version)).size <= MAX_FILE_BYTES) {
    await workspace.writeFile(path, await history.blob(hash))
    return
  }
  // A recording doesn't fit into memory, and the index has nothing to read in it.
  await history.change(path, async () => {
    const { absolute } = await landingOf(root, path)
    await mkdir(folderOf(absolute), { recursive: true })
    await copyFileAtomic(version, absolute, { mode: 0o644 })
  })
}
