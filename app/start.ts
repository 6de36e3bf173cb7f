/*
 * Builds the `App` object that the rest of the app shares, ties it to the page through the
 * `Bridge`, and registers what happens when windows close and the app ends. Once the platform is
 * ready it starts the services and opens the window. Former data is moved before the state is
 * created from the same folder. Work marked `void` runs alongside and doesn't hold up the start.
 */
import { join } from 'node:path'
import { createChain } from '../core/base/chain'
import { stopSessions } from '../core/quant/r/console/commands'
import { CLIPS_FOLDER, ClipCache } from '../core/reports/clips/clip-cache'
import { serveMedia } from '../core/sessions/media/media-scheme'
import { COPIES_FOLDER, PlayerCopies } from '../core/sessions/media/player-copies'
import { findGit } from '../core/sharing/git/git'
import { removeLeftTemporaryFolders } from '../core/system/temporary-folders'
import { aboutPanel } from './about-panel'
import { AgentLookup } from './agents/agent-lookup'
import { watchAgentStatus } from './agents/watch-status'
import type { App } from './app'
import { AppState } from './app-state'
import { AGENT_OFF } from './bridge/channels'
import { handlers } from './bridge/handlers'
import { Bridge } from './bridge/serve'
import { setUpCli } from './cli-launcher'
import { moveLegacyAppData, tellFailedMove } from './former-app-data'
import { createGitHost } from './git/git-host'
import { GitSyncer } from './git/git-syncer'
import { showMenuBar } from './menus/menu-bar'
import { ownEyesOnly } from './own-eyes-only'
import type { Platform } from './platform/platform'
import { createTerminals } from './terminals/terminals'
import { UnfinishedImports } from './unfinished-imports'
import { startUpdates, UpdateService } from './updates/update-service'
import { createWindow } from './window'

/**
 * Six hours in milliseconds: 6 × 60 × 60,000 = 21,600,000.
 */
const PRUNE_MS = 6 * 60 * 60_000

/** Brings the app up in its order: what the page may ask for exists before the page does. */
export async function startApp(
  platform: Platform,
  dataFolder: string,
  env: NodeJS.ProcessEnv = process.env,
): Promise<App> {
  const { life } = platform
  // Before anything reads the folder.
  const move = moveLegacyAppData(platform.folders.appDataParent, dataFolder)
  // Any text in the variable counts, even `0`, but a packaged app ignores it.
  const withoutGit = !life.packaged && Boolean(env.QUILLMOOR_NO_GIT)
  // Several members refer to `app` or `bridge` inside functions, as neither exists yet at this
  // point. Calling one of them while the object is being built would throw.
  const app: App = {
    platform,
    dataFolder,
    privateStore: join(dataFolder, 'private'),
    clips: new ClipCache(join(dataFolder, CLIPS_FOLDER)),
    copies: new PlayerCopies(join(dataFolder, COPIES_FOLDER)),
    state: new AppState(dataFolder),
    unfinishedImports: new UnfinishedImports(platform, dataFolder),
    git: new GitSyncer(createGitHost(dataFolder, () => app)),
    findGit: withoutGit ? async () => null : findGit,
    cliLauncher: Promise.resolve(null),
    updates: new UpdateService({ current: life.version, updater: null }),
    terminals: createTerminals((event, ...args) => bridge.push(event, ...args)),
    agentLookup: new AgentLookup(),
    agentStatus: AGENT_OFF,
    window: null,
    workspace: null,
    reopened: Promise.resolve(),
    workspaceNumber: 0,
    switches: createChain(),
    push: (event, ...args) => bridge.push(event, ...args),
    lastSaves: () => bridge.lastSaves(),
    showMenus: () => showMenuBar(app),
  }
  const bridge = new Bridge(app, handlers)

  // The page's last saves come as it goes: they end before the Workspace closes.
  const closeWorkspace = async () => {
    // Requests that wait for an import's job or for the R console would hold up the end.
    app.workspace?.jobs.cancelAll()
    // Not awaited: the requests that depend on the consoles are waited for by `bridge.idle()`
    // below.
    if (app.workspace) void stopSessions(app.workspace)
    app.copies.stop()
    await bridge.idle()
    // Read anew after the wait, since a request that just ended may have opened or closed a
    // Workspace.
    await app.workspace?.close()
    await app.unfinishedImports.noted()
  }
  // Where the app stays without a window, the Workspace is closed all the same; otherwise quitting
  // does it through `onQuit`.
  life.onAllWindowsClosed(() => (life.staysWithoutWindow ? void closeWorkspace() : life.quit()))
  life.onQuit(closeWorkspace)
  // Nothing is awaited at this point, so only steps that take effect at once belong here.
  life.onExit(() => {
    app.git.close()
    app.workspace?.leaveAtOnce()
  })

  // The handlers above are registered before this wait, so an end during the start finds them.
  await life.whenReady()
  platform.setAboutPanel(aboutPanel(life.version))
  void ownEyesOnly(dataFolder)
  app.state.decideFirstRun()
  void app.unfinishedImports.tellLast()
  platform.serveMedia((request) => serveMedia(app.workspace, request, app.clips, app.copies))
  const prune = () => {
    void app.clips.prune()
    void app.copies.prune()
  }
  prune()
  // The app may stay open for weeks.
  setInterval(prune, PRUNE_MS).unref()
  app.cliLauncher = setUpCli(app, env)
  app.updates = startUpdates(app, env)
  void app.showMenus()
  void removeLeftTemporaryFolders()
  watchAgentStatus(app)
  // A second start can ask for the window while it still opens, and there must be only one.
  let opening: Promise<void> | null = null
  const showWindow = () => {
    // Whoever asks during an opening gets the same promise. It is cleared on failure too, so that
    // a later activation can try again.
    opening ??= createWindow(app, bridge, env).finally(() => {
      opening = null
    })
    return opening
  }
  const opened = showWindow()
  // Comes after the window was asked for, so a failed move doesn't keep the app from opening.
  if (move.error) void tellFailedMove(platform, move, dataFolder)
  life.onActivated(() => {
    if (!app.window) void showWindow()
  })
  // The caller gets the app once its first window has opened; if that fails, the start fails with
  // it.
  await opened
  return app
}
