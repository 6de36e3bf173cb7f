import { lstat, mkdir, stat } from 'node:fs/promises'
import { dirname as folderOf } from 'node:path'
import { dirname } from '../../base/text'
import { copyFileAtomic } from '../../system/atomic-file'
import { removeEmptyFolders } from '../empty-folders'
import { WorkspaceConflictError, WorkspacePathError } from '../model/errors'
import type { HistoryEntry, HistoryMove, UndoConflict, UndoOutcome } from '../model/history'
import type { Workspace } from '../model/workspace'
import { isThere, landingOf } from '../workspace-path'
import { type Change, changesOf, isWithin } from './entry-log'
import { MAX_FILE_BYTES, versionIn } from './versions'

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
  await history.action({ actor: 'you', label: `Undo: ${entry.label}`, undoes: id }, async () => {
    for (const change of changes.toReversed()) {
      if ('from' in change) await moveBack(workspace, change)
      else if (change.before === null) await takeAway(workspace, change.path)
      else await putBack(workspace, change.path, change.before)
    }
    await history.markUndone(id, history.currentId()!)
  })
  return { undone: true, entry: (await history.entry(id)) ?? entry }
}

/** What isn't as the entry left it, and which later entries touched it. */
async function conflictsOf(
  workspace: Workspace,
  id: string,
  changes: Change[],
): Promise<UndoConflict[]> {
  const changed = new Set<string>()
  for (const [index, change] of changes.entries()) {
    const later = changes.slice(index + 1)
    const { place, taken } = placeAfter('from' in change ? change.to : change.path, later)
    if ('from' in change) {
      const there = taken || (await isThere(workspace.absolutePath(place)))
      const free = later.some((each) => isWithin(change.from, endOf(each)))
      if (there && (free || (await isFree(workspace, change.from, place)))) continue
    } else if (taken || (await isAsLeft(workspace, place, change.after))) continue
    changed.add(place)
  }
  return changed.size > 0 ? withLabels(workspace, id, [...changed]) : []
}

const endOf = (change: Change) => ('from' in change ? change.to : change.path)

/**
 * Where something is after all that the same entry went on to do, and whether
 * one of these later changes answers for what is there now.
 */
function placeAfter(path: string, later: Change[]): { place: string; taken: boolean } {
  let place = path
  for (const change of later) {
    if ('from' in change && isWithin(change.from, place))
      place = change.to + place.slice(change.from.length)
    else if ('from' in change ? isWithin(change.to, place) : isWithin(place, change.path))
      return { place, taken: true }
  }
  return { place, taken: false }
}

async function isAsLeft(
  workspace: Workspace,
  path: string,
  after: string | null | undefined,
): Promise<boolean> {
  if (after === undefined) return true // no version to compare with
  if (after === null) return !(await isThere(workspace.absolutePath(path)))
  return (await workspace.history.hashOf(path)) === after
}

/** Whether the old name is free for what has the new one. */
async function isFree(workspace: Workspace, from: string, to: string): Promise<boolean> {
  const [old, current] = await Promise.all(
    [from, to].map((path) => lstat(workspace.absolutePath(path)).catch(() => null)),
  )
  // Where letter case doesn't count, a file renamed in case only is at both names.
  return !old || (from.toLowerCase() === to.toLowerCase() && old.ino === current?.ino)
}

async function withLabels(
  workspace: Workspace,
  id: string,
  paths: string[],
): Promise<UndoConflict[]> {
  const later = (await workspace.history.list()).filter((each) => each.id > id && !each.undoneBy)
  const touched = (entry: HistoryEntry, path: string) =>
    entry.files.some((file) => file.path === path) ||
    entry.moves.some(({ from, to }) => from === path || to === path)
  return paths.map((path) => ({
    path,
    by: later.filter((entry) => touched(entry, path)).map((entry) => entry.label),
  }))
}

async function moveBack(workspace: Workspace, { from, to }: HistoryMove): Promise<void> {
  const there = await isThere(workspace.absolutePath(to))
  if (!there || !(await isFree(workspace, from, to))) return
  await workspace.rename(to, from)
  await removeEmptyFolders(workspace.root, dirname(to))
}

async function takeAway(workspace: Workspace, path: string): Promise<void> {
  // Kept whatever it is, or undoing this undo couldn't bring it back.
  if (await isThere(workspace.absolutePath(path))) await workspace.remove(path, { keep: true })
  await removeEmptyFolders(workspace.root, dirname(path))
}

async function putBack(workspace: Workspace, path: string, hash: string): Promise<void> {
  const { history, root } = workspace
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
