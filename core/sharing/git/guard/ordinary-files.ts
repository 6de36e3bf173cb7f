import { readdir, realpath } from 'node:fs/promises'
import { join } from 'node:path'
import { ReadableError } from '../../../base/errors'
import { quickStat } from '../../../system/quick-stat'

/** What git reads whole, each time. Objects are checked by git itself. */
const READ_WHOLE = ['.', 'info', 'objects/info', 'refs', 'logs']
/** Files there tell sizes that aren't theirs. */
const SYSTEM = /^\/(dev|proc|sys)\//

/**
 * Git reads some of its files until they end, however much memory that takes: a link to a device
 * in their place would never end.
 */
export async function requireOrdinaryFiles(gitFolder: string): Promise<void> {
  for (const name of READ_WHOLE) {
    const folder = join(gitFolder, name)
    const options = { withFileTypes: true, recursive: name === 'refs' || name === 'logs' } as const
    for (const entry of await readdir(folder, options).catch(() => [])) {
      if (entry.isFile() || entry.isDirectory()) continue
      const file = join(entry.parentPath, entry.name)
      const found = await quickStat(file)
      const leads = await realpath(file).catch(() => '')
      if (found && (!(found.isFile() || found.isDirectory()) || SYSTEM.test(leads)))
        throw new ReadableError(
          `${file} isn't an ordinary file, and git would read it without end. Remove it, then open the Workspace again.`,
        )
    }
  }
}
