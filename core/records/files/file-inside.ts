import { realpath, stat } from 'node:fs/promises'
import { isInside } from '../../kernel/workspace-path'

/**
 * A file that a record names, once its links are followed: shared Workspaces may
 * hold links, and one that leads out would put a private file into a report.
 */
export async function fileInside(
  folder: string,
  file: string,
): Promise<{ real: string; bytes: number } | 'missing' | 'outside'> {
  try {
    const [home, real] = await Promise.all([realpath(folder), realpath(file)])
    if (!isInside(home, real)) return 'outside'
    const found = await stat(real)
    return found.isFile() ? { real, bytes: found.size } : 'missing'
  } catch {
    return 'missing'
  }
}
