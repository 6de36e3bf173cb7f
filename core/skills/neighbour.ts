import { randomUUID } from 'node:crypto'
import { mkdir } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import type { SetUpNeighbour } from '../kernel/neighbours'
import { SHARED_FOLDERS } from '../kernel/registry'
import { readManifest } from '../kernel/state-folder'
import { isThere, MANIFEST } from '../kernel/workspace-path'
import { writeFileAtomic } from '../system/atomic-file'

export const setUp: SetUpNeighbour = {
  migrateLegacyWorkspace: async () => [],
  async scaffold(root, registry) {
    const created: string[] = []
    for (const folder of [...SHARED_FOLDERS, ...registry.modules.flatMap((m) => m.folders)]) {
      if (await isThere(join(root, folder))) continue
      await mkdir(join(root, folder))
      created.push(folder)
    }
    const found = await readManifest(root)
    if (found) return { manifest: found, created }
    const manifest = { id: `ws-${randomUUID()}`, format: 1 }
    await mkdir(dirname(join(root, MANIFEST)), { recursive: true })
    await writeFileAtomic(join(root, MANIFEST), `${JSON.stringify(manifest, null, 2)}\n`)
    return { manifest, created: [...created, MANIFEST] }
  },
  listSkills: async () => [],
  builtInSkillText: () => null,
  resetSkill: async (_workspace, _registry, path) => {
    throw new Error(`${path} is not a built-in skill`)
  },
}
