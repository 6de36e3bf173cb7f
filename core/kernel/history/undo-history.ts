import { AsyncLocalStorage } from 'node:async_hooks'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { inGroups } from '../../base/in-groups'
import { isTakenInside, lookInside } from '../inside'
import { JobCancelledError } from '../model/errors'
import type { ActionRequest, AgentRun, History, HistoryEvent, LastStep } from '../model/history'
import { agentRequestOpen, agentRun, currentRun, endAgentRun, latestAgentRun } from './agent-runs'
import { beganAt, newEntryId, newEventTime } from './entry-id'
import { isUndone } from './entry-log'
import { GoneRecords } from './gone-records'
import { HistoryStore } from './history-store'
import { inodeOf } from './inode'
import { editLabel, renameLabel } from './labels'
import { OpenAction, type VersionHash } from './open-action'
import { ownIdIn, recordsAbove } from './record-places'
import { Timeline } from './timeline'
import { timelineSince, trashing } from './trashed'
import { isUnread } from './versions'

type Versions = Map<string, VersionHash>

/** So long one entry takes all that the app keeps up, or it would push out what people did. */
const UPKEEP_MS = 10 * 60_000
/** What has gone on for long may be about to end. */
const LEAST_PATIENCE_MS = 300

/** Only what belongs to the researcher; the app's own folder and git's have no versions. */
export const recordable = (path: string): boolean =>
  path !== '' && !/^\.quillmoor(\/|$)/.test(path) && !path.split('/').includes('.git')

/** Every change to the Workspace's files, one entry per action, however many files it touches. */
export class UndoHistory extends HistoryStore implements History {
  private readonly open = new AsyncLocalStorage<OpenAction>()
  /** What this program is doing. */
  private readonly running = new Map<OpenAction, Promise<unknown>>()
  private upkeep = ''

  currentId(): string | undefined {
    return this.open.getStore()?.header.id
  }

  async action<T>(request: ActionRequest, work: () => T | Promise<T>): Promise<T> {
    // Taken back with what somebody did meanwhile, it would only be done again.
    const isUpkeep = request.owner === 'upkeep'
    if (this.open.getStore() && !isUpkeep) return work()
    const action = new OpenAction(isUpkeep ? { ...request, id: this.upkeepEntry() } : request)
    const working = this.open.run(action, async () => work())
    this.running.set(action, working)
    try {
      return await working
    } finally {
      this.running.delete(action)
    }
  }

  private upkeepEntry(): string {
    if (beganAt(this.upkeep) < Date.now() - UPKEEP_MS) this.upkeep = newEntryId()
    return this.upkeep
  }

  /**
   * Says whether what works on an entry here has ended, and gives it so long since it began: who asks again
   * and again during an import is told each time.
   */
  async isOver(id: string, patienceMs: number): Promise<boolean> {
    const works = [...this.running].filter(([{ header }]) => header.id === id)
    if (works.length === 0) return true
    const ended = Promise.allSettled(works.map(([, work]) => work)).then(() => true)
    const sinceMs = performance.now() - Math.max(...works.map(([{ began }]) => began))
    const leftMs = Math.max(patienceMs - sinceMs, LEAST_PATIENCE_MS)
    return Promise.race([ended, wait(leftMs, false, { ref: false })])
  }

  async within<T>(label: string, work: () => T | Promise<T>): Promise<T> {
    return this.action({ actor: 'you', label }, work)
  }

  async completing<T>(path: string, work: () => T | Promise<T>): Promise<T> {
    const last = new Timeline(await this.logsSince('')).lastToChange(path)
    const entry = last === undefined ? null : await this.entry(last)
    const after = entry?.files.find((file) => file.path === path)?.after
    const isOver = !entry || entry.undoneBy || entry.undoes
    if (isOver || !after || (await this.hashOf(path)) !== after) return work()
    return this.open.run(new OpenAction(entry), work)
  }

  /** The open action, ready to record. */
  private async recording(): Promise<OpenAction> {
    const action = this.open.getStore()!
    await action.begin((id) => this.readLog(id))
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
    { force = false, written }: { force?: boolean; written?: string | null } = {},
  ): Promise<T> {
    const recorded = [paths].flat().filter(recordable)
    if (recorded.length === 0) return work()
    return this.within(editLabel(recorded[0]!), async () => {
      // Read back later, it could hold what another program added right after.
      const after = await this.keepWritten(recorded, written).catch(() => undefined)
      await this.recordBefore(recorded, force)
      let result: T
      try {
        result = await work()
      } catch (problem) {
        await this.recordFailure(recorded).catch(() => undefined)
        throw problem
      }
      // The change is made: reported as failed, it would be made once more.
      await this.recordAfter(recorded, after).catch(() => undefined)
      return result
    })
  }

  /** Gives nothing when only the change itself shows what it makes. */
  private async keepWritten(
    paths: string[],
    written: string | null | undefined,
  ): Promise<Versions | undefined> {
    if (written === null) return new Map(paths.map((path) => [path, null]))
    return written !== undefined && (await this.dir())
      ? this.keepAll(paths, false, written)
      : undefined
  }

  async copying<T>(path: string, copyOf: string, work: (last: LastStep) => Promise<T>): Promise<T> {
    if (!recordable(path) || !(await this.dir())) return work(async (step) => step())
    return this.within(editLabel(path), async () => {
      const action = await this.recording()
      await this.log(action, [{ path, before: null, copyOf }])
      action.touched.set(path, Promise.resolve(undefined)) // it has no later version
      const { id } = action.header
      const last: LastStep = (step) =>
        this.holding(id, async () => {
          const log = await this.readLog(id)
          if (log && isUndone(log)) throw new JobCancelledError()
          step()
        })
      try {
        return await work(last)
      } catch (problem) {
        await this.log(action, [{ path, after: null, unmade: true }]).catch(() => undefined)
        throw problem
      }
    })
  }

  async moved(from: string, to: string): Promise<void> {
    if (!recordable(from) || !recordable(to) || !(await this.dir())) return
    await this.within(renameLabel(from), async () => {
      const action = await this.recording()
      await this.log(action, await this.withStayed([{ from, to }]))
      action.forgetMoved({ from, to })
    })
  }

  async trashing(path: string, work: () => Promise<void>): Promise<void> {
    const note = await trashing(this, path).catch(() => null)
    await work()
    await note?.().catch(() => undefined) // a full disk is a reason to throw something away
  }

  async outOfReach(): Promise<string[]> {
    if (!(await this.dir())) return []
    const timeline = await timelineSince(this, '')
    const gone = new GoneRecords(this.root, timeline, this.recordFiles)
    const isOut = await inGroups(timeline.ids, async (id) => {
      const changes = timeline.changesOf(id)
      const away = await gone.changedBy(changes, id)
      return (
        changes.length > 0 && changes.every((change) => timeline.isAway(change) || away.has(change))
      )
    })
    return timeline.ids.filter((_, at) => isOut[at])
  }

  private async recordBefore(paths: string[], force: boolean): Promise<void> {
    const recorded = paths.filter(recordable)
    if (recorded.length === 0 || !(await this.dir())) return
    await this.within(editLabel(recorded[0]!), async () => {
      const action = await this.recording()
      const { touched } = action
      const known = recorded.filter((path) => touched.has(path))
      await this.keepBefore(
        action,
        recorded.filter((path) => !touched.has(path)),
        force,
      )
      const isOther = await inGroups(known, async (path) => {
        const version = await touched.get(path)
        if (version === undefined || (version && isUnread(version))) return force
        return (await this.hashOf(path)) !== version
      })
      // What others did to it since isn't this entry's to take back.
      await this.keepBefore(
        action,
        known.filter((_, place) => isOther[place]),
        force,
      )
    })
  }

  private async keepBefore(action: OpenAction, paths: string[], force: boolean): Promise<void> {
    const { touched } = action
    const kept = this.keepAll(paths, force).then(async (versions) => {
      await this.log(
        action,
        [...versions].map(([path, before]) => ({ path, before })),
      )
      return versions
    })
    for (const path of paths) {
      const version = kept.then((versions) => versions.get(path))
      version.catch(() => undefined) // told below
      touched.set(path, version)
    }
    try {
      await kept
    } catch (problem) {
      for (const path of paths) touched.delete(path) // so that another try keeps them
      throw problem
    }
  }

  private async recordAfter(paths: string[], kept?: Versions): Promise<void> {
    if (!this.open.getStore()) return
    const action = await this.recording()
    const { touched } = action
    const known = await Promise.all(paths.map((path) => touched.get(path)))
    // What has no versions may still be gone again, as the recording of an import that was cancelled.
    const recorded = paths.filter(
      (path, place) =>
        known[place] !== undefined || (kept?.get(path) === null && action.begun.has(path)),
    )
    const versions = kept ?? (await this.keepAll(recorded, false))
    const events = recorded.flatMap((path) => {
      const after = versions.get(path)
      return after === undefined ? [] : [{ path, after }]
    })
    await this.log(action, await this.withStayed(events))
    for (const path of recorded) touched.set(path, Promise.resolve(versions.get(path)))
  }

  /** Of a folder that is gone later, nobody could tell whether this had taken it away. */
  private withStayed(events: HistoryEvent[]): Promise<HistoryEvent[]> {
    const looks = new Map<string, Promise<boolean>>()
    const isThere = (file: string) => {
      const look = looks.get(file) ?? isTakenInside(this.root, file)
      looks.set(file, look)
      return look
    }
    return inGroups(events, async (event) => {
      const left = 'from' in event ? event.from : 'after' in event && !event.after && event.path
      if (!left) return event
      const files = recordsAbove(left, this.recordFiles).map(({ file }) => file)
      const areThere = await Promise.all(files.map(isThere))
      const stayed = files.filter((_, at) => areThere[at])
      return stayed.length > 0 ? { ...event, stayed } : event
    })
  }

  /**
   * A change that failed has changed nothing, but for files of a folder that are
   * gone already. What else stands there now is somebody else's.
   */
  private async recordFailure(paths: string[]): Promise<void> {
    const action = await this.recording()
    const events = await inGroups(paths, async (path) => {
      const before = await action.touched.get(path)
      if (before === undefined) return []
      const after = (await isTakenInside(this.root, path)) ? before : null
      action.touched.set(path, Promise.resolve(after))
      return [after === before ? { path, after, unmade: true as const } : { path, after }]
    })
    await this.log(action, events.flat())
  }

  /** Gives the versions that aren't left out; see `keep`. */
  private async keepAll(paths: string[], force: boolean, file?: string): Promise<Versions> {
    const versions = await inGroups(paths, (path) => this.keep(path, force, file))
    const kept: Versions = new Map()
    for (const [place, path] of paths.entries()) {
      const version = versions[place]
      if (version !== undefined) kept.set(path, version)
    }
    return kept
  }

  /** Never into an entry that was undone meanwhile: the change goes whole into the next one. */
  private async log(action: OpenAction, changes: HistoryEvent[]): Promise<void> {
    if (changes.length === 0) return
    await action.writing.run(async () => {
      while (!(await this.writeLog(action, changes)))
        await action.leaveEntry((id) => this.readLog(id))
    })
  }

  /** Gives false when the entry was undone. */
  private writeLog(action: OpenAction, changes: HistoryEvent[]): Promise<boolean> {
    const { id } = action.header
    return this.holding(id, async () => {
      const size = await this.sizeOf(id)
      const isOurs = size === action.size
      const log = isOurs ? null : await this.readLog(id)
      if (log && isUndone(log)) return false

      if (size === 0) action.begun.clear()
      const events = await this.whole(action, changes)
      if (events.length === 0) return true
      const at = newEventTime()
      const met = await this.newRecords(action, events)
      const timed = events.map((event, place) => ({ ...event, at, ...(place === 0 && met) }))
      // Another program may have been killed while it wrote, or have dropped the old entry.
      if (size === 0 || !(await this.append(id, timed, !isOurs))) {
        await this.createLog(action.header)
        await this.append(id, timed, false)
      }
      action.size = await this.sizeOf(id)
      for (const event of events) if ('before' in event) action.begun.add(event.path)
      return true
    })
  }

  /** So that they are found again under another name. */
  private async newRecords(
    action: OpenAction,
    events: readonly HistoryEvent[],
  ): Promise<Pick<HistoryEvent, 'folders' | 'ids'>> {
    const above = events.flatMap((event) => {
      const paths =
        'path' in event ? [event.path] : 'from' in event ? [event.from, `${event.to}/`] : []
      return paths.flatMap((path) => recordsAbove(path, this.recordFiles))
    })
    const files = new Map(above.map(({ folder, file }) => [folder, file]))
    const folders: Record<string, string> = {}
    const ids: Record<string, string> = {}
    await inGroups([...files], async ([folder, file]) => {
      if (action.folders.has(folder)) return
      const info = await lookInside(this.root, folder)
      if (!info) return
      folders[folder] = inodeOf(info)
      const id = await ownIdIn(this.root, file)
      if (id !== undefined) ids[folder] = id
      if (id !== undefined || (await isTakenInside(this.root, file))) action.folders.add(folder)
    })
    if (Object.keys(folders).length === 0) return {}
    return { folders, ...(Object.keys(ids).length > 0 && { ids }) }
  }

  /**
   * A change may have been announced in an entry that was undone or dropped before
   * it was made: then the entry it lands in is told what stood there until then.
   */
  private async whole(action: OpenAction, changes: HistoryEvent[]): Promise<HistoryEvent[]> {
    const isHalf = (event: HistoryEvent) => 'after' in event && !action.begun.has(event.path)
    if (!changes.some(isHalf)) return changes
    const timeline = new Timeline(await this.logsSince(action.header.id))
    const events = await inGroups(changes, async (event) => {
      if (!('after' in event && isHalf(event))) return [event]
      const { path, after } = event
      const known = timeline.versionOf(path)
      const before = known === undefined ? await action.touched.get(path) : known
      return before === undefined || before === after ? [] : [{ path, before }, event]
    })
    return events.flat()
  }

  async agentRun(session: string, prompt?: string): Promise<AgentRun> {
    const runs = await this.at('runs')
    // One that the researcher interrupted has no other end.
    if (prompt !== undefined) await this.settle(await currentRun(runs, session))
    return agentRun(runs, session, prompt)
  }

  async endAgentRun(session: string): Promise<void> {
    const runs = await this.at('runs')
    await this.settle(await currentRun(runs, session))
    await endAgentRun(runs, session)
  }

  /** Edits that an agent announced and never made are no changes. Never fails. */
  private async settle(run: AgentRun | null): Promise<void> {
    if (!run) return
    const settling = this.action({ ...run, actor: 'agent' }, async () => {
      const action = await this.recording()
      const entry = await this.entry(action.header.id)
      const announced = entry?.files.filter(({ after }) => after === undefined) ?? []
      const isMade = await inGroups(announced, async ({ path, before }) =>
        before === null
          ? await isTakenInside(this.root, path)
          : (await this.hashOf(path)) !== before,
      )
      const unmade = announced.filter((_, place) => !isMade[place])
      await this.log(
        action,
        unmade.map(({ path, before }) => ({ path, after: before, unmade: true })),
      )
    })
    await settling.catch(() => undefined)
  }

  async agentRequestOpen(time: number): Promise<boolean> {
    const dir = await this.dir()
    return dir !== null && agentRequestOpen(join(dir, 'runs'), time)
  }

  async latestAgentRun(): Promise<AgentRun | null> {
    const dir = await this.dir()
    return dir ? latestAgentRun(join(dir, 'runs')) : null
  }
}
