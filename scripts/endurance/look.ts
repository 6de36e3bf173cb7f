/*
 * Reads a folder from the disk and tells which marks are in it and which files are damaged. The
 * checks of whole files share filesThat, which runs one test on each file and gives paths relative
 * to the folder. Programs may be writing meanwhile, so what can't be read is passed over instead
 * of ending the check.
 */
import { readdir, readFile } from 'node:fs/promises'
import { basename, join, relative } from 'node:path'
import { inGroups } from '../../core/base/in-groups'
import { openYaml } from '../../core/base/yaml'
import { isTempName } from '../../core/system/atomic-file'
import { sha256 } from '../../core/system/hash'
import { cutMarksIn, marksIn } from './marks'

async function filesIn(folder: string): Promise<string[]> {
  // A folder that isn't there counts as empty.
  const entries = await readdir(folder, { withFileTypes: true, recursive: true }).catch(() => [])
  return entries
    .filter((entry) => entry.isFile() && !isTempName(entry.name) && !entry.name.endsWith('.swp'))
    .map((entry) => join(entry.parentPath, entry.name))
}

/** A file may be renamed or go while it is looked at. */
const textOf = (file: string) => readFile(file, 'utf8').catch(() => null)

/** How often each mark is in the Workspace. */
export async function marksOf(root: string): Promise<Map<string, number>> {
  const marks = new Map<string, number>()
  const folders = ['studies', 'codebook'].map((folder) => filesIn(join(root, folder)))
  for (const file of (await Promise.all(folders)).flat())
    for (const mark of marksIn((await textOf(file)) ?? ''))
      marks.set(mark, (marks.get(mark) ?? 0) + 1)
  return marks
}

async function isTorn(root: string, file: string): Promise<boolean> {
  if (relative(root, file).startsWith('.git/')) return false
  const text = await textOf(file)
  if (text === null) return false
  // An empty file is torn, while one that has gone is not.
  if (text === '' || cutMarksIn(text).length > 0) return true
  return file.endsWith('.yaml') && openYaml(text) === null
}

/** Research files that hold a half of something. */
export const tornFiles = (root: string): Promise<string[]> =>
  filesThat(root, (file) => isTorn(root, file))

/**
 * Takes all that isn't torn, so files in .git and those that went meanwhile are among them.
 */
export const wholeFiles = (root: string): Promise<string[]> =>
  filesThat(root, async (file) => !(await isTorn(root, file)))

/** Versions in the History that aren't what their name says. */
export const tornVersions = (data: string): Promise<string[]> =>
  filesThat(data, async (file) => {
    // Read as bytes, since the hash is of the content as stored. Files outside a blobs folder pass
    // without being read.
    const content = /\/blobs\//.test(file) ? await readFile(file).catch(() => null) : null
    return content !== null && sha256(content) !== basename(file)
  })

async function filesThat(folder: string, test: (file: string) => Promise<boolean>) {
  const files = await filesIn(folder)
  const isOne = await inGroups(files, test)
  // The answers are matched by place, so they must come in the order of the files.
  return files.filter((_, place) => isOne[place]).map((file) => relative(folder, file))
}
