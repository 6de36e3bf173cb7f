import { isTakenInside } from '../inside'
import {
  GoneRecordError,
  InTrashError,
  OvertakenError,
  WorkspaceConflictError,
  WorkspacePathError,
} from '../model/errors'
import type { HistoryEntry, UndoConflict, UndoOutcome } from '../model/history'
import { serially } from '../serially'
import { undoLabel } from './labels'
import { timelineSince } from './trashed'
import type { UndoHistory } from './undo-history'
import { UndoPlan } from './undo-plan'
import { takeSteps, type UndoHost } from './undo-steps'
import { usersOf } from './users'

/** A save or a command ends sooner; an import or an analysis may take minutes. */
const PATIENCE_MS = 2000

/**
 * Takes an entry back, in an entry of its own. Changes nothing while there are
 * conflicts. Whoever takes turns writes before the check or after the last step.
 */
export async function undoEntry(
  host: UndoHost,
  id: string,
  { force = false }: { force?: boolean } = {},
): Promise<UndoOutcome> {
  const isOver = await host.history.isOver(id, PATIENCE_MS)
  return serially(host.workspace, async () => {
    const { history } = host
    const entry = await history.entry(id)
    if (!entry) throw new WorkspacePathError(`No such entry in the History: ${id}`)
    if (entry.undoneBy) throw new WorkspaceConflictError(`“${entry.label}” is already undone.`)
    if (!isOver)
      throw new WorkspaceConflictError(`“${entry.label}” is still under way. Undo it when it ends.`)

    const plan = await planOf(host, id)
    const { conflicts, stages } = plan
    const trashed = conflicts.find(({ reason }) => reason === 'trashed')
    const away = conflicts.find(({ reason }) => reason === 'away')
    const isWhole = stages.every(({ move, files }) => !move && files.length === 0)
    // Half of a move would leave what names a thing on one side, and the thing on the other.
    const isHalf = isWhole || entry.moves.length > 0
    if (trashed && isHalf)
      throw new InTrashError(
        entry.label,
        trashed.path,
        await isTakenInside(history.root, trashed.path),
      )
    if (away && isHalf) throw new GoneRecordError(entry.label, away.path, away.by[0])
    if (!force) {
      const asked = [...conflicts, ...(await usersOf(host, id, plan))]
      if (asked.length > 0) return { undone: false, conflicts: asked }
    }
    const request = { actor: 'you' as const, label: undoLabel(entry.label), undoes: id }
    return history.action(request, async () => {
      const undoneBy = history.currentId()!
      try {
        // Forced, a file whose old name is taken keeps the new one.
        await takeSteps(host, stages, (step) => force && 'from' in step)
        await history.holding(id, async () => {
          await checkEnded(history, entry)
          await history.markUndone(id, undoneBy)
        })
      } catch (problem) {
        const found = backOut(host, id, undoneBy)
        if (problem instanceof OvertakenError) {
          const conflicts = await found
          return {
            undone: false,
            conflicts: conflicts.length > 0 ? conflicts : [{ path: problem.path, by: [] }],
          }
        }
        await found.catch(() => undefined)
        throw problem
      }
      const onlyCopies = conflicts.flatMap(({ reason, path }) =>
        reason === 'only-copy' ? [path] : [],
      )
      return {
        undone: true,
        entry: (await history.entry(id)) ?? { ...entry, undoneBy },
        ...(onlyCopies.length > 0 && { onlyCopies }),
      }
    })
  })
}

/**
 * Another program may still be at it: what it did since would stay, and couldn't be
 * undone. What it only announced becomes an entry of its own.
 */
async function checkEnded(history: UndoHistory, { id, files }: HistoryEntry): Promise<void> {
  const now = await history.entry(id)
  const grown = now?.files.find(
    ({ path, after }) =>
      after !== undefined && !files.some((file) => file.path === path && file.after === after),
  )
  if (grown) throw new OvertakenError(grown.path)
}

const planOf = async ({ history }: UndoHost, id: string): Promise<UndoPlan> =>
  UndoPlan.of(history, await timelineSince(history, id), id)

/**
 * Another program wrote a file midway, or the disk is full: all goes back to how it was before the undo.
 * Of an import that was half undone, the recording would stay where nobody sees it, and be shared.
 */
async function backOut(host: UndoHost, id: string, undoing: string): Promise<UndoConflict[]> {
  const plan = await planOf(host, undoing)
  // What somebody has changed once more by now stays theirs.
  const changed = plan.conflicts.filter(({ reason }) => !reason || reason === 'gone')
  const theirs = new Set(changed.map((conflict) => conflict.path))
  const stages = plan.stages.map(({ move, files }) => ({
    move: move && !theirs.has(move.from) ? move : null,
    files: files.filter((file) => !theirs.has(file.path)),
  }))
  await takeSteps(host, stages, () => true)
  if (theirs.size === 0) await host.history.forget(undoing)
  return (await planOf(host, id)).conflicts
}
