import { readdir } from 'node:fs/promises'
import { join, relative, sep } from 'node:path'
import { removeInside } from '../../kernel/inside'
import type { Workspace } from '../../kernel/model/workspace'
import { fileInside } from '../../records/files/file-inside'
import { recordFilesBelow } from '../../records/files/record-files'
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
  for (const path of await recordFilesBelow(workspace, target))
    if (!kept.has(path)) await workspace.remove(path)
  for (const name of files) {
    const path = `${target}/${name}`
    const now = await readFile(join(staged, name))
    const found = await fileInside(workspace.root, target, path)
    const before = typeof found === 'string' ? null : await readFile(found.real)
    // A link that leads out goes: nothing is written there, and the output would never be back.
    if (found === 'outside') await removeInside(workspace.root, path)
    if (!before?.equals(now)) await workspace.writeFile(path, now)
  }
}
