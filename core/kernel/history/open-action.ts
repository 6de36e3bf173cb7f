import { now } from '../../base/time'
import type { ActionRequest, HistoryHeader, HistoryMove } from '../model/history'
import { newEntryId } from './entry-id'
import { type EntryLog, isWithin } from './entry-log'

/** A kept version's hash; null for no file. */
export type Version = string | null

/** What is under way between an action's start and the end of all that it started. */
export class OpenAction {
  header: HistoryHeader
  /**
   * The last version of each path that the entry knows; undefined for what is left
   * out. A second writer of the path waits here, so that it can't overtake the keeping.
   */
  readonly touched = new Map<string, Promise<Version | undefined>>()
  /** Settled once the entry's log stands with its header; null before the first event. */
  log: Promise<void> | null = null
  /** A write to the log may have ended in the middle of a line. */
  torn = false
  /** Settled once the entry is found that the first change goes into. */
  private found: Promise<void> | null = null
  private continues: boolean

  constructor({ id, actor, label, undoes, run }: ActionRequest) {
    this.continues = id !== undefined
    this.header = {
      id: id ?? newEntryId(),
      at: now(),
      actor,
      label,
      ...(undoes && { undoes }),
      ...(run && { run }),
    }
  }

  /**
   * Goes on with the entry that was asked for. Only at its first change: while it
   * waited for its turn, the entry may have been undone, and what comes after
   * that is an entry of its own, or nobody could undo it.
   */
  begin(readLog: (id: string) => Promise<EntryLog | null>): Promise<void> {
    this.found ??= this.continues ? this.find(readLog) : Promise.resolve()
    return this.found
  }

  /** The entry was undone while a job of it still runs. */
  leaveEntry(): void {
    this.touched.clear()
    this.log = null
    this.found = null
    this.continues = true
  }

  private async find(readLog: (id: string) => Promise<EntryLog | null>): Promise<void> {
    const first = this.header.id
    for (let n = 2; ; n++) {
      const log = await readLog(this.header.id)
      if (!log) return
      if (!log.events.some((event) => 'undoneBy' in event)) return this.adopt(log)
      this.header = { ...this.header, id: `${first}-${n}`, at: now() }
    }
  }

  private adopt({ header, events }: EntryLog): void {
    this.header = header
    this.log = Promise.resolve()
    this.torn = true // another process may have been killed while it wrote
    for (const event of events) {
      if ('before' in event) this.touched.set(event.path, Promise.resolve(event.before))
      else if ('after' in event) this.touched.set(event.path, Promise.resolve(event.after))
      else if ('from' in event) this.forgetMoved(event)
    }
  }

  /** Both names stand for other files now, whose versions are yet to be kept. */
  forgetMoved({ from, to }: HistoryMove): void {
    for (const path of this.touched.keys())
      if (isWithin(from, path) || isWithin(to, path)) this.touched.delete(path)
  }
}
