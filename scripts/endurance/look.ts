import { readdir, readFile } from 'node:fs/promises'
import { basename, join, relative } from 'node:path'
import { openYaml } from '../../core/base/yaml'
import { isTempName } from '../../core/system/atomic-file'
import { sha256 } from '../../core/system/hash'
import { cutMarksIn, marksIn } from './marks'

async function filesIn(folder: string): Promise<string[]> {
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
  for (const file of await filesIn(join(root, 'studies')))
    for (const mark of marksIn((await textOf(file)) ?? ''))
      marks.set(mark, (marks.get(mark) ?? 0) + 1)
  return marks
}

/** Files that hold a half of something. */
export async function tornFiles(home: string): Promise<string[]> {
  const torn = async (file: string) => {
    const text = await textOf(file)
    if (text === null) return false
    if (text === '' || cutMarksIn(text).length > 0) return true
    return file.endsWith('.yaml') && openYaml(text) === null
  }
  const isTorn = async (file: string) => (await torn(file)) && relative(home, file)
  const research = await Promise.all((await filesIn(join(home, 'workspace'))).map(isTorn))
  const versions = (await filesIn(join(home, 'data'))).filter((file) => /\/blobs\//.test(file))
  const kept = versions.map(async (file) => {
    const content = await readFile(file).catch(() => null)
    return content && sha256(content) !== basename(file) && relative(home, file)
  })
  return [...research, ...(await Promise.all(kept))].filter((file) => typeof file === 'string')
}
