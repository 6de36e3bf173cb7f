import { writeFile } from 'node:fs/promises'
import { basename } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { runResearch } from '../core/records/run-research'
import type { App } from './app'
import type { Bridge } from './bridge/serve'
import { leave } from './open-workspace'
import { reopenWorkspace } from './reopen-workspace'
import { rendererRequestAllowed } from './request-filter'

/** A row of the Explorer, for taking pictures. */
const EXPLORER_ROW = '[role="treeitem"]'

/** Makes the window, loads the page and reopens a Workspace. */
export async function createWindow(app: App, bridge: Bridge, env = process.env): Promise<void> {
  const devServer = env.QUILLMOOR_PAGE_SERVER || null
  const window = await app.platform.createWindow({
    width: 1440,
    height: 900,
    minimum: { width: 900, height: 560 },
    title: 'Quillmoor',
    background: { light: '#F6F3ED', dark: '#1A1916' },
    page: devServer,
    allows: (url) => rendererRequestAllowed(url, devServer),
  })
  app.window = window
  bridge.serve(window)
  // Nobody could reach those of the page before.
  window.onNewPage(() => app.terminals.killAll())
  window.onCrashed(leaveWhatCrashes(app))
  window.onLoaded(() => {
    // A reload in the middle of playing would leave the recording marked as in use.
    if (app.workspace)
      runResearch(app.workspace, 'recordingPlaying', '', false).catch(() => undefined)
  })
  window.onClosed(() => {
    app.window = null
    app.terminals.killAll()
  })
  // The page asks what is open as soon as it is there: both come up together.
  app.reopened = reopenWorkspace(app, env)
  await Promise.all([window.load(), app.reopened])
  await takePicture(app, env)
}

/** So many crashes so close together come from what the page shows. */
const CRASHES = 3
const CLOSE_TOGETHER_MS = 120_000

/** A Workspace that the page can't show would keep the researcher from opening any other. */
function leaveWhatCrashes(app: App): () => Promise<void> {
  let crashes: number[] = []
  return async () => {
    const now = performance.now()
    crashes = [...crashes.filter((time) => now - time < CLOSE_TOGETHER_MS), now]
    const { workspace } = app
    if (crashes.length < CRASHES || !workspace) return
    crashes = []
    await leave(app)
    void app.platform.ask({
      kind: 'warning',
      message: `${basename(workspace.root)} was closed`,
      detail:
        'The window stopped working three times while it was open. Its files are as they were. Open another Workspace, or this one once more.',
    })
  }
}

/** Aids for making pictures of the window. */
async function takePicture(app: App, env: NodeJS.ProcessEnv): Promise<void> {
  const { QUILLMOOR_SCREENSHOT: file, QUILLMOOR_SCREENSHOT_CLICK: row } = env
  const click = async () => {
    if (!row) return
    await wait(1500)
    await app.window?.click(EXPLORER_ROW, row)
  }
  const picture = async () => {
    if (!file) return
    await wait(2500)
    const png = await app.window?.picture()
    if (png) await writeFile(file, png)
  }
  await Promise.all([click(), picture()])
}
