import { realpath } from 'node:fs/promises'
import { isAbsolute, relative, sep } from 'node:path'

const inside = (root: string, file: string): string | null => {
  const path = relative(root, file)
  return path === '..' || path.startsWith(`..${sep}`) || isAbsolute(path)
    ? null
    : path.split(sep).join('/')
}

/**
 * An absolute path as a Workspace path, or null outside. Shells name a folder by its links or by
 * its real path; both are the same place.
 */
export async function placeIn(root: string, file: string): Promise<string | null> {
  const real = (path: string) => realpath(path).catch(() => path)
  return inside(root, file) ?? inside(await real(root), await real(file))
}
