import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { ReadableError } from '../core/base/errors'
import { runResearch } from '../core/records/run-research'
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
  const folder = await app.platform.pickSavePath({
    title: team ? 'Start a team Workspace' : 'New Workspace',
    ...(team && { message: await teamAdvice(home) }),
    button: 'Create Workspace',
    nameLabel: 'Workspace name:',
    path: join(team ? await teamFolder(home) : documents, 'Research'),
  })
  return folder ? openAsWorkspace(app, folder, true) : null
}

const teamAdvice = async (home: string): Promise<string> =>
  (await googleDrive(home))?.sharedDrives
    ? 'Keep it in a folder your team shares: in My Drive, or a Shared drive in the sidebar.'
    : 'Keep it in a folder your team shares, in Google Drive, OneDrive, Dropbox or another synced drive.'

/** Where new Workspaces go unless the researcher says otherwise. */
export async function locations(app: App): Promise<WorkspaceLocations> {
  const { documents, home } = app.platform.folders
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

/** Makes a Workspace in a folder of its own, with a first Study when one is named. */
export async function createIn(
  app: App,
  parent: string,
  name: string,
  study: string | null,
): Promise<WorkspaceInfo> {
  const info = await openAsWorkspace(app, await newWorkspaceFolder(parent, name), true)
  if (study?.trim() && app.workspace) await runResearch(app.workspace, 'createStudy', study.trim())
  return info
}

/** The folder for a new Workspace, which needn't exist yet. */
export async function newWorkspaceFolder(parent: string, name: string): Promise<string> {
  const trimmed = name.trim()
  if (!trimmed) throw new ReadableError('The workspace needs a name.')
  if (/[/:]|^\./.test(trimmed))
    throw new ReadableError('A workspace name can’t contain / or : or start with a dot.')
  const folder = join(parent, trimmed)
  const inside = await readdir(folder).catch(() => [])
  if (inside.some((each) => each !== '.DS_Store'))
    throw new ReadableError(
      `There is already a folder ‘${trimmed}’ there. Pick another name or location.`,
    )
  return folder
}
