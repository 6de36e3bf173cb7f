import { lstat, mkdir, stat } from 'node:fs/promises'
import { dirname as folderOf } from 'node:path'
import { dirname } from '../../base/text'
import { copyFileAtomic } from '../../system/atomic-file'
import { removeEmptyFolders } from '../empty-folders'
import { WorkspaceConflictError, WorkspacePathError } from '../model/errors'
import type { HistoryEntry, HistoryMove, UndoConflict, UndoOutcome } from '../model/history'
import type { Workspace } from '../model/workspace'
import { isThere, landingOf } from '../workspace-path'
import { type Change, changesOf, type FileChange, isWithin } from './entry-log'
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
    const place = placeAfter('from' in change ? change.to : change.path, later)
    const asLeft =
      'from' in change
        ? await canMoveBack(workspace, { from: change.from, to: place }, later)
        : await isAsLeft(workspace, change, place, later)
    if (!asLeft) changed.add(place)
  }
  return changed.size > 0 ? withLabels(workspace, id, [...changed]) : []
}

/** Where something is after the moves that the same entry went on to make. */
function placeAfter(path: string, later: Change[]): string {
  let place = path
  for (const change of later) {
    if ('from' in change && isWithin(change.from, place))
      place = change.to + place.slice(change.from.length)
  }
  return place
}

async function isAsLeft(
  workspace: Workspace,
  { after }: FileChange,
  place: string,
  later: Change[],
): Promise<boolean> {
  if (after === undefined) return true // no version to compare with
  if (later.some((change) => 'path' in change && change.path === place)) return true // that one counts
  if (after === null) return !(await isThere(workspace.absolutePath(place)))
  return (await workspace.history.hashOf(place)) === after
}

async function canMoveBack(
  workspace: Workspace,
  { from, to }: HistoryMove,
  later: Change[] = [],
): Promise<boolean> {
  const [old, current] = await Promise.all(
    [from, to].map((path) => lstat(workspace.absolutePath(path)).catch(() => null)),
  )
  if (!current) return false
  if (!old) return true
  // Where letter case doesn't count, a file renamed in case only is at both names.
  const sameEntry = from.toLowerCase() === to.toLowerCase() && old.ino === current.ino
  return (
    sameEntry || later.some((change) => isWithin(from, 'from' in change ? change.to : change.path))
  )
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

async function moveBack(workspace: Workspace, move: HistoryMove): Promise<void> {
  if (!(await canMoveBack(workspace, move))) return
  await workspace.rename(move.to, move.from)
  await removeEmptyFolders(workspace.root, dirname(move.to))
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
