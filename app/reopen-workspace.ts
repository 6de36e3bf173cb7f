import { setTimeout as wait } from 'node:timers/promises'
import type { App } from './app'
import { openAsWorkspace } from './open-workspace'

/**
 * The page would show its start screen for a moment while the last Workspace opens; a slow drive
 * mustn't keep it waiting, though.
 */
const REOPEN_MS = 2000

/** Opens the Workspace that was open last. */
export async function reopenWorkspace(app: App, env: NodeJS.ProcessEnv): Promise<void> {
  const root = env.QUILLMOOR_WORKSPACE ?? (await app.state.load()).lastWorkspace
  // A folder that is gone leaves the window without a Workspace.
  if (root) await openAsWorkspace(app, root).catch(() => undefined)
}

/** Resolves once it is open, can't be, or takes too long. */
export const reopenedSoon = (app: App): Promise<void> =>
  Promise.race([app.reopened, wait(REOPEN_MS)])
