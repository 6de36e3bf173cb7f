import { lstat } from 'node:fs/promises'
import type { HistoryEntry, UndoConflict } from '../model/history'
import type { Workspace } from '../model/workspace'
import { isThere } from '../workspace-path'
import { areApart, type Change, isWithin } from './entry-log'

/** What isn't as the entry left it, and which later entries touched it. */
export async function conflictsOf(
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
      const free = later.some((each) => !areApart(change.from, endOf(each)))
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
export async function isFree(workspace: Workspace, from: string, to: string): Promise<boolean> {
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
