import { createChain } from '../../base/chain'
import { isWithin } from '../../base/moved-path'
import { now } from '../../base/time'
import type { ActionRequest, HistoryHeader, HistoryMove } from '../model/history'
import { newEntryId } from './entry-id'
import { type EntryLog, isUndone } from './entry-log'

/** A kept version's hash; null for no file. */
export type VersionHash = string | null

type ReadLog = (id: string) => Promise<EntryLog | null>

/** What is under way between an action's start and the end of all that it started. */
export class OpenAction {
  header: HistoryHeader
  readonly began = performance.now()
  /**
   * The last version of each path that the action knows; undefined for what is left
   * out. A second writer of the path waits here, so that it can't overtake the keeping.
   */
  readonly touched = new Map<string, Promise<VersionHash | undefined>>()
  /** Paths whose version before the action stands in the entry's log. */
  readonly begun = new Set<string>()
  /** Folders of records that the entry has met. */
  readonly folders = new Set<string>()
  /** Writes to the log, one after another. */
  readonly writing = createChain()
  /** The log's size after the last look at it: one that grew may have been undone. */
  size = 0
  /** Settled once the entry is found that the first change goes into. */
  private found: Promise<void> | null = null
  private readonly continues: boolean
  private readonly first: string
  private part = 1

  constructor({ id, actor, label, owner, undoes, run }: ActionRequest) {
    this.continues = id !== undefined
    this.first = id ?? newEntryId()
    this.header = {
      id: this.first,
      at: now(),
      actor,
      label,
      ...(owner && { owner }),
      ...(undoes && { undoes }),
      ...(run && { run }),
    }
  }

  /** Goes on with the entry that was asked for, at its first change. */
  begin(readLog: ReadLog): Promise<void> {
    this.found ??= this.continues ? this.find(readLog) : Promise.resolve()
    return this.found
  }

  /** The entry was undone: what comes after that is one of its own, or nobody could undo it. */
  async leaveEntry(readLog: ReadLog): Promise<void> {
    this.startAnother()
    await this.find(readLog)
  }

  private async find(readLog: ReadLog): Promise<void> {
    for (;;) {
      const log = await readLog(this.header.id)
      if (log) this.adopt(log)
      if (!log || !isUndone(log)) return
      this.startAnother()
    }
  }

  private startAnother(): void {
    this.header = { ...this.header, id: `${this.first}-${++this.part}`, at: now() }
    this.begun.clear()
    this.size = 0
  }

  private adopt({ header, events }: EntryLog): void {
    this.header = header
    for (const event of events) {
      if ('before' in event) {
        this.touched.set(event.path, Promise.resolve(event.before))
        this.begun.add(event.path)
      } else if ('after' in event) this.touched.set(event.path, Promise.resolve(event.after))
      else if ('from' in event) this.forgetMoved(event)
    }
  }

  /** Both names stand for other files now, whose versions are yet to be kept. */
  forgetMoved({ from, to }: HistoryMove): void {
    for (const path of this.touched.keys())
      if (isWithin(from, path) || isWithin(to, path)) {
        this.touched.delete(path)
        this.begun.delete(path)
      }
  }
}
