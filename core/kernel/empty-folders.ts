import { readdir, rm, rmdir } from 'node:fs/promises'
import { join } from 'node:path'
import { isFolderNote } from '../base/left-by-programs'
import { dirname } from '../base/text'
import { pathInside } from './inside'

/**
 * Removes a folder that holds no file, then its parents as long as that is true
 * of them. Folders at the top of the Workspace stay. One that can't be read
 * counts as full, and nothing is ever removed with its content.
 */
export async function removeEmptyFolders(root: string, folder: string): Promise<void> {
  for (let path = folder; path.includes('/'); path = dirname(path)) {
    if (!(await removeIfEmpty(root, path))) return
  }
}

/** Gives whether the folder held no file and is gone. */
export async function removeIfEmpty(root: string, path: string): Promise<boolean> {
  const folder = await pathInside(root, path).catch(() => null)
  return folder !== null && (await isEmpty(folder)) && (await removeEmpty(folder))
}

async function isEmpty(folder: string): Promise<boolean> {
  try {
    for (const entry of await readdir(folder, { withFileTypes: true })) {
      if (entry.isDirectory() && (await isEmpty(join(folder, entry.name)))) continue
      if (entry.isFile() && isFolderNote(entry.name)) continue
      return false
    }
    return true
  } catch {
    return false
  }
}

async function removeEmpty(folder: string): Promise<boolean> {
  try {
    for (const entry of await readdir(folder, { withFileTypes: true })) {
      const inside = join(folder, entry.name)
      if (entry.isDirectory()) await removeEmpty(inside)
      else if (isFolderNote(entry.name)) await rm(inside)
    }
    await rmdir(folder)
    return true
  } catch {
    return false // somebody put something in meanwhile
  }
}
