import { constants } from 'node:fs'
import { chmod, mkdir, readdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { isWithin, movedPath } from '../../base/moved-path'
import { writeFileAtomic } from '../../system/atomic-file'
import { whileLocked } from '../../system/file-lock'
import { sha256 } from '../../system/hash'
import { nullIfMissing } from '../../system/null-if-missing'
import { soonOnDisk } from '../../system/on-disk'
import { stat, writeFile } from '../../system/quick-files'
import { quickStat } from '../../system/quick-stat'
import { readFile } from '../../system/read-file'
import { pathInside, seenInside } from '../inside'
import {
  HISTORY_LIMIT,
  type HistoryEntry,
  type HistoryEvent,
  type HistoryHeader,
  type VersionAt,
} from '../model/history'
import { isThere } from '../workspace-path'
import { beganAt, entryTime, oldestFirst } from './entry-id'
import { asListed, type EntryLog, parseLog } from './entry-log'
import { ENTRIES, MERGES, pruneHistory } from './prune'
import { hasKeptVersions, keepVersion, versionHashOf, versionIn } from './versions'

const HISTORY_FOLDER = 'history'
const LOG = '.jsonl'
/** File systems tell times less exactly than the clock. */
const CLOCK_MS = 2000

/**
 * Entries and kept versions on disk. It remembers nothing: the app, the tool and
 * the agent's hooks write the same folder at the same time.
 */
export class HistoryStore {
  constructor(
    readonly root: string,
    private readonly stateDir: () => Promise<string | null>,
    private readonly limit = HISTORY_LIMIT,
    /** Of all modules. */
    readonly recordFiles: readonly string[] = [],
  ) {}

  async dir(): Promise<string | null> {
    const state = await this.stateDir()
    return state && join(state, HISTORY_FOLDER)
  }

  protected async at(...parts: string[]): Promise<string> {
    const dir = await this.dir()
    if (!dir) throw new Error('Not a Workspace: there is no History')
    return join(dir, ...parts)
  }

  private logPath(id: string, folder = ENTRIES): Promise<string> {
    if (!/^[\w-]+$/.test(id)) throw new Error(`Invalid history entry: ${id}`)
    return this.at(folder, id + LOG)
  }

  /**
   * When an entry began, also one that was dropped. By the disk's own clock where that says it was earlier:
   * files go by that.
   */
  async beganOnDisk(id: string): Promise<number> {
    const log = await quickStat(await this.logPath(id))
    return Math.min(beganAt(id), log?.mtimeMs ?? Number.POSITIVE_INFINITY)
  }

  ids(since = 0): Promise<string[]> {
    return this.idsIn(ENTRIES, since)
  }

  private async idsIn(folder: string, since = 0): Promise<string[]> {
    const dir = await this.dir()
    const names = dir ? await readdir(join(dir, folder)).catch(() => []) : []
    return names
      .filter((name) => name.endsWith(LOG) && entryTime(name) >= since)
      .map((name) => name.slice(0, -LOG.length))
  }

  async list(since = 0): Promise<HistoryEntry[]> {
    const ids = oldestFirst(await this.ids(since)).reverse()
    const entries = await Promise.all(ids.map((id) => this.entry(id)))
    return entries.filter((entry) => entry !== null)
  }

  async listWithMerges(): Promise<HistoryEntry[]> {
    const listed = await this.list()
    const known = new Set(listed.map(({ id }) => id)) // one may be on its way
    const older = (await this.idsIn(MERGES)).filter((id) => !known.has(id))
    const logs = await Promise.all(older.map((id) => this.readLog(id, MERGES)))
    return [...listed, ...logs.flatMap((log) => (log ? asListed(log) : []))]
  }

  async entry(id: string): Promise<HistoryEntry | null> {
    const log = await this.readLog(id)
    return log && asListed(log)
  }

  async events(id: string): Promise<HistoryEvent[]> {
    const log = (await this.readLog(id)) ?? (await this.readLog(id, MERGES))
    return log?.events ?? []
  }

  async sizeOf(id: string): Promise<number> {
    return (await quickStat(await this.logPath(id)))?.size ?? 0
  }

  /** Of all entries that were written since an entry began: of others, nothing later can tell. */
  logsSince(id: string): Promise<EntryLog[]> {
    return this.logsWrittenSince(beganAt(id))
  }

  async lately(since: number): Promise<ReadonlyMap<string, VersionAt[]>> {
    const logs = await this.logsWrittenSince(since)
    const all = logs.flatMap(({ header, events }) =>
      events.map((event) => ({ event, header, at: Date.parse(event.at ?? header.at) })),
    )
    const seen = new Map<string, VersionAt[]>()
    for (const { event, header, at } of all.sort((a, b) => a.at - b.at)) {
      // A renamed Study's files take along what was in them.
      if ('from' in event)
        for (const [path, known] of [...seen]) {
          if (!isWithin(event.from, path)) continue
          seen.delete(path)
          seen.set(movedPath(path, event), known)
        }
      if (!('path' in event) || 'unmade' in event) continue
      const isWritten = 'after' in event
      const hash = isWritten ? event.after : event.before
      const version = { actor: header.actor, isWritten, hash, at }
      const known = seen.get(event.path)
      if (known) known.push(version)
      else seen.set(event.path, [version])
    }
    return seen
  }

  private async logsWrittenSince(time: number): Promise<EntryLog[]> {
    const began = time - CLOCK_MS
    const logs = await Promise.all(
      (await this.ids()).map(async (each) => {
        const file = await quickStat(await this.logPath(each))
        // Once a clock has been set back, entries are written before they seem to have begun.
        const isLate = file && Math.max(file.mtimeMs, entryTime(each)) >= began
        return isLate ? this.readLog(each) : null
      }),
    )
    return logs.filter((log) => log !== null)
  }

  /** Drops an entry that came to nothing. */
  async forget(id: string): Promise<void> {
    await rm(await this.logPath(id), { force: true })
  }

  protected async readLog(id: string, folder?: string): Promise<EntryLog | null> {
    if (!(await this.dir())) return null
    return parseLog(String(await readFile(await this.logPath(id, folder)).catch(() => '')))
  }

  /**
   * The log appears with its header in it, so that no other process can write
   * above it; one that is there already keeps its own.
   */
  protected async createLog(header: HistoryHeader): Promise<void> {
    const log = await this.logPath(header.id)
    await mkdir(await this.at(ENTRIES), { recursive: true, mode: 0o700 })
    await chmod(await this.at(), 0o700) // earlier versions left it open to everybody
    try {
      await writeFileAtomic(log, lineOf(header), { exclusive: true, mode: 0o600 })
    } catch (problem) {
      if ((problem as NodeJS.ErrnoException).code !== 'EEXIST') throw problem
    }
    // The researcher's change doesn't fail because old entries can't go.
    await pruneHistory(await this.at(), this.limit, header.id).catch(() => undefined)
  }

  /** Nobody else writes into the entry, or undoes it, while `work` runs. */
  async holding<T>(id: string, work: () => Promise<T>): Promise<T> {
    const state = await this.stateDir()
    return state ? whileLocked(join(state, 'locks', id), work) : work()
  }

  /**
   * Whole lines in one write. `torn`: the log may end in the middle of a line.
   * Gives false when enough later entries have dropped this one meanwhile.
   */
  protected async append(
    id: string,
    events: HistoryEvent[],
    torn: boolean,
    folder?: string,
  ): Promise<boolean> {
    const lines = (torn ? '\n' : '') + events.map(lineOf).join('')
    const flag = constants.O_WRONLY | constants.O_APPEND // and never a log without its header
    const log = await this.logPath(id, folder)
    if ((await writeFile(log, lines, { flag }).catch(nullIfMissing)) === null) return false
    soonOnDisk(log)
    return true
  }

  async markUndone(id: string, by: string): Promise<void> {
    const events = [{ undoneBy: by }]
    // The entry of the undoing itself may have pushed it out.
    if (!(await this.append(id, events, true))) await this.append(id, events, true, MERGES)
  }

  async blob(hash: string): Promise<Uint8Array> {
    const content = await readFile(versionIn(await this.at(), hash))
    if (sha256(content) !== hash) throw new Error(`Damaged version: ${hash}`)
    return content
  }

  async hashOf(path: string): Promise<string | null> {
    const { file, found } = await seenInside(this.root, path)
    if (!found?.isFile()) return null // reading a pipe never ends
    return versionHashOf(file, found.size).catch(() => null)
  }

  /**
   * The hash the content is kept under, null without a file, undefined when left out.
   * `written` holds what is yet to come to the path, unless it is there already.
   */
  protected async keep(
    path: string,
    force: boolean,
    written?: string,
  ): Promise<string | null | undefined> {
    const file = written ?? (await pathInside(this.root, path))
    const info = await stat(file).catch(nullIfMissing)
    if (!info) return null
    if (!info.isFile() || !(force || hasKeptVersions(path, info.size))) return undefined
    try {
      return await keepVersion(await this.at(), file, info.size)
    } catch (problem) {
      if (await isThere(file)) throw problem
      return null // it went just now
    }
  }
}

const lineOf = (value: HistoryHeader | HistoryEvent) => `${JSON.stringify(value)}\n`
