/*
 * Tells what sharing in a picked folder would mean, and carries it out by moving the Workspace
 * there. Both ways ask `shareTarget`, so the dialog and the move judge a folder alike. The move
 * runs in the chain of Workspace switches: check, last saves, close, move, open again.
 */
import { join } from 'node:path'
import type { Workspace } from '../core/kernel/model/workspace'
import { isThere } from '../core/kernel/workspace-path'
import { CLOUD_STORAGE } from '../core/sharing/drive/drives'
import { moveWorkspace, ShareError, shareTarget } from '../core/sharing/drive/move-workspace'
import type { ShareChoice } from '../core/sharing/model/sharing'
import type { App } from './app'
import type { WorkspaceInfo } from './bridge/channels'
import { OtherWorkspaceError } from './bridge/handler'
import { openInTurn } from './open-workspace'

/** Lets the researcher pick a drive's folder, and tells what sharing there would mean. */
export async function shareDialog(app: App, { root }: Workspace): Promise<ShareChoice | null> {
  const { home } = app.platform.folders
  const drives = join(home, CLOUD_STORAGE)
  const folder = await app.platform.pickFolder({
    title: 'Pick a folder in your drive',
    message: 'Pick the folder in OneDrive, Google Drive or Dropbox to share this Workspace in.',
    button: 'Choose',
    start: (await isThere(drives)) ? drives : home,
    newFolder: true,
  })
  if (!folder) return null
  try {
    const { target, sharing } = await shareTarget(root, folder, { home })
    return { folder, target, ...sharing, problem: null }
  } catch (problem) {
    // A ShareError is an answer for the researcher, shown beside the folder; other errors are
    // passed on.
    if (!(problem instanceof ShareError)) throw problem
    return { folder, target: null, drive: null, warnings: [], problem: problem.message }
  }
}

/** Moves the open Workspace into a drive's folder, and opens it there. */
export const share = (app: App, workspace: Workspace, folder: string): Promise<WorkspaceInfo> =>
  app.switches.run(async () => {
    // This may have waited behind another switch, and the Workspace it was asked for may no longer
    // be the open one.
    if (app.workspace !== workspace) throw new OtherWorkspaceError()
    const { root } = workspace
    const options = { home: app.platform.folders.home }
    // Asked while the Workspace is still open, so an unfit folder is refused before anything is
    // closed.
    await shareTarget(root, folder, options)
    // Has to come before `app.workspace` is emptied, as the saves need an open Workspace to land
    // in.
    await app.lastSaves()
    app.workspace = null
    app.terminals.killAll()
    await workspace.close()
    let target: string
    try {
      target = await moveWorkspace(root, folder, options)
    } catch (problem) {
      // Opens the old folder again. If that fails too, the caller still gets the problem of the
      // move, which came first.
      await openInTurn(app, root).catch(() => undefined)
      throw problem
    }
    // Before the menus are drawn anew. One that stays there leads nowhere, which does no harm.
    await app.state.forget(root).catch(() => undefined)
    return openInTurn(app, target)
  })
