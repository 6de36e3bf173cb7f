/*
 * Answers what the page asks about Workspaces: opening, creating and sharing them, their files,
 * and what teammates changed. Requests that call `workspace()` fail when none is open or when
 * another was opened since the page asked; those that call `workspaceIfOpen()` then do nothing or
 * give an empty list. Edits and last saves from editors share one queue for each Workspace, so
 * that they are written one after another.
 */
import { serially } from '../../core/kernel/serially'
import { entryOf } from '../../core/kernel/workspace-path'
import { editedVersion } from '../../core/sharing/announced-edits'
import { googleDrive } from '../../core/sharing/drive/drives'
import { joinWithGit, shareWithGit, startWithGit } from '../git/team-space'
import { itemMenu } from '../menus/item-menu'
import { trash } from '../menus/trash'
import { takeCodesAfter } from '../moved-notes'
import { createIn } from '../new-workspace'
import { openAsWorkspace, scaffoldCurrent, workspaceInfo } from '../open-workspace'
import { reopenedSoon } from '../reopen-workspace'
import { openSample } from '../sample/open-sample'
import { renumberOwnSessions } from '../session-numbers'
import { share, shareDialog } from '../share-workspace'
import { chooseLocation, createDialog, locations, openDialog } from '../workspace-dialogs'
import type { Handlers } from './handler'
import { leaveFile } from './leave-file'
import { readText } from './read-text'

/**
 * Requests that open or create a Workspace take only `app`: they have to work while none is open,
 * and calling `workspace()` would throw there.
 */
export const workspaceHandlers: Handlers<'workspace'> = {
  async 'workspace:current'(call) {
    const { app } = call
    await reopenedSoon(app)
    // The reply carries the number in `answersFor`, and this must be set after the wait. If the
    // page asked under number 0 and the Workspace was opened as number 1 meanwhile, the answer
    // describes number 1 and has to say so.
    call.answersFor = app.workspaceNumber
    return app.workspace && workspaceInfo(app, app.workspace)
  },
  'workspace:openDialog': ({ app }, where) => openDialog(app, where === 'team'),
  'workspace:createDialog': ({ app }, where) => createDialog(app, where === 'team'),
  'workspace:googleDrive': ({ app }) => googleDrive(app.platform.folders.home),
  'workspace:locations': ({ app }) => locations(app),
  'workspace:chooseLocation': ({ app }, from) => chooseLocation(app, from),
  'workspace:create': ({ app }, parent, name, study) => createIn(app, parent, name, study),
  'workspace:openSample': ({ app }) => openSample(app),
  'workspace:openPath': ({ app }, root) => openAsWorkspace(app, root),
  'workspace:recent': ({ app }) => app.state.recentWorkspaces(),
  'workspace:shareDialog': ({ app, workspace }) => shareDialog(app, workspace()),
  'workspace:share': ({ app, workspace }, folder) => share(app, workspace(), folder),
  'workspace:startWithGit': ({ app }, name, address, study) =>
    startWithGit(app, name, address, study),
  'workspace:joinWithGit': ({ app }, address) => joinWithGit(app, address),
  'workspace:shareWithGit': ({ app, workspace }, address) =>
    shareWithGit(app, workspace(), address),
  'workspace:showInFinder': async ({ app, workspace }, path = '') =>
    app.platform.showInFolder((await entryOf(workspace().root, path)).absolute),
  'workspace:scaffold': ({ app, workspace }) => scaffoldCurrent(app, workspace()),

  'workspace:lookThrough': ({ workspaceIfOpen }) => void workspaceIfOpen()?.lookThrough(),
  'workspace:tree': ({ workspace }) => workspace().tree(),
  'workspace:explorer': ({ workspace }) => workspace().explorer(),
  'workspace:skills': ({ workspace }) => workspace().skills(),
  'workspace:builtInSkill': ({ workspace }, path) => workspace().builtInSkill(path),
  'workspace:resetSkill': ({ workspace }, path) => workspace().resetSkill(path),
  'workspace:evidence': ({ workspace }, refs) => workspace().resolveEvidence(refs),
  'workspace:readFile': ({ workspace }, path) => readText(workspace(), path),
  'workspace:writeFile': ({ workspace }, path, content) => workspace().writeFile(path, content),
  // In turn: an editor that closes sends its last text while the one before is still being written.
  'workspace:editFile'({ workspace }, path, content, stretch, over) {
    // Taken before queueing, so a request meant for another Workspace fails at once, and an edit
    // that waits for its turn still goes to the Workspace it was typed in. `leaveFile` queues on
    // the same object, which puts an editor's last save behind the edits already waiting.
    const current = workspace()
    return serially(current, () => current.editFile(path, content, stretch, over))
  },
  'workspace:leaveFile': ({ workspace }, ...save) => leaveFile(workspace(), ...save),
  'workspace:createFile': ({ workspace }, path) => workspace().createFile(path),
  'workspace:createFolder': ({ workspace }, path) => workspace().createFolder(path),
  // The codes are moved only once the rename has succeeded; if it throws, they stay as they were.
  // Both steps use the Workspace taken at the start, even if another one is opened between them.
  async 'workspace:rename'({ workspace }, from, to) {
    const here = workspace()
    await here.rename(from, to)
    await takeCodesAfter(here, [{ from, to }])
  },
  'workspace:trash': ({ app, workspace }, path) => trash(app.platform, workspace(), path),
  'workspace:itemMenu': ({ app }, path, kind) => itemMenu(app, path, kind),

  // `from` is the only candidate handed over, and only the answer 0 counts as a yes. Without a
  // state folder there is nothing to look in, so the answer is false.
  async 'workspace:wasEdited'({ workspace }, path, from, to) {
    const state = await workspace().stateDir()
    return state !== null && (await editedVersion(state, path, to, [from])) === 0
  },
  'workspace:setFocus': ({ workspaceIfOpen }, target) => workspaceIfOpen()?.setFocus(target),
  // Only a synced drive carries the records of teammates.
  'workspace:presence'({ workspaceIfOpen }) {
    // Fetched once, so that the check and the call concern the same Workspace. None open and one
    // without `isPresent` both give an empty list.
    const workspace = workspaceIfOpen()
    return workspace?.isPresent ? workspace.presence() : []
  },
  'workspace:teamChanges'({ app, workspaceIfOpen }) {
    // The changes have two sources: the Workspace itself when `isPresent` holds, otherwise what
    // git shows. The check for an open Workspace comes first, so a page that means an earlier one
    // isn't given git's changes of the present one.
    const workspace = workspaceIfOpen()
    if (!workspace) return []
    return workspace.isPresent ? workspace.teamChanges() : app.git.shown.changes()
  },
  'workspace:conflicts': ({ workspaceIfOpen }) => workspaceIfOpen()?.conflicts() ?? [],
  'workspace:resolveConflict': ({ workspace }, copy, resolutions, merge = false) =>
    workspace().resolveConflict(copy, resolutions, { merge }),
  'workspace:discardConflictCopy': ({ workspace }, copy) => workspace().discardConflictCopy(copy),
  'workspace:keepConflictCopy': ({ workspace }, copy) => workspace().keepConflictCopy(copy),
  'workspace:renumberSessions': ({ workspace }) => renumberOwnSessions(workspace()),
  'workspace:arrivals': ({ workspaceIfOpen }) => workspaceIfOpen()?.arrivals() ?? [],
  'workspace:dismissArrival': ({ workspace }, path, sorted = false) =>
    workspace().dismissArrival(path, { sorted }),
}
