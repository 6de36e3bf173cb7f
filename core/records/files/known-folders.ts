import { mkdir } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { lookInside } from '../../kernel/inside'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { stateDirFor } from '../../kernel/state-folder'
import { writeFileAtomic } from '../../system/atomic-file'
import { readFile } from '../../system/read-file'

/**
 * In which order this machine came to know the folders, on a disk that keeps no times of creation;
 * null on all others. Nothing else tells a folder from its copy there.
 */
export async function orderKnown(
  { root, dataRoot }: ReadOnlyWorkspace,
  folders: readonly string[],
): Promise<ReadonlyMap<string, number> | null> {
  if ((await lookInside(root, ''))?.birthtimeMs !== 0) return null
  const state = await stateDirFor(root, dataRoot).catch(() => null)
  if (!state) return null
  const file = join(state, 'state', 'known-folders.txt')
  const text = await readFile(file, 'utf8').catch(() => '')
  const before = text.split('\n').filter(Boolean)
  const known = new Set(before)
  for (const folder of folders) known.add(folder)
  if (known.size > before.length) {
    await mkdir(dirname(file), { recursive: true })
    await writeFileAtomic(file, `${[...known].join('\n')}\n`, { mode: 0o600 })
  }
  return new Map([...known].map((folder, place) => [folder, place]))
}
