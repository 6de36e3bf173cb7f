import { lstat } from 'node:fs/promises'
import { inGroups } from '../../base/in-groups'
import { dirname } from '../../base/text'
import { removeEmptyFolders } from '../empty-folders'
import type { Restore } from '../file-operations'
import { entryInside, isTakenInside, lookInside } from '../inside'
import { LostVersionError, OvertakenError } from '../model/errors'
import type { HistoryMove } from '../model/history'
import type { Workspace } from '../model/workspace'
import type { UndoHistory } from './undo-history'
import { isWholeVersion, MAX_FILE_BYTES, renewVersion, versionIn } from './versions'

export interface UndoHost {
  workspace: Workspace
  history: UndoHistory
  restore: Restore
}

/** A file that gets an earlier version, or goes when that is null. */
export interface FileStep {
  path: string
  version: string | null
  /** What stood there when it was checked, as `stateOf` tells it. */
  seen: string | null
  /** Where that is before the first step; null for nothing. */
  disk: string | null
}

/** A move, and then files that need no order among them. */
export interface UndoStage {
  move: HistoryMove | null
  files: FileStep[]
}

export const FOLDER = 'a folder'

/**
 * What stands at a path: a file's hash, or size and time of one that would take
 * long to read; null for nothing.
 */
export async function stateOf(history: UndoHistory, path: string): Promise<string | null> {
  const found = await lookInside(history.root, path)
  if (!found) return (await isTakenInside(history.root, path)) ? 'a link that leads nowhere' : null
  if (!found.isFile()) return FOLDER
  if (found.size > MAX_FILE_BYTES) return `${found.size} ${found.mtimeMs} ${found.ino}`
  return (await history.hashOf(path)) ?? 'a file that can’t be read'
}

/** Whether nothing but the thing itself is where it is to go. */
export async function isFree(root: string, { from, to }: HistoryMove): Promise<boolean> {
  const [thing, other] = await Promise.all(
    [from, to].map((path) =>
      entryInside(root, path)
        .then(lstat)
        .catch(() => null),
    ),
  )
  // Where letter case doesn't count, a file renamed in case only is at both names.
  return !other || (from.toLowerCase() === to.toLowerCase() && other.ino === thing?.ino)
}

/**
 * Takes the steps, each only where everything is still as it was checked;
 * `passOver` says whether to go on without one that isn't.
 */
export async function takeSteps(
  host: UndoHost,
  stages: readonly UndoStage[],
  passOver: (step: FileStep | HistoryMove) => boolean,
): Promise<void> {
  const { history, workspace, restore } = host
  const dir = (await history.dir())!
  for (const { path, version } of stages.flatMap(({ files }) => files)) {
    if (version === null) continue
    if (!(await isWholeVersion(dir, version))) throw new LostVersionError(path)
    // The new entry may push the old one out of the History, and its versions with it.
    await renewVersion(dir, version)
  }
  const left = new Set<string>()
  const removeEmpty = async () => {
    for (const folder of left) await removeEmptyFolders(workspace.root, folder)
    left.clear()
  }
  const attempt = async (step: FileStep | HistoryMove, work: () => Promise<void>) => {
    try {
      await work()
    } catch (problem) {
      if (!(problem instanceof OvertakenError && passOver(step))) throw problem
    }
  }

  for (const { move, files: steps } of stages) {
    if (move) {
      await removeEmpty()
      await attempt(move, () => moveBack(workspace, move))
      left.add(dirname(move.from))
    }
    for (const group of inOrder(steps)) {
      await inGroups(group, (step) =>
        attempt(step, async () => {
          const { path, version, seen } = step
          const isAsSeen = async () => (await stateOf(history, path)) === seen
          await restore(path, version && versionIn(dir, version), isAsSeen)
          if (version === null) left.add(dirname(path))
        }),
      )
      await removeEmpty()
    }
  }
  await removeEmpty()
}

async function moveBack(workspace: Workspace, move: HistoryMove): Promise<void> {
  const { from, to } = move
  if (!(await isTakenInside(workspace.root, from)) || !(await isFree(workspace.root, move)))
    throw new OvertakenError(from)
  await workspace.rename(from, to)
}

/**
 * Files come back before others go: whoever is cut short has both rather than
 * neither. Only what stands in the way goes first, as a file does that took a
 * folder's place.
 */
function inOrder(steps: readonly FileStep[]): FileStep[][] {
  const back = steps.filter(({ version }) => version !== null)
  const gone = steps.filter(({ version }) => version === null)
  const files = new Set(back.map(({ path }) => path))
  const folders = new Set(back.flatMap(({ path }) => foldersOf(path)))
  const isInTheWay = ({ path }: FileStep) =>
    folders.has(path) || foldersOf(path).some((folder) => files.has(folder))
  return [gone.filter(isInTheWay), back, gone.filter((step) => !isInTheWay(step))]
}

function foldersOf(path: string): string[] {
  const folder = dirname(path)
  return folder ? [folder, ...foldersOf(folder)] : []
}
