import { AsyncLocalStorage } from 'node:async_hooks'
import { join } from 'node:path'
import { now } from '../../base/time'
import type {
  ActionRequest,
  AgentRun,
  History,
  HistoryEvent,
  HistoryHeader,
  HistoryMove,
} from '../model/history'
import { agentRequestOpen, agentRun, endAgentRun, latestAgentRun } from './agent-runs'
import { newEntryId } from './entry-id'
import { isWithin } from './entry-log'
import { HistoryStore } from './history-store'
import { editLabel, renameLabel } from './labels'

/** Versions kept at once, when a whole folder changes. */
const AT_ONCE = 16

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

/** Every change to the Workspace's files, one entry per action, however many files it touches. */
export class UndoHistory extends HistoryStore implements History {
  private readonly open = new AsyncLocalStorage<OpenAction>()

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

  before(path: string, force = false): Promise<void> {
    return this.recordBefore([path], force)
  }

  async after(path: string): Promise<void> {
    await this.recordAfter([path])
  }

  async change<T>(
    paths: string | string[],
    work: () => T | Promise<T>,
    { force = false }: { force?: boolean } = {},
  ): Promise<T> {
    const recorded = [paths].flat().filter(recordable)
    if (recorded.length === 0) return work()
    return this.within(editLabel(recorded[0]!), async () => {
      await this.recordBefore(recorded, force)
      let result: T
      try {
        result = await work()
      } catch (problem) {
        // An entry that doesn't know how it ended would take back what comes after it.
        await this.recordAfter(recorded).catch(() => undefined)
        throw problem
      }
      await this.recordAfter(recorded)
      return result
    })
  }

  async moved(from: string, to: string): Promise<void> {
    if (!recordable(from) || !recordable(to) || !(await this.dir())) return
    await this.within(renameLabel(from), async () => {
      const action = this.open.getStore()!
      await this.log(action, [{ from, to }])
      forgetMoved(action, { from, to })
    })
  }

  private async recordBefore(paths: string[], force: boolean): Promise<void> {
    const recorded = paths.filter(recordable)
    if (recorded.length === 0 || !(await this.dir())) return
    await this.within(editLabel(recorded[0]!), async () => {
      const action = this.open.getStore()!
      const { touched } = action
      const first = recorded.filter((path) => !touched.has(path))
      const kept = this.record(action, 'before', first, force)
      for (const path of first)
        touched.set(
          path,
          kept.then((paths) => paths.has(path)),
        )
      try {
        await Promise.all(recorded.map((path) => touched.get(path)))
      } catch (problem) {
        for (const path of first) touched.delete(path) // so that another try keeps them
        throw problem
      }
    })
  }

  private async recordAfter(paths: string[]): Promise<void> {
    const action = this.open.getStore()
    if (!action) return
    const known = await Promise.all(paths.map((path) => action.touched.get(path)))
    await this.record(
      action,
      'after',
      paths.filter((_, place) => known[place]),
    )
  }

  /** Keeps and logs the versions that the paths have now; gives the paths that have one. */
  private async record(
    action: OpenAction,
    key: 'before' | 'after',
    paths: string[],
    force = false,
  ): Promise<Set<string>> {
    const events: HistoryEvent[] = []
    const kept = new Set<string>()
    for (let start = 0; start < paths.length; start += AT_ONCE) {
      const some = paths.slice(start, start + AT_ONCE)
      const versions = await Promise.all(some.map((path) => this.keep(path, force)))
      for (const [place, path] of some.entries()) {
        const version = versions[place]
        if (version === undefined) continue
        kept.add(path)
        events.push(key === 'before' ? { path, before: version } : { path, after: version })
      }
    }
    if (events.length > 0) await this.log(action, events)
    return kept
  }

  private async log(action: OpenAction, events: HistoryEvent[]): Promise<void> {
    action.log ??= this.createLog(action.header)
    try {
      await action.log
    } catch (problem) {
      action.log = null
      throw problem
    }
    const { torn } = action
    action.torn = true
    if (!(await this.append(action.header.id, events, torn))) {
      await this.createLog(action.header)
      await this.append(action.header.id, events, false)
    }
    action.torn = false
  }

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
