import { basename, extensionOf } from '../../base/text'
import { type Mapping, readMapping } from '../../base/yaml'
import { filesBelow } from '../../kernel/file-tree'
import { readInside } from '../../kernel/inside'
import { MEDIA_EXTENSIONS } from '../../sessions/model/recording-formats'
import { SESSION_FILE } from '../../sessions/model/session'
import { sessionFoldersIn, withoutFile } from '../lost-folders'
import type { LeftSession } from '../model/left-recordings'
import { deletedByTeam } from './deleted-sessions'
import { recordKey } from './pull/record-folders'
import type { Repository } from './repository'

/**
 * Somebody withdrew, and Ben deleted their Session. Its recording stays with Ana, who had it on her Mac
 * alone, and would now be a Session without a name. Other folders without a `session.yaml` are
 * Sessions, so who deleted it is asked and not inferred.
 */
export async function leftSessions(
  repo: Repository,
  folders: readonly string[],
): Promise<LeftSession[]> {
  const { root } = repo
  const held: { folder: string; files: string[]; recordings: string[] }[] = []
  for (const folder of await withoutFile(root, folders, SESSION_FILE)) {
    const files = await filesBelow(root, folder)
    const recordings = files.filter((file) => MEDIA_EXTENSIONS.includes(extensionOf(file).slice(1)))
    if (recordings.length > 0) held.push({ folder, files, recordings })
  }
  if (held.length === 0) return []
  const deleted = await deletedByTeam(
    repo,
    held.map(({ folder }) => folder),
  )
  if (deleted.size === 0) return []
  const sessions = await sessionsThere(root)
  const left: LeftSession[] = []
  for (const { folder, files, recordings } of held) {
    const session = deleted.get(folder)
    if (!session) continue
    const meta = readMapping(session.text)
    const record = recordKey(meta)
    const alike = [...sessions].filter(([, other]) => record && recordKey(other) === record)
    // One that was moved is gone from its old place, too. Scripts import several at one time: there, ids count.
    const before = alike.length > 0 ? await session.beside(`${meta.imported ?? ''}`) : []
    const isMoved = ([other, { id }]: [string, Mapping]) =>
      !before.includes(other) && (before.length === 1 || id === meta.id)
    if (alike.some(isMoved)) continue
    const name = typeof meta.name === 'string' && meta.name.trim()
    const isUsed = files.some((file) => /\.(ya?ml|md)$/i.test(file))
    left.push({ folder, name: name || basename(folder), by: session.by, recordings, isUsed })
  }
  return left
}

async function sessionsThere(root: string): Promise<Map<string, Mapping>> {
  const sessions = (await sessionFoldersIn(root)).map(async (folder) => {
    const text = await readInside(root, `${folder}/${SESSION_FILE}`, 'utf8').catch(() => '')
    return [folder, readMapping(text)] as const
  })
  return new Map(await Promise.all(sessions))
}

/** What is left here of Sessions that teammates deleted: it goes to nobody. */
export async function leftByTeam(repo: Repository): Promise<string[]> {
  const left = await leftSessions(repo, await sessionFoldersIn(repo.root))
  return left.flatMap(({ recordings }) => recordings)
}
