import { readdir } from 'node:fs/promises'
import { join, relative, sep } from 'node:path'
import { removeInside } from '../../kernel/inside'
import type { Workspace } from '../../kernel/model/workspace'
import { fileInside } from '../../records/files/file-inside'
import { recordFilesBelow } from '../../records/files/record-files'
import { readFile } from '../../system/read-file'
import type { QuantResult } from '../model/analysis-records'
import type { SavedOutput } from './saved-outputs'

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
    if (!kept.has(path)) await workspace.remove(path, { keep: true }) // somebody may have made it by hand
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

/**
 * The outputs as Quant Results. One that keeps its name keeps its id, its
 * description, and its caption unless the script gives one.
 */
export function resultsOf(
  outputs: readonly SavedOutput[],
  before: readonly QuantResult[],
  newId: () => string,
): QuantResult[] {
  const taken = new Set<string>()
  return outputs.map((output) => {
    const earlier = before.find(({ id, name }) => name === output.name && !taken.has(id))
    const id = earlier?.id ?? newId()
    taken.add(id)
    return {
      ...output,
      id,
      caption: output.caption ?? earlier?.caption ?? null,
      description: earlier?.description ?? null,
      described: earlier?.described ?? null,
    }
  })
}
