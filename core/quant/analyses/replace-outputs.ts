import { readdir } from 'node:fs/promises'
import { join, relative, sep } from 'node:path'
import type { Workspace } from '../../kernel/model/workspace'
import { filesBelow } from '../../records/files/record-files'
import { nullIfMissing } from '../../system/null-if-missing'
import { readFile } from '../../system/read-file'

/**
 * Makes a folder of the Workspace hold the same files as `staged`. What didn't
 * change is left alone, so that History shows real changes only.
 */
export async function replaceOutputs(
  workspace: Workspace,
  target: string,
  staged: string,
): Promise<void> {
  const entries = await readdir(staged, { recursive: true, withFileTypes: true })
  const files = entries
    .filter((entry) => entry.isFile())
    .map((entry) => relative(staged, join(entry.parentPath, entry.name)).split(sep).join('/'))
  const kept = new Set(files.map((file) => `${target}/${file}`))
  for (const path of await filesBelow(workspace, target))
    if (!kept.has(path)) await workspace.remove(path)
  for (const file of files) {
    const path = `${target}/${file}`
    const now = await readFile(join(staged, file))
    const before = await readFile(workspace.absolutePath(path)).catch(nullIfMissing)
    if (!before?.equals(now)) await workspace.writeFile(path, now)
  }
}
