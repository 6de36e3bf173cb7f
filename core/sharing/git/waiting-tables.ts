import { rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { isLeftByPrograms } from '../../base/left-by-programs'
import { basename } from '../../base/text'
import { entryInside } from '../../kernel/inside'
import type { PersonalColumn } from '../../quant/model/dataset-import'
import { mayHoldTable } from '../../reading/model/formats'
import { OWN_TABLE } from '../../records/model/paths'
import { sha256, sha256OfFile } from '../../system/hash'
import { quickLstat } from '../../system/quick-stat'
import { temporaryFolderFor } from '../../system/temporary-folders'
import { canBeImported, type WaitingTable } from '../model/git-sync'
import { leaveOut } from './imported-exports'
import type { FileVersion } from './private/whole-files'
import { readBlobs } from './read-blobs'
import type { Repository } from './repository'
import { SyncStopped } from './sync-stopped'
import { filesIn } from './versions-between'

export interface TableOptions {
  /** What an import of a table would keep private; null when the table can't be read here. */
  privateColumns?(file: string): Promise<PersonalColumn[] | null>
  /** Tables that the researcher sends as they are, by what they hold. */
  sentAsTheyAre?: ReadonlySet<string>
  /** The same of those that were imported: the team has what isn't private in them. */
  imported?: ReadonlySet<string>
}

export const mayBeTable = (path: string): boolean =>
  mayHoldTable(path) && !isLeftByPrograms(basename(path)) && !OWN_TABLE.test(path)

/**
 * Stops a Sync before a survey export goes out whole: nobody has said yet what is private in it. The
 * team has those that `base` has.
 */
export async function stopAtExports(
  repo: Repository,
  { base, changed }: { base: string; changed: readonly string[] },
  { privateColumns, sentAsTheyAre = new Set(), imported = new Set() }: TableOptions,
): Promise<void> {
  const tables = changed.filter(mayBeTable)
  if (!privateColumns || tables.length === 0) return
  const known = await filesIn(repo, base, tables)
  const waiting: WaitingTable[] = []
  for (const path of tables) {
    if (known.has(path)) continue
    const file = await entryInside(repo.root, path)
    if (!(await quickLstat(file))?.isFile()) continue
    const hash = await sha256OfFile(file)
    if (sentAsTheyAre.has(hash)) continue
    const columns = await privateColumns(file)
    if (columns?.length === 0) continue
    const table = { path, hash, columns }
    // Nobody has what stands on its further sheets.
    if (imported.has(hash) && canBeImported(table)) await leaveOut(repo, path)
    else waiting.push(table)
  }
  if (waiting.length === 0) return
  const paths = waiting.map(({ path }) => path).join(', ')
  const isOne = waiting.length === 1
  const [are, them, asTheyAre] = isOne
    ? ['is a survey export', 'it', 'it is']
    : ['are survey exports', 'them', 'they are']
  const ways = waiting.every(canBeImported)
    ? `import ${them} or send ${them} as ${asTheyAre}`
    : `send ${them} as ${asTheyAre}, or take ${them} out of the Workspace`
  const message = `${paths} ${are} that may hold names or addresses, and nobody has said yet what is private: nothing was sent. In the app's window, ${ways}.`
  throw new SyncStopped({ kind: 'exports', tables: waiting, message })
}

/**
 * Whether one of these earlier versions is an export that was imported or deleted since: an agent commits
 * all there is, and the whole export would go along in the history.
 */
export async function holdsExport(
  repo: Repository,
  versions: readonly FileVersion[],
  { privateColumns, sentAsTheyAre = new Set() }: TableOptions,
): Promise<boolean> {
  if (!privateColumns) return false
  for (const { path, id } of versions) {
    if (!mayBeTable(path)) continue
    const content = (await readBlobs(repo, [id])).get(id)
    if (!content || sentAsTheyAre.has(sha256(content))) continue
    const folder = await temporaryFolderFor('export')
    try {
      const file = join(folder, basename(path))
      await writeFile(file, content)
      if ((await privateColumns(file))?.length !== 0) return true
    } finally {
      await rm(folder, { recursive: true, force: true })
    }
  }
  return false
}
