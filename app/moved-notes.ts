import { isWithin } from '../core/base/moved-path'
import type { HistoryEntry, HistoryMove } from '../core/kernel/model/history'
import type { Workspace } from '../core/kernel/model/workspace'
import {
  FINDING_PATH,
  INSIGHT_PATH,
  NOTES_PATH,
  STUDY_CODEBOOK_PATH,
  studyOfPath,
} from '../core/records/model/paths'
import { runResearch } from '../core/records/run-research'
import { afterPauses } from './after-pauses'
import type { App } from './app'

/** For all Findings, Insights and Notes. */
const ALL = ''

const asApp = (workspace: Workspace, label: string, work: () => Promise<void>) =>
  workspace.history.action({ actor: 'you', label, owner: 'app' }, work)

const takeCodes = (workspace: Workspace) =>
  asApp(workspace, 'Take codes along with Notes', () => runResearch(workspace, 'takeCodesAlong'))

/** At once, where somebody looks at the tags: "Unknown code" would stand there until the next pause. */
export async function takeCodesAfter(workspace: Workspace, moves: HistoryMove[]): Promise<void> {
  const isToOther = ({ from, to }: HistoryMove) => {
    const study = studyOfPath(from)
    return study.startsWith('studies/') && from !== study && studyOfPath(to) !== study
  }
  if (moves.some(isToOther) && (await workspace.manifest()))
    await takeCodes(workspace).catch(() => undefined)
}

/**
 * A Document becomes a Session while a teammate cites its Notes: whoever gets both has a Finding without
 * its evidence, unless its citations follow. And a Session that somebody moved to another Study has tags
 * there that this Study doesn't know, unless its codes follow.
 */
export function followMovedNotes(app: App, workspace: Workspace): void {
  const follow = async (files: string[]) => {
    // A folder that is only being looked at stays as it is.
    if (!(await workspace.manifest())) return
    const isAll = files.includes(ALL)
    await asApp(workspace, 'Cite Notes where they are now', () =>
      runResearch(workspace, 'reciteMovedNotes', ...(isAll ? [] : [files])),
    )
    if (isAll) await takeCodes(workspace)
  }
  const followQuietly = (files: string[]) => follow(files).catch(() => undefined)
  void followQuietly([ALL])
  afterPauses(
    app,
    workspace,
    (path) =>
      FINDING_PATH.test(path) || INSIGHT_PATH.test(path)
        ? path
        : NOTES_PATH.test(path)
          ? ALL
          : undefined,
    followQuietly,
  )
}

/**
 * A Session is back in its Study, as its move was undone. So are its old tags then, and the codes go that it
 * had taken along, unless others use them by now or its Notes have changed.
 */
export async function takeBackCodes(workspace: Workspace, undone: HistoryEntry): Promise<void> {
  if (undone.moves.length === 0) return
  const isMoved = (path: string) =>
    NOTES_PATH.test(path) && undone.moves.some(({ to }) => isWithin(to, path))
  const isCodes = (path: string) => STUDY_CODEBOOK_PATH.test(path)
  const tookAlong = ({ id, owner, undoneBy, files }: HistoryEntry) =>
    id > undone.id &&
    owner === 'app' &&
    !undoneBy &&
    files.some(({ path }) => isMoved(path)) &&
    files.some(({ path }) => isCodes(path)) &&
    files.every(({ path }) => isMoved(path) || isCodes(path))
  for (const { id } of (await workspace.history.list()).filter(tookAlong))
    await workspace.undo(id).catch(() => undefined)
  await takeCodesAfter(workspace, undone.moves)
}
