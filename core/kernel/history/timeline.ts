import { isWithin, movedPath } from '../../base/moved-path'
import type { HistoryMove, Owner } from '../model/history'
import type { EntryLog } from './entry-log'
import { Trail } from './trail'
import type { Trashed } from './trashed'

/** What one entry did to a file between a look at it and the next. Times are places in the timeline. */
export interface FileChange {
  path: string
  before: string | null
  /** Undefined when no version was kept after the change. */
  after?: string | null
  began: number
  ended: number
}

export interface MoveChange extends HistoryMove {
  began: number
  ended: number
}

interface Moved extends HistoryMove {
  entry: string
  time: number
}

/** An entry that changed something, or moved it. */
export interface Touch {
  entry: string
  time: number
  moved: boolean
  /** What the entry found there, before it changed the file or was kept from that. */
  found?: boolean
  /** Of the file, when it was changed. */
  version?: string | null
}

interface KnownEntry {
  label: string
  owner?: Owner
  undoes?: string
  undoneBy?: string
}

/**
 * What several entries did, in the order in which it happened. An agent's
 * request goes on for minutes, while the researcher works on the same files.
 */
export class Timeline {
  private readonly entries = new Map<string, KnownEntry>()
  private readonly changes = new Map<string, (FileChange | MoveChange)[]>()
  private readonly moves: Moved[] = []
  private readonly touches = new Map<string, Touch[]>()
  private readonly trashed: { path: string; time: number }[]

  constructor(logs: readonly EntryLog[], trashed: readonly Trashed[] = []) {
    const events = logs.flatMap(({ header, events }) => {
      const { id, label, owner, undoes } = header
      this.entries.set(id, { label, owner, undoes })
      this.changes.set(header.id, [])
      return events.map((event) => ({ event, id: header.id, at: event.at ?? header.at }))
    })
    events.sort((a, b) => (a.at < b.at ? -1 : a.at > b.at ? 1 : a.id < b.id ? -1 : +(a.id > b.id)))
    this.trashed = trashed.map(({ path, at }) => ({
      path,
      time: events.findLastIndex((event) => event.at <= at),
    }))
    for (const [time, { event, id }] of events.entries()) {
      const changes = this.changes.get(id)!
      if ('undoneBy' in event) this.entries.get(id)!.undoneBy = event.undoneBy
      else if ('from' in event) {
        const { from, to } = event
        this.moves.push({ from, to, entry: id, time })
        changes.push({ from, to, began: time, ended: time })
      } else {
        const { path } = event
        const touches = this.touches.get(path) ?? []
        this.touches.set(path, touches)
        const version = 'before' in event ? event.before : event.after
        const found = 'before' in event
        if (!('unmade' in event)) touches.push({ entry: id, time, moved: false, found, version })
        if ('before' in event)
          changes.push({ path, before: event.before, began: time, ended: time })
        else {
          const change = changes.findLast((each) => 'path' in each && each.path === path)
          if (change) Object.assign(change, { after: event.after, ended: time })
        }
      }
    }
  }

  /** What an entry did, in order. A file that others changed in between is there twice. */
  changesOf(entry: string): (FileChange | MoveChange)[] {
    const changes = this.changes.get(entry) ?? []
    return changes.filter((change) => 'from' in change || change.before !== change.after)
  }

  lastToChange(path: string): string | undefined {
    return this.touches.get(path)?.at(-1)?.entry
  }

  /** What was last known to stand at a path; undefined when nothing ever was. */
  versionOf(path: string): string | null | undefined {
    let place = path
    let until = Number.POSITIVE_INFINITY
    const last = () => this.touches.get(place)?.findLast(({ time }) => time < until)
    for (const move of this.moves.toReversed()) {
      const touch = last()
      if (touch && touch.time > move.time) return touch.version
      const before = movedPath(place, { from: move.to, to: move.from })
      if (before === place && isWithin(move.from, place)) return null
      place = before
      until = move.time
    }
    return last()?.version
  }

  /** The way since of what was at `path` at that time. */
  trailOf(path: string, time: number, isMissing = false, until = Number.POSITIVE_INFINITY): Trail {
    const trail = new Trail(path, isMissing)
    for (const move of this.moves) if (move.time > time && move.time <= until) trail.follow(move)
    return trail
  }

  /**
   * Where those things would be now that went to the Trash with what was at `path` at that time. Of
   * one that was put back the entries since then tell, or its place, which isn't free.
   */
  trashedWith(path: string, time: number, isMissing: boolean): string[] {
    return this.trashed
      .filter((thing) => {
        if (thing.time < time) return false
        return isWithin(thing.path, this.trailOf(path, time, isMissing, thing.time).place)
      })
      .filter((thing) => !this.wasPutBack(thing))
      .map((thing) => this.trailOf(thing.path, thing.time, true).place)
  }

  private wasPutBack(thing: { path: string; time: number }): boolean {
    return [...this.touches].some(([path, touches]) => {
      const next = isWithin(thing.path, path) && touches.find(({ time }) => time > thing.time)
      return next && next.found === true && next.version !== null
    })
  }

  /**
   * Which other entries changed or moved what was at `path` at that time. A change
   * that was undone doesn't count, nor does its undoing, nor what the app keeps up.
   */
  othersSince(path: string, time: number, own: string): Touch[] {
    const found = this.touchesSince(path, time)
    const touching = new Set(found.map(({ entry }) => entry))
    return found.filter(({ entry }) => entry !== own && this.counts(entry, touching))
  }

  /** Whether entries alone made the version `now` of what was left at `path` at that time. */
  leadsTo(now: string, path: string, time: number, left: string): boolean {
    let version: string | null | undefined = left
    for (const touch of this.touchesSince(path, time).sort((a, b) => a.time - b.time)) {
      if (version === now) return true
      if (touch.moved) continue
      if (touch.found && touch.version !== version) return false
      version = touch.version
    }
    return version === now
  }

  private touchesSince(path: string, time: number): Touch[] {
    const found: Touch[] = []
    const trail = new Trail(path, false)
    let since = time
    const look = (place: string, until: number) => {
      const touches = this.touches.get(place) ?? []
      found.push(...touches.filter((touch) => touch.time > since && touch.time < until))
    }
    for (const move of this.moves) {
      if (move.time <= time) continue
      const { place } = trail
      if (move.from === place || move.to === place)
        found.push({ entry: move.entry, time: move.time, moved: true })
      trail.follow(move)
      if (trail.place === place) continue
      look(place, move.time)
      since = move.time
    }
    look(trail.place, Number.POSITIVE_INFINITY)
    return found
  }

  private counts(entry: string, among: ReadonlySet<string>): boolean {
    const { owner, undoes } = this.entries.get(entry) ?? {}
    if (owner === 'upkeep') return false
    return this.stands(entry) && !(undoes && among.has(undoes) && !this.stands(undoes))
  }

  /** Undoing may have been undone in turn; one that the History has dropped holds. */
  private stands(entry: string): boolean {
    const { undoneBy } = this.entries.get(entry) ?? {}
    return !undoneBy || (this.entries.has(undoneBy) && !this.stands(undoneBy))
  }

  labelsOf(touches: readonly Touch[]): string[] {
    const entries = new Set(touches.map(({ entry }) => entry))
    return [...entries].flatMap((entry) => this.entries.get(entry)?.label ?? [])
  }
}
