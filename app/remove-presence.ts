import { rmSync } from 'node:fs'
import { join } from 'node:path'
import { FOCUS_FILE } from '../core/kernel/focus'
import { presenceFile } from '../core/sharing/presence'
import type { App } from './app'

/**
 * Takes away the files that say what this app shows and that this machine is here, at once: the
 * process may be ending before its Workspace could close.
 */
export function removePresence({ workspace, workspaceState, presenceId }: App): void {
  if (workspaceState) rmSync(join(workspaceState, FOCUS_FILE), { force: true })
  if (workspace && presenceId) rmSync(presenceFile(workspace.root, presenceId), { force: true })
}
