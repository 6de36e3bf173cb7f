import { AsyncLocalStorage } from 'node:async_hooks'
import { appendFile, mkdir, readdir, readFile, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { now } from '../../base/time'
import { writeFileAtomic } from '../../system/atomic-file'
import { sha256OfFile } from '../../system/hash'
import type {
  ActionRequest,
  AgentRun,
  History,
  HistoryEntry,
  HistoryEvent,
  HistoryHeader,
  HistoryMove,
} from '../model/history'
import { agentRequestOpen, agentRun, endAgentRun, latestAgentRun } from './agent-runs'
import { entryTime, newEntryId } from './entry-id'
import { type EntryLog, isWithin, parseLog, summarise } from './entry-log'
import { editLabel, renameLabel } from './labels'
import { pruneHistory } from './prune'
import { isKept, keepVersion, versionIn } from './versions'

export const HISTORY_FOLDER = 'history'
export const HISTORY_LIMIT = 200
const LOG = '.jsonl'

/** What is under way between `action`'s start and the end of all that it started. */
interface OpenAction {
  header: HistoryHeader
  /**
   * Whether a path's version before the action is known to the entry. A second
   * writer of the path waits here, so that it can't overtake the keeping.
   */
  touched: Map<string, Promise<boolean>>
  /** Settled once the entry's log stands with its header; null before the first event. */
  log: Promise<void> | null
  /** A write to the log may have ended in the middle of a line. */
  torn: boolean
}

/** Only what belongs to the researcher; the app's own folder and git's have no versions. */
export const recordable = (path: string): boolean =>
  path !== '' && !/^\.quillmoor(\/|$)/.test(path) && !path.split('/').includes('.git')

/** Both names stand for other files now, whose versions are yet to be kept. */
function forgetMoved(action: OpenAction, { from, to }: HistoryMove): void {
  for (const path of action.touched.keys())
    if (isWithin(from, path) || isWithin(to, path)) action.touched.delete(path)
}

/**
 * Every change to the Workspace's files, one entry per action. It keeps nothing
 * in memory but open actions: the app, the tool and the agent's hooks write the
 * same folder at the same time.
 */
export class UndoHistory implements History {
  private readonly open = new AsyncLocalStorage<OpenAction>()

  constructor(
    private readonly root: string,
    private readonly stateDir: () => Promise<string | null>,
    private readonly limit = HISTORY_LIMIT,
  ) {}

  async dir(): Promise<string | null> {
    const state = await this.stateDir()
    return state && join(state, HISTORY_FOLDER)
  }

  private async at(...parts: string[]): Promise<string> {
    const dir = await this.dir()
    if (!dir) throw new Error('Not a Workspace: there is no History')
    return join(dir, ...parts)
  }

  private logPath(id: string): Promise<string> {
    if (!/^[\w-]+$/.test(id)) throw new Error(`Invalid history entry: ${id}`)
    return this.at('entries', id + LOG)
  }

  // Reading

  async ids(since = 0): Promise<string[]> {
    const dir = await this.dir()
    const names = dir ? await readdir(join(dir, 'entries')).catch(() => []) : []
    return names
      .filter((name) => name.endsWith(LOG) && entryTime(name) >= since)
      .map((name) => name.slice(0, -LOG.length))
  }

  async list(since = 0): Promise<HistoryEntry[]> {
    const ids = (await this.ids(since)).sort().reverse()
    const entries = await Promise.all(ids.map((id) => this.entry(id)))
    return entries.filter((entry) => entry !== null)
  }

  async entry(id: string): Promise<HistoryEntry | null> {
    const log = await this.readLog(id)
    return log && summarise(log)
  }

  async events(id: string): Promise<HistoryEvent[]> {
    return (await this.readLog(id))?.events ?? []
  }

  private async readLog(id: string): Promise<EntryLog | null> {
    if (!(await this.dir())) return null
    return parseLog(await readFile(await this.logPath(id), 'utf8').catch(() => ''))
  }

  async blob(hash: string): Promise<Uint8Array> {
    return readFile(versionIn(await this.at(), hash))
  }

  hashOf(path: string): Promise<string | null> {
    return sha256OfFile(join(this.root, path)).catch(() => null)
  }

  // Actions

  currentId(): string | undefined {
    return this.open.getStore()?.header.id
  }

  async action<T>(request: ActionRequest, work: () => T | Promise<T>): Promise<T> {
    if (this.open.getStore()) return work()
    return this.open.run(await this.openAction(request), work)
  }

  async within<T>(label: string, work: () => T | Promise<T>): Promise<T> {
    return this.action({ actor: 'you', label }, work)
  }

  private async openAction(request: ActionRequest): Promise<OpenAction> {
    const { id = newEntryId(), actor, label, undoes, run } = request
    const action: OpenAction = {
      header: { id, at: now(), actor, label, ...(undoes && { undoes }), ...(run && { run }) },
      touched: new Map(),
      log: null,
      torn: false,
    }
    const log = request.id ? await this.readLog(id) : null
    if (log) {
      action.header = log.header
      action.log = Promise.resolve()
      action.torn = true // another process may have been killed while it wrote
      for (const event of log.events) {
        if ('before' in event) action.touched.set(event.path, Promise.resolve(true))
        else if ('from' in event) forgetMoved(action, event)
      }
    }
    return action
  }

  // Recording

  async before(path: string, force = false): Promise<void> {
    if (!recordable(path) || !(await this.dir())) return
    await this.within(editLabel(path), async () => {
      const action = this.open.getStore()!
      const earlier = action.touched.get(path)
      const touched = earlier ?? this.recordBefore(action, path, force)
      action.touched.set(path, touched)
      try {
        await touched
      } catch (problem) {
        action.touched.delete(path) // so that another try keeps it
        throw problem
      }
    })
  }

  private async recordBefore(action: OpenAction, path: string, force: boolean): Promise<boolean> {
    const before = await this.keep(path, force)
    if (before === undefined) return false
    await this.append(action, { path, before })
    return true
  }

  async after(path: string): Promise<void> {
    const action = this.open.getStore()
    if (!action || !(await action.touched.get(path))) return
    const after = await this.keep(path)
    if (after !== undefined) await this.append(action, { path, after })
  }

  async change<T>(
    paths: string | string[],
    work: () => T | Promise<T>,
    { force = false }: { force?: boolean } = {},
  ): Promise<T> {
    const recorded = [paths].flat().filter(recordable)
    if (recorded.length === 0) return work()
    return this.within(editLabel(recorded[0]!), async () => {
      for (const path of recorded) await this.before(path, force)
      const result = await work()
      for (const path of recorded) await this.after(path)
      return result
    })
  }

  async moved(from: string, to: string): Promise<void> {
    if (!recordable(from) || !recordable(to) || !(await this.dir())) return
    await this.within(renameLabel(from), async () => {
      const action = this.open.getStore()!
      await this.append(action, { from, to })
      forgetMoved(action, { from, to })
    })
  }

  async markUndone(id: string, by: string): Promise<void> {
    await appendFile(await this.logPath(id), `\n${JSON.stringify({ undoneBy: by })}\n`)
  }

  /** The hash the content is kept under, null without a file, undefined when left out. */
  private async keep(path: string, force = false): Promise<string | null | undefined> {
    const file = join(this.root, path)
    const info = await stat(file).catch((problem: NodeJS.ErrnoException) => {
      if (problem.code === 'ENOENT' || problem.code === 'ENOTDIR') return null
      throw problem
    })
    if (!info) return null
    if (!info.isFile() || !(force || isKept(path, info.size))) return undefined
    return keepVersion(await this.at('blobs'), file, info.size)
  }

  private async append(action: OpenAction, event: HistoryEvent): Promise<void> {
    const log = await this.logPath(action.header.id)
    action.log ??= this.createLog(log, action.header)
    try {
      await action.log
    } catch (problem) {
      action.log = null
      throw problem
    }
    const line = `${action.torn ? '\n' : ''}${JSON.stringify(event)}\n`
    action.torn = true
    await appendFile(log, line)
    action.torn = false
  }

  /** The log appears with its header in it, so no other process can write above it. */
  private async createLog(log: string, header: HistoryHeader): Promise<void> {
    await mkdir(await this.at('entries'), { recursive: true, mode: 0o700 })
    const text = `${JSON.stringify(header)}\n`
    try {
      await writeFileAtomic(log, text, { exclusive: true, mode: 0o600 })
    } catch (problem) {
      if ((problem as NodeJS.ErrnoException).code !== 'EEXIST') throw problem
    }
    // The researcher's change doesn't fail because old entries can't go.
    await pruneHistory(await this.at(), this.limit).catch(() => undefined)
  }

  // Agent runs

  async agentRun(session: string, prompt?: string): Promise<AgentRun> {
    return agentRun(await this.at('runs'), session, prompt)
  }

  async endAgentRun(session: string): Promise<void> {
    await endAgentRun(await this.at('runs'), session)
  }

  async agentRequestOpen(time: number, maxMs: number): Promise<boolean> {
    const dir = await this.dir()
    return dir !== null && agentRequestOpen(join(dir, 'runs'), time, maxMs)
  }

  async latestAgentRun(): Promise<AgentRun | null> {
    const dir = await this.dir()
    return dir ? latestAgentRun(join(dir, 'runs')) : null
  }
}
