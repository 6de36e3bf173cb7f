import { join } from 'node:path'
import type { App } from './app'
import type { WorkspaceInfo } from './bridge/channels'
import { open } from './open-workspace'

export async function openDialog(app: App): Promise<WorkspaceInfo | null> {
  const folder = await app.platform.pickFolder({
    title: 'Open folder as Workspace',
    newFolder: true,
  })
  return folder ? open(app, folder) : null
}

export async function createDialog(app: App): Promise<WorkspaceInfo | null> {
  const folder = await app.platform.pickSavePath({
    title: 'New Workspace',
    button: 'Create Workspace',
    nameLabel: 'Workspace name:',
    path: join(app.platform.folders.documents, 'Research'),
  })
  return folder ? open(app, folder, true) : null
}

export const chooseLocation = (app: App, from: string): Promise<string | null> =>
  app.platform.pickFolder({
    title: 'Where should the workspace go?',
    button: 'Choose',
    start: from,
    newFolder: true,
  })
