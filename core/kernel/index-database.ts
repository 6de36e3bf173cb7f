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
/** Locked by the one program that has the index open. */
const IN_USE_FILE = 'index/in-use'
const KERNEL_VERSION = 1
const MAX_INDEXED_BYTES = 5 * 1024 * 1024
/** A copy of the app that is just closing lets go within this time. */
const BUSY_MS = 200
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
const codeOf = (problem: unknown): number => ((problem as { errcode?: number }).errcode ?? 0) & 0xff

interface OpenDatabase {
  database: DatabaseSyncInstance
  close(): void
}

/**
 * Opens the database for this program alone. Two that started together after a power cut would each
 * repair it, wait for the other at every file, or take away what the other had just begun: a second
 * copy of the app keeps its index in memory.
 */
async function openDatabase(
  stateDir: string,
  signature: string,
  tables: string,
): Promise<OpenDatabase> {
  const file = join(stateDir, INDEX_FILE)
  await mkdir(dirname(file), { recursive: true })
  const letGo = takeForUse(join(stateDir, IN_USE_FILE))
  try {
    const database = await (letGo
      ? openFile(file, signature, tables)
      : connect(':memory:', signature, tables))
    return {
      database,
      close() {
        database.close()
        letGo?.()
      },
    }
  } catch (problem) {
    letGo?.()
    throw problem
  }
}

/** The system lets go of such a lock when its program ends, however it ends. */
function takeForUse(file: string): (() => void) | null {
  const lock = new DatabaseSync(file, { timeout: BUSY_MS })
  try {
    lock.exec('BEGIN EXCLUSIVE')
    return () => lock.close()
  } catch {
    lock.close()
    return null
  }
}

/** One that is damaged, or isn't a database, starts anew; one that another tool holds is left alone. */
async function openFile(
  file: string,
  signature: string,
  tables: string,
): Promise<DatabaseSyncInstance> {
  try {
    return connect(file, signature, tables)
  } catch (problem) {
    if (codeOf(problem) === SQLITE_FULL) throw new DiskFullError(problem)
    if (codeOf(problem) === SQLITE_BUSY) return connect(':memory:', signature, tables)
  }
  for (const suffix of ['', '-wal', '-shm']) await rm(file + suffix, { force: true })
  return connect(file, signature, tables)
}

function connect(file: string, signature: string, tables: string): DatabaseSyncInstance {
  const database = new DatabaseSync(file, { timeout: BUSY_MS })
  // A prepared statement would keep the file open after `close`, until it is collected: that would
  // then take away what stands beside the database that came in its place.
  const found: unknown[] = []
  database.function('found', (value: unknown) => found.push(value))
  const read = (sql: string) => {
    found.length = 0
    database.exec(sql)
    return [...found]
  }
  const isCurrent = () =>
    read("SELECT found(name) FROM sqlite_master WHERE name = 'meta'").length > 0 &&
    read("SELECT found(value) FROM meta WHERE key = 'signature'")[0] === signature
  try {
    database.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL')
    // A database that is as it should be opens without a write, on a full disk too.
    if (isCurrent()) return database
    database.exec('BEGIN IMMEDIATE')
    for (const name of read("SELECT found(name) FROM sqlite_master WHERE type = 'table'"))
      database.exec(`DROP TABLE ${quoted(String(name))}`)
    database.exec(tables)
    database.exec(`INSERT INTO meta VALUES ('signature', '${signature.replaceAll("'", "''")}')`)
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
  const { database, close } = await openDatabase(stateDir, schemaSignature(modules), tables)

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
        } catch (problem) {
          if (codeOf(problem) === SQLITE_BUSY) throw problem // each file would wait as long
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
    close,
  }
}

const SELECT_ENTITY = 'SELECT id, type, source AS path, label FROM entities'
