import { dirname, join } from 'node:path'
import { isThere, LEGACY_MANIFEST, MANIFEST } from './workspace-path'

/** The nearest Workspace folder at or above an absolute path, as the path names it. */
export async function findRoot(start: string): Promise<string | null> {
  for (let folder = start; ; folder = dirname(folder)) {
    for (const manifest of [MANIFEST, LEGACY_MANIFEST])
      if (await isThere(join(folder, manifest))) return folder
    if (folder === dirname(folder)) return null
  }
}
