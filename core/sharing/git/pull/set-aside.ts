import { lstat, rename } from 'node:fs/promises'
import { extname } from 'node:path'
import { inGroups } from '../../../base/in-groups'
import { entryInside } from '../../../kernel/inside'
import { isThere } from '../../../kernel/workspace-path'
import { MEDIA_EXTENSIONS } from '../../../sessions/model/recording-formats'
import { sha256OfFile } from '../../../system/hash'
import { readFile } from '../../../system/read-file'
import { hasExtension } from '../keep-out'
import { isLfsPointer } from '../lfs'
import type { Repository } from '../repository'
import { treeChange } from './changed-files'

/**
 * Git takes an ignored file for worthless and writes a teammate's over it. A recording is
 * ignored until the team sends recordings, and may be the only one there is: it makes way
 * under another name. The result puts it back, where the team's is the same or hasn't come.
 */
export async function setAside(
  repo: Repository,
  from: string,
  to: string,
): Promise<() => Promise<void>> {
  const moved: { path: string; aside: string }[] = []
  const change = await treeChange(repo, from, to)
  const paths = change.files.flatMap(({ path, before }) => (before ? [] : [path]))
  const files = await inGroups(paths, (path) => entryInside(repo.root, path))
  const coming = new Set(files)
  for (const [at, file] of files.entries()) {
    if (!(await lstat(file).catch(() => null))?.isFile()) continue
    // One that some line takes back in isn't committed either, and has to make way all the same.
    const isKept = hasExtension(file, MEDIA_EXTENSIONS)
    if (!isKept && (await repo.git(['check-ignore', '-q', '--', paths[at]!])).code !== 0) continue
    const aside = await freeNameAside(file, coming)
    await rename(file, aside)
    moved.push({ path: file, aside })
  }
  return async () => {
    for (const { path, aside } of moved)
      if (!(await isThere(path)) || (await isSame(path, aside))) await rename(aside, path)
  }
}

/**
 * A name for a file that stays on this machine where the team has another of its name. Others' files
 * that made way elsewhere may be `coming` under just such a name.
 */
export async function freeNameAside(
  file: string,
  coming: ReadonlySet<string> = new Set(),
): Promise<string> {
  const extension = extname(file)
  const name = `${file.slice(0, file.length - extension.length)} (this Mac`
  for (let n = 1; ; n++) {
    const free = `${name}${n > 1 ? ` ${n}` : ''})${extension}`
    if (!coming.has(free) && !(await isThere(free))) return free
  }
}

async function isSame(theirs: string, own: string): Promise<boolean> {
  const { size } = await lstat(theirs)
  const pointer = (await isLfsPointer(theirs, size)) ? await readFile(theirs, 'utf8') : ''
  const hash = /^oid sha256:(\w+)$/m.exec(pointer)?.[1] ?? (await sha256OfFile(theirs))
  return hash === (await sha256OfFile(own))
}
