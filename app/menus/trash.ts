import { basename } from '../../core/base/text'
import { WorkspacePathError } from '../../core/kernel/model/errors'
import type { Workspace } from '../../core/kernel/model/workspace'
import { serially } from '../../core/kernel/serially'
import { entryOf } from '../../core/kernel/workspace-path'
import type { Platform } from '../platform/platform'

/** Asks, then moves a file or folder to the system's Trash. Gives when it went there, or null. */
export async function trash(
  platform: Platform,
  workspace: Workspace,
  path: string,
): Promise<number | null> {
  const place = await entryOf(workspace.root, path)
  if (!place.path) throw new WorkspacePathError('Cannot delete the Workspace root')
  const pressed = await platform.ask({
    kind: 'warning',
    message: `Move "${basename(place.path)}" to the Trash?`,
    detail: place.path,
    buttons: ['Move to Trash', 'Cancel'],
    defaultButton: 0,
    cancelButton: 1,
  })
  if (pressed !== 0) return null
  return serially(workspace, async () => {
    // What is made as soon as its name is free is newer.
    const at = Date.now()
    await workspace.history.trashing(place.path, () => platform.trash(place.absolute))
    return at
  })
}
