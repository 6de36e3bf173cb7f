/*
 * Starts the app's main process for a test on a scripted platform, with temporary folders in place
 * of the user's. appWithoutWindow first writes the files that a Situation describes, then starts
 * the app on them, and hands back the window that the platform holds afterwards.
 */
import { mkdir, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { onTestFinished } from 'vitest'
import type { Updater } from '../app/platform/platform'
import { scriptedPlatform } from '../app/platform/scripted'
import { startApp } from '../app/start'
import { temporaryFolder } from './temporary-workspace'

export interface Situation {
  env?: NodeJS.ProcessEnv
  /** What `state.json` holds. */
  state?: object
  /** Files of the former app's data folder. */
  former?: string[]
  staysWithoutWindow?: boolean
  packaged?: boolean
  executable?: string
  updater?: Updater
}

export async function write(file: string, text: string): Promise<void> {
  await mkdir(dirname(file), { recursive: true })
  await writeFile(file, text)
}

/** A folder of the researcher's: path → text. */
export async function folderWith(files: Record<string, string>): Promise<string> {
  const folder = await temporaryFolder('research')
  for (const [path, text] of Object.entries(files)) await write(join(folder, path), text)
  return folder
}

/** The main process on a scripted desktop, in a home folder of its own. */
export async function appWithoutWindow({
  env = {},
  state,
  former = [],
  updater,
  ...facts
}: Situation = {}) {
  const home = await temporaryFolder('home')
  const appData = join(home, 'Library', 'Application Support')
  const dataFolder = join(appData, 'Quillmoor')
  if (state) await write(join(dataFolder, 'state.json'), JSON.stringify(state))
  for (const name of former) await write(join(appData, 'tolvane', name), 'former')
  // Here facts is what remains of the Situation: staysWithoutWindow, packaged and executable.
  const platform = scriptedPlatform(home, facts, updater)
  const app = await startApp(platform, dataFolder, env)
  // The Workspace is looked up when the test ends, so the one open by then is closed, and having
  // none is fine.
  onTestFinished(() => app.workspace?.close())
  const { window } = platform
  // Callers get a window that can't be undefined; a start that makes none fails here.
  if (!window) throw new Error('No window was made')
  return { home, dataFolder, platform, app, window }
}
