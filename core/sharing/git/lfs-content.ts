import { join } from 'node:path'
import type { Repository } from './repository'

/** How a file that stands for another names the content that git LFS keeps elsewhere. */
export const lfsContent = (line: string): string | null =>
  /^oid sha256:([0-9a-f]{64})\s*$/.exec(line)?.[1] ?? null

/** Tells where git LFS keeps contents on this machine, whether it has them or not. */
export async function lfsStore(repo: Repository): Promise<((content: string) => string) | null> {
  const { out } = await repo.git(['lfs', 'env'])
  const folder = /^LocalMediaDir=(.+)$/m.exec(out)?.[1]
  return folder
    ? (content) => join(folder, content.slice(0, 2), content.slice(2, 4), content)
    : null
}
