import { isLeftByPrograms } from '../../base/left-by-programs'
import { basename } from '../../base/text'
import { entryInside } from '../../kernel/inside'
import type { PersonalColumn } from '../../quant/model/dataset-import'
import { isDatasetFile } from '../../reading/model/formats'
import { sha256OfFile } from '../../system/hash'
import { quickLstat } from '../../system/quick-stat'
import type { WaitingTable } from '../model/git-sync'
import { LITERAL, type Repository } from './repository'
import { piecesOf } from './run-git'
import { SyncStopped } from './sync-stopped'

export interface TableOptions {
  /** What an import of a table would keep private; null when the table can't be read here. */
  privateColumns?(file: string): Promise<PersonalColumn[] | null>
  /** Tables that the researcher sends as they are, by what they hold. */
  sentAsTheyAre?: ReadonlySet<string>
}

/** What the app makes of a table once it was imported, and what scripts write. */
const IMPORTED =
  /^studies\/[^/]+\/(?:analyses\/|surveys\/[^/]+\/data\.csv$|sources\/[^/]+\/original\.|sessions\/[^/]+\/original-transcript\.)/

/**
 * Stops a Sync before a survey export goes out whole: nobody has said yet what is private in it. The
 * team has those that `base` has.
 */
export async function stopAtExports(
  repo: Repository,
  { base, changed }: { base: string; changed: readonly string[] },
  { privateColumns, sentAsTheyAre = new Set() }: TableOptions,
): Promise<void> {
  const tables = changed.filter(
    (path) => isDatasetFile(path) && !isLeftByPrograms(basename(path)) && !IMPORTED.test(path),
  )
  if (!privateColumns || tables.length === 0) return
  const listed = await repo.git(['ls-tree', '-z', '--name-only', base, '--', ...tables], {
    env: LITERAL,
  })
  const known = new Set(piecesOf(listed.out))
  const waiting: WaitingTable[] = []
  for (const path of tables) {
    if (known.has(path)) continue
    const file = await entryInside(repo.root, path)
    if (!(await quickLstat(file))?.isFile()) continue
    const hash = await sha256OfFile(file)
    if (sentAsTheyAre.has(hash)) continue
    const columns = await privateColumns(file)
    if (columns?.length !== 0) waiting.push({ path, hash, columns })
  }
  if (waiting.length === 0) return
  const paths = waiting.map(({ path }) => path).join(', ')
  const [are, them] =
    waiting.length > 1 ? ['are survey exports', 'them'] : ['is a survey export', 'it']
  const message = `${paths} ${are} that may hold names or addresses, and nobody has said yet what is private: nothing was sent. In the app's window, import ${them} or send ${them} as ${waiting.length > 1 ? 'they are' : 'it is'}.`
  throw new SyncStopped({ kind: 'exports', tables: waiting, message })
}
