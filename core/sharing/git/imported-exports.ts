import { mkdir } from 'node:fs/promises'
import { dirname, resolve } from 'node:path'
import { entryInside } from '../../kernel/inside'
import { sha256OfFile } from '../../system/hash'
import {
  encoded,
  ensureBlock,
  gitFileLines,
  ignoreLine,
  readGitFile,
  writeGitFile,
} from './git-blocks'
import { orFail } from './pull/changed-files'
import { LITERAL, type Repository } from './repository'

const HEADER = '# Quillmoor: imported survey exports stay on this computer'

/** Git's own list for this clone: in `.gitignore`, the names of these files would go out. */
async function listHere(repo: Repository): Promise<{ file: string; prefix: string }> {
  const asked = ['rev-parse', '--git-path', 'info/exclude', '--show-prefix']
  const [file = '', prefix = ''] = (await orFail(repo.git(asked))).out.split('\n')
  return { file: resolve(repo.root, file), prefix }
}

/** Keeps an export that was imported out of git, and where it is. */
export async function leaveOut(repo: Repository, path: string): Promise<void> {
  const { file, prefix } = await listHere(repo)
  await mkdir(dirname(file), { recursive: true })
  await ensureBlock(file, HEADER, [ignoreLine(prefix + path)])
  await repo.must(['rm', '-q', '--cached', '--ignore-unmatch', '--', path], LITERAL)
}

/**
 * Lets files go out again that hold something else by now: somebody took the names out of one, and
 * expects their team to get it.
 */
export async function lookAgain(repo: Repository, imported: ReadonlySet<string>): Promise<void> {
  const { file, prefix } = await listHere(repo)
  const lines = gitFileLines(await readGitFile(file))
  const start = lines.indexOf(encoded(HEADER)) + 1
  if (start === 0) return
  const length = lines.slice(start).findIndex((line) => !line.startsWith('/'))
  const changed = new Set<string>()
  for (const line of lines.slice(start, length < 0 ? undefined : start + length)) {
    const path = Buffer.from(line.slice(1), 'latin1').toString().replace(/\\(.)/g, '$1')
    if (!path.startsWith(prefix)) continue // another Workspace's
    const place = await entryInside(repo.root, path.slice(prefix.length))
    const hash = await sha256OfFile(place).catch(() => null)
    if (hash && !imported.has(hash)) changed.add(line)
  }
  if (changed.size > 0)
    await writeGitFile(file, lines.filter((line) => !changed.has(line)).join('\n'))
}
