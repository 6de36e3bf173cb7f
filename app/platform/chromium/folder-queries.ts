import { mkdir, readdir, realpath, stat } from 'node:fs/promises'
import { homedir } from 'node:os'
import { dirname, join, resolve } from 'node:path'
import { compareNames } from '../../../core/base/text'
import type { FolderEntry, FolderListing } from '../../bridge/channels/desktop'

const writtenOut = (path: string): string =>
  resolve(path === '~' || path.startsWith('~/') ? join(homedir(), path.slice(1)) : path)

/** What the drawn file pickers ask about folders. */
export const folderQueries = {
  async list(path: string): Promise<FolderListing> {
    const folder = await realpath(writtenOut(path))
    const names = (await readdir(folder)).filter((name) => !name.startsWith('.'))
    const entries = await Promise.all(
      names.map(async (name): Promise<FolderEntry[]> => {
        const facts = await stat(join(folder, name)).catch(() => null)
        if (!facts) return []
        return [{ name, folder: facts.isDirectory(), modified: facts.mtimeMs, size: facts.size }]
      }),
    )
    const parent = dirname(folder)
    return {
      path: folder,
      parent: parent === folder ? null : parent,
      entries: entries
        .flat()
        .sort(
          (one, other) =>
            Number(other.folder) - Number(one.folder) || compareNames(one.name, other.name),
        ),
    }
  },

  async makeFolder(parent: string, name: string): Promise<string> {
    const folder = join(parent, name)
    await mkdir(folder)
    return folder
  },

  async look(path: string): Promise<'folder' | 'file' | null> {
    const facts = await stat(writtenOut(path)).catch(() => null)
    return facts && (facts.isDirectory() ? 'folder' : 'file')
  },
}
