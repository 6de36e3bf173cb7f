import { readdir, realpath, rm } from 'node:fs/promises'
import { dirname, join, relative, sep } from 'node:path'
import type { Workspace } from '../../kernel/model/workspace'
import { isInside } from '../../kernel/workspace-path'
import { fileInside } from '../../records/files/file-inside'
import { filesBelow } from '../../records/files/record-files'
import { quickLstat } from '../../system/quick-stat'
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
  for (const name of files) {
    const path = `${target}/${name}`
    const now = await readFile(join(staged, name))
    const file = workspace.absolutePath(path)
    const found = await fileInside(workspace.root, file)
    const before = typeof found === 'string' ? null : await readFile(found.real)
    if (!before) await removeLink(workspace.root, file)
    if (!before?.equals(now)) await workspace.writeFile(path, now)
  }
}

/** One that leads out of the Workspace, where nothing is written: the output would never be there again. */
async function removeLink(root: string, file: string): Promise<void> {
  if (!(await quickLstat(file))?.isSymbolicLink()) return
  const [home, folder] = await Promise.all([realpath(root), realpath(dirname(file))])
  if (isInside(home, folder)) await rm(file)
}
