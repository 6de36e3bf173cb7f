/*
 * Answers a file picker's questions about the disk: what a folder holds and what a path is, and
 * makes new folders. Paths to list or look at may begin with `~` and are made absolute first. A
 * refusal with a known code becomes a sentence people can read; other errors pass on unchanged.
 * Looking doesn't fail: what can't be reached counts as nothing.
 */
import { existsSync } from 'node:fs'
import { mkdir, readdir, realpath, stat } from 'node:fs/promises'
import { homedir } from 'node:os'
import { dirname, join, resolve } from 'node:path'
import { ReadableError } from '../../../core/base/errors'
import { compareNames } from '../../../core/base/text'
import type { FolderEntry, FolderListing, PickerPlace } from '../../bridge/channels/desktop'
import type { Folders } from '../platform'

/** What stands beside the list of files. */
export const pickerPlaces = ({ home, desktop, documents, downloads }: Folders): PickerPlace[] =>
  [
    { name: 'Home', path: home },
    { name: 'Desktop', path: desktop },
    { name: 'Documents', path: documents },
    { name: 'Downloads', path: downloads },
  ].filter(({ path }) => existsSync(path))

/**
 * `~/Notes` loses its first character and `/Notes` is joined to the home folder; `~other` stays as
 * it is and is taken from the working folder.
 */
const writtenOut = (path: string): string =>
  resolve(path === '~' || path.startsWith('~/') ? join(homedir(), path.slice(1)) : path)

/** What the system refuses, in words for whoever wants the folder. */
async function reaching<T>(folder: string, work: () => Promise<T>): Promise<T> {
  try {
    // Without `await` here a rejection would slip past the `catch`.
    return await work()
  } catch (problem) {
    const { code = '' } = Object(problem) as NodeJS.ErrnoException
    const refusal = {
      ENOENT: `There is no folder ${folder}.`,
      ENOTDIR: `${folder} is no folder.`,
      EEXIST: `${folder} is there already.`,
      EACCES: `You have no access to ${folder}.`,
      EPERM: `You have no access to ${folder}.`,
    }[code]
    throw refusal ? new ReadableError(refusal, { cause: problem }) : problem
  }
}

/** What the drawn file pickers ask about folders. */
export const folderQueries = {
  async list(path: string): Promise<FolderListing> {
    const place = writtenOut(path)
    // Links are followed first, so that the parent is that of the real folder.
    const folder = await reaching(place, () => realpath(place))
    const all = await reaching(place, () => readdir(folder))
    const names = all.filter((name) => !name.startsWith('.'))
    const entries = await Promise.all(
      names.map(async (name): Promise<FolderEntry[]> => {
        // A link that leads nowhere, or a file deleted since `readdir`, is left out instead of
        // failing the whole list.
        const facts = await stat(join(folder, name)).catch(() => null)
        if (!facts) return []
        return [{ name, folder: facts.isDirectory(), modified: facts.mtimeMs, size: facts.size }]
      }),
    )
    // The root is its own `dirname`, which is how the top is recognised.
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
    // Not recursive, so a missing parent and a name already taken are both refused.
    await reaching(folder, () => mkdir(folder))
    return folder
  },

  async look(path: string): Promise<'folder' | 'file' | null> {
    const facts = await stat(writtenOut(path)).catch(() => null)
    return facts && (facts.isDirectory() ? 'folder' : 'file')
  },
}
