import type { Stats } from 'node:fs'
import { mkdir, rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { setImmediate as aside } from 'node:timers/promises'
import {
  DatabaseSync,
  type DatabaseSyncInstance,
  type StatementSyncInstance,
} from '@photostructure/sqlite'
import { DiskFullError } from '../system/atomic-file'
import { contentOf } from '../system/read-file'
import { type Seen, seenInside } from './inside'
import type { Indexer, Module } from './model/module'
import type { IndexEntity, ModuleRegistry } from './model/workspace'

/** In the state folder; it can always be rebuilt from the files. */
const INDEX_FILE = 'index/index.sqlite'
const KERNEL_VERSION = 1
const MAX_INDEXED_BYTES = 5 * 1024 * 1024
/** Another copy of the app may be writing. */
const BUSY_MS = 2000
/** Files looked at together: most haven't changed since the last opening. */
const LOOK_AHEAD = 128

type Value = string | number | null
type Row = Record<string, Value>
type FileRow = { path: string; size: number; mtime: number }
/** A change of the database, as part of a transaction. */
type Step = () => void
type IndexedModule = Module & { indexer: Indexer }

export interface LocalIndex {
  /** Brings the index in line with the Workspace's whole list of files. */
  rebuild(
    files: readonly string[],
    onProgress?: (done: number, total: number) => void,
  ): Promise<void>
  update(path: string): Promise<void>
  /** Forgets a file, or all that was in a folder. */
  forgetUnder(path: string): void
  entity(id: string): IndexEntity | null
  entities(type?: string): IndexEntity[]
  /** `where` is SQL written by the module itself; values go into `params`. */
  rows(
    module: string,
    table: string,
    where?: string,
    params?: readonly Value[],
  ): Record<string, unknown>[]
  close(): void
}

const isIndexed = (module: Module): module is IndexedModule => module.indexer !== undefined

const tableName = (module: string, table: string): string =>
  `${module}_${table}`.replace(/[^A-Za-z0-9_]/g, '_')

const quoted = (name: string): string => `"${name.replaceAll('"', '""')}"`

/** Changes whenever stored rows might not be what the modules would store now. */
const schemaSignature = (modules: readonly IndexedModule[]): string =>
  [
    `kernel@${KERNEL_VERSION}`,
    ...modules.map(
      ({ id, indexer }) => `${id}@${indexer.version}:${JSON.stringify(indexer.tables)}`,
    ),
  ].join('|')

const SQLITE_BUSY = 5
const SQLITE_FULL = 13

/** Opens the database; one that is damaged, or isn't one, starts anew. */
async function openDatabase(
  file: string,
  signature: string,
  tables: string,
): Promise<DatabaseSyncInstance> {
  await mkdir(dirname(file), { recursive: true })
  try {
    return connect(file, signature, tables)
  } catch (problem) {
    const code = ((problem as { errcode?: number }).errcode ?? 0) & 0xff
    if (code === SQLITE_FULL) throw new DiskFullError(problem)
    if (code === SQLITE_BUSY) throw problem
  }
  for (const suffix of ['', '-wal', '-shm']) await rm(file + suffix, { force: true })
  return connect(file, signature, tables)
}

function connect(file: string, signature: string, tables: string): DatabaseSyncInstance {
  const database = new DatabaseSync(file, { timeout: BUSY_MS })
  const isCurrent = () => {
    const meta = "SELECT name FROM sqlite_master WHERE name = 'meta'"
    if (!database.prepare(meta).get()) return false
    const stored = database.prepare("SELECT value FROM meta WHERE key = 'signature'").get()
    return (stored as { value?: string } | undefined)?.value === signature
  }
  try {
    database.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL')
    // A database that is as it should be opens without a write, on a full disk too.
    if (isCurrent()) return database
    database.exec('BEGIN IMMEDIATE')
    // Another copy of the app may have been faster.
    if (!isCurrent()) {
      const old = database.prepare("SELECT name FROM sqlite_master WHERE type = 'table'").all()
      for (const { name } of old as { name: string }[]) database.exec(`DROP TABLE ${quoted(name)}`)
      database.exec(tables)
      database.prepare("INSERT INTO meta VALUES ('signature', ?)").run(signature)
    }
    database.exec('COMMIT')
    return database
  } catch (problem) {
    database.close()
    throw problem
  }
}

/** Knows which file declares which ID, and the modules' own tables. One call at a time. */
export async function openLocalIndex(
  root: string,
  stateDir: string,
  registry: ModuleRegistry,
): Promise<LocalIndex> {
  const modules = registry.modules.filter(isIndexed)
  const moduleTables = modules.flatMap(({ id, indexer }) =>
    Object.entries(indexer.tables).map(([table, columns]) => ({
      name: tableName(id, table),
      columns,
    })),
  )
  const tables = `
    CREATE TABLE meta (key TEXT PRIMARY KEY, value TEXT);
    CREATE TABLE files (path TEXT PRIMARY KEY, size INTEGER, mtime REAL);
    CREATE TABLE entities (id TEXT PRIMARY KEY, type TEXT NOT NULL, source TEXT NOT NULL, label TEXT);
    CREATE INDEX entities_source ON entities (source);
    ${moduleTables
      .map(
        ({ name, columns }) => `
          CREATE TABLE ${name} (source TEXT NOT NULL, ${columns});
          CREATE INDEX ${name}_source ON ${name} (source);`,
      )
      .join('')}
  `
  const file = join(stateDir, INDEX_FILE)
  const database = await openDatabase(file, schemaSignature(modules), tables)

  const statements = new Map<string, StatementSyncInstance>()
  const prepared = (sql: string) => {
    const statement = statements.get(sql) ?? database.prepare(sql)
    statements.set(sql, statement)
    return statement
  }
  const run = (sql: string, ...values: Value[]) => void prepared(sql).run(...values)
  const all = <T>(sql: string, ...values: Value[]) => prepared(sql).all(...values) as T[]

  /** All of the steps or none. */
  function transaction(steps: readonly Step[]): void {
    if (steps.length === 0) return
    run('BEGIN IMMEDIATE')
    try {
      for (const step of steps) step()
      run('COMMIT')
    } catch (problem) {
      if (database.isTransaction) run('ROLLBACK')
      throw problem
    }
  }

  function forgetRecords(path: string): void {
    run('DELETE FROM entities WHERE source = ?', path)
    for (const { name } of moduleTables) run(`DELETE FROM ${name} WHERE source = ?`, path)
  }

  function forget(path: string): void {
    forgetRecords(path)
    run('DELETE FROM files WHERE path = ?', path)
  }

  function forgetUnder(path: string): void {
    const below = `${path.replace(/[\\%_]/g, '\\$&')}/%`
    const sql = "SELECT path FROM files WHERE path = ? OR path LIKE ? ESCAPE '\\'"
    for (const file of all<{ path: string }>(sql, path, below)) forget(file.path)
  }

  function insertRow(table: string, source: string, values: Row): void {
    const columns = ['source', ...Object.keys(values)].map(quoted).join(', ')
    const places = Array(Object.keys(values).length + 1)
      .fill('?')
      .join(', ')
    run(`INSERT INTO ${table} (${columns}) VALUES (${places})`, source, ...Object.values(values))
  }

  /** What the modules find in a file. */
  async function recordsOf(path: string, file: string, found: Stats): Promise<Step[]> {
    const matching = modules.filter(({ indexer }) => indexer.matches(path))
    if (matching.length === 0 || found.size > MAX_INDEXED_BYTES) return []
    const text = await contentOf(file, found).then(String, () => null)
    const writes: Step[] = []
    if (text === null) return writes
    for (const { id: module, indexer } of matching) {
      try {
        await indexer.index({
          path,
          text,
          entity(id, type, label = null) {
            const sql = 'INSERT OR REPLACE INTO entities VALUES (?, ?, ?, ?)'
            writes.push(() => run(sql, id, type, path, label))
          },
          row(table, values) {
            if (!Object.hasOwn(indexer.tables, table)) {
              throw new Error(`${module} has no index table ${table}`)
            }
            writes.push(() => insertRow(tableName(module, table), path, values))
          },
        })
      } catch {
        // A malformed file; what it gave so far counts.
      }
    }
    return writes
  }

  const look = (path: string): Promise<Seen> =>
    seenInside(root, path).catch(() => ({ file: '', found: null }))

  /** Takes a file in anew; null when it is as `known`. */
  async function taking(
    path: string,
    { file, found }: Seen,
    known?: FileRow,
  ): Promise<Step | null> {
    if (!found) return () => forgetUnder(path)
    const { size, mtimeMs } = found
    if (!found.isFile() || (known?.size === size && known.mtime === mtimeMs)) return null
    const writes = await recordsOf(path, file, found)
    return () => {
      if (known) forgetRecords(path)
      for (const write of writes) write()
      run('INSERT OR REPLACE INTO files VALUES (?, ?, ?)', path, size, mtimeMs)
    }
  }

  return {
    async rebuild(files, onProgress) {
      const known = new Map(all<FileRow>('SELECT * FROM files').map((row) => [row.path, row]))
      const listed = new Set(files)
      const gone = [...known.keys()].filter((path) => !listed.has(path))
      transaction(gone.map((path) => () => forget(path)))
      let failure: { problem: unknown } | undefined
      for (let start = 0; start < files.length; start += LOOK_AHEAD) {
        const next = files.slice(start, start + LOOK_AHEAD)
        const looks = await Promise.all(next.map(look))
        const steps: Step[] = []
        for (const [offset, path] of next.entries()) {
          const step = await taking(path, looks[offset]!, known.get(path))
          if (step) steps.push(step)
        }
        try {
          transaction(steps)
        } catch {
          // One file that can't be stored mustn't leave the rest unindexed.
          for (const step of steps) {
            try {
              transaction([step])
            } catch (problem) {
              failure ??= { problem }
            }
          }
        }
        onProgress?.(start + next.length, files.length)
        await aside()
      }
      if (failure) throw failure.problem
    },
    async update(path) {
      const [known] = all<FileRow>('SELECT * FROM files WHERE path = ?', path)
      const step = await taking(path, await look(path), known)
      if (step) transaction([step])
    },
    forgetUnder: (path) => transaction([() => forgetUnder(path)]),
    entity: (id) => all<IndexEntity>(`${SELECT_ENTITY} WHERE id = ?`, id)[0] ?? null,
    entities: (type) =>
      type === undefined
        ? all<IndexEntity>(`${SELECT_ENTITY} ORDER BY id`)
        : all<IndexEntity>(`${SELECT_ENTITY} WHERE type = ? ORDER BY id`, type),
    rows(module, table, where = '1 = 1', params = []) {
      const declared = modules.find(({ id }) => id === module)?.indexer.tables ?? {}
      if (!Object.hasOwn(declared, table)) {
        throw new Error(`Unknown index table: ${module}.${table}`)
      }
      return all(`SELECT * FROM ${tableName(module, table)} WHERE ${where}`, ...params)
    },
    close: () => database.close(),
  }
}

const SELECT_ENTITY = 'SELECT id, type, source AS path, label FROM entities'
