/*
 * Asks the platform for a folder, with wording and a starting place that depend on whether a team
 * will share it. Opening and creating pass the picked path to `openAsWorkspace` and return its
 * result, or null when nothing was picked. The other two functions open nothing: they report the
 * suggested places or hand back a chosen path.
 */
import { join } from 'node:path'
import { googleDrive, teamDrive, teamFolder } from '../core/sharing/drive/drives'
import type { App } from './app'
import type { WorkspaceInfo, WorkspaceLocations } from './bridge/channels'
import { openAsWorkspace } from './open-workspace'

/** Picks a folder and opens it; the team's in the drive they share. */
export async function openDialog(app: App, team = false): Promise<WorkspaceInfo | null> {
  const folder = await app.platform.pickFolder({
    newFolder: true,
    ...(team
      ? {
          title: 'Join your team’s Workspace',
          message: 'Pick the Workspace folder your team keeps in its shared drive.',
          button: 'Join',
          start: await teamFolder(app.platform.folders.home),
        }
      : { title: 'Open folder as Workspace' }),
  })
  return folder ? openAsWorkspace(app, folder) : null
}

export async function createDialog(app: App, team = false): Promise<WorkspaceInfo | null> {
  const { documents, home } = app.platform.folders
  // The path is only a suggestion, such as `Research` inside Documents. For a team it sits in the
  // team folder, and without one the spread of `false` adds no message.
  const folder = await app.platform.pickSavePath({
    title: team ? 'Start a team Workspace' : 'New Workspace',
    ...(team && { message: await teamAdvice(home) }),
    button: 'Create Workspace',
    nameLabel: 'Workspace name:',
    path: join(team ? await teamFolder(home) : documents, 'Research'),
  })
  return folder ? openAsWorkspace(app, folder, true) : null
}

/**
 * Having no Google Drive and having one without shared drives both lead to the general advice.
 */
const teamAdvice = async (home: string): Promise<string> =>
  (await googleDrive(home))?.sharedDrives
    ? 'Keep it in a folder your team shares: in My Drive, or a Shared drive in the sidebar.'
    : 'Keep it in a folder your team shares, in Google Drive, OneDrive, Dropbox or another synced drive.'

/** Where new Workspaces go unless the researcher says otherwise. */
export async function locations(app: App): Promise<WorkspaceLocations> {
  const { documents, home } = app.platform.folders
  // Looked up once, and the drive is derived from the result, so the two values describe the same
  // folder.
  const folder = await teamFolder(home)
  return { documents, team: { folder, drive: teamDrive(folder) } }
}

export const chooseLocation = (app: App, from: string): Promise<string | null> =>
  app.platform.pickFolder({
    title: 'Where should the workspace go?',
    button: 'Choose',
    start: from,
    newFolder: true,
  })
