import { chmod } from 'node:fs/promises'
import { join } from 'node:path'
import { WORKSPACES_FOLDER } from '../core/kernel/state-folder'
import { CLIPS_FOLDER } from '../core/reports/clips/clip-cache'
import { ME_FILE } from '../core/sharing/identity'
import { STATE_FILE } from './app-state'

/** Earlier versions let every user of the machine read whom the researcher spoke with. */
export async function ownEyesOnly(dataFolder: string): Promise<void> {
  const only = (name: string, mode: number) =>
    chmod(join(dataFolder, name), mode).catch(() => undefined) // not there yet
  await Promise.all([
    only(WORKSPACES_FOLDER, 0o700),
    only(CLIPS_FOLDER, 0o700),
    only(ME_FILE, 0o600),
    only(STATE_FILE, 0o600),
  ])
}
