import { join } from 'node:path'
import { findGit } from '../core/sharing/git'
import type { App } from './app'
import { AppState } from './app-state'
import { handlers } from './bridge/handlers'
import { Bridge } from './bridge/serve'
import { type MoveResult, moveLegacyAppData } from './former-app-data'
import type { Platform } from './platform/platform'
import { createWindow } from './window'

/** Brings the app up in its order: what the page may ask for exists before the page does. */
export async function startApp(platform: Platform, dataFolder: string): Promise<App> {
  const { life } = platform
  const move = moveLegacyAppData(platform.folders.appDataParent, dataFolder)
  const app: App = {
    platform,
    dataFolder,
    privateStore: join(dataFolder, 'private'),
    state: new AppState(dataFolder),
    findGit,
    window: null,
    workspace: null,
    workspaceState: null,
    workspaceNumber: 0,
    push: (event, ...args) => bridge.push(event, ...args),
  }
  const bridge = new Bridge(app, handlers)

  life.onAllWindowsClosed(() => life.quit())
  life.onQuit(async () => {
    await bridge.idle()
    await app.workspace?.close()
  })

  await life.whenReady()
  app.state.decideFirstRun()
  const opened = createWindow(app, bridge)
  if (move.error) void tellFailedMove(platform, move, dataFolder)
  await opened
  return app
}

const tellFailedMove = (platform: Platform, { from, error }: MoveResult, dataFolder: string) =>
  platform.ask(
    {
      kind: 'warning',
      message: "Couldn't move your app data over from Tolvane",
      detail: `Your private details (survey answers kept privately), transcription models and recent Workspaces that weren't moved are still in ${from}; nothing was deleted. Move what is left to ${dataFolder} with Quillmoor closed.\n\n${error}`,
    },
    { window: false },
  )
