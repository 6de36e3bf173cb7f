import { isWithin, movedPath } from '../../base/moved-path'
import type { HistoryMove, Owner } from '../model/history'
import type { EntryLog } from './entry-log'
import { Trail, type TrailStep } from './trail'
import type { Trashed } from './trashed'

/** What one entry did to a file between a look at it and the next. Times are places in the timeline. */
export interface FileChange {
  path: string
  before: string | null
  /** Undefined when no version was kept after the change. */
  after?: string | null
  stayed?: readonly string[] | undefined
  began: number
  ended: number
}

export interface MoveChange extends HistoryMove {
  /** As the event tells. */
  stayed?: readonly string[] | undefined
  began: number
  ended: number
}

type TimedStep = TrailStep & { time: number; entry?: string }

/** Where something from the Trash would be now, had it come back after that step. */
interface WayBack {
  place: string
  after: number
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

/** A record's folder as an entry met it. */
interface MetFolder {
  path: string
  inode: string
  /** Undefined where its file has none, or wasn't there yet. */
  id: string | undefined
  time: number
}

interface KnownEntry {
  label: string
  owner?: Owner
  undoes?: string
  undoneBy?: string
}

/** What went to the Trash did so after one event and before the next. */
const BETWEEN = 0.5

/**
 * What several entries did, in the order in which it happened. An agent's
 * request goes on for minutes, while the researcher works on the same files.
 */
export class Timeline {
  private readonly entries = new Map<string, KnownEntry>()
  private readonly changes = new Map<string, (FileChange | MoveChange)[]>()
  private readonly steps: TimedStep[] = []
  private readonly touches = new Map<string, Touch[]>()
  private readonly met: MetFolder[] = []

  constructor(logs: readonly EntryLog[], trashed: readonly Trashed[] = []) {
    const events = logs.flatMap(({ header, events }) => {
      const { id, label, owner, undoes } = header
      this.entries.set(id, { label, owner, undoes })
      this.changes.set(header.id, [])
      return events.map((event) => ({ event, id: header.id, at: event.at ?? header.at }))
    })
    events.sort((a, b) => (a.at < b.at ? -1 : a.at > b.at ? 1 : a.id < b.id ? -1 : +(a.id > b.id)))
    for (const [time, { event, id }] of events.entries()) {
      for (const [path, inode] of Object.entries(event.folders ?? {}))
        this.met.push({ path, inode, id: event.ids?.[path], time })
      const changes = this.changes.get(id)!
      if ('undoneBy' in event) this.entries.get(id)!.undoneBy = event.undoneBy
      else if ('from' in event) {
        const { from, to } = event
        this.steps.push({ from, to, entry: id, time })
        changes.push({ from, to, stayed: event.stayed, began: time, ended: time })
      } else {
        const { path } = event
        const touches = this.touches.get(path) ?? []
        this.touches.set(path, touches)
        const version = 'before' in event ? event.before : event.after
        const found = 'before' in event
        // A copy that came to nothing never looked at what has its name.
        if ('unmade' in event && event.after === null && touches.at(-1)?.entry === id) touches.pop()
        if (!('unmade' in event)) touches.push({ entry: id, time, moved: false, found, version })
        if ('before' in event)
          changes.push({ path, before: event.before, began: time, ended: time })
        else {
          const change = changes.findLast((each) => 'path' in each && each.path === path)
          const { after, stayed } = event
          if (change) Object.assign(change, { after, stayed, ended: time })
        }
      }
    }
    for (const gone of trashed) {
      const time = events.findLastIndex(({ at }) => at <= gone.at) + BETWEEN
      if (time > 0) this.steps.push({ gone, time })
    }
    this.steps.sort((a, b) => a.time - b.time)
  }

  /** What went to the Trash since the first entry, the last first. */
  get trashed(): Trashed[] {
    return this.steps.flatMap((step) => ('gone' in step ? [step.gone] : [])).reverse()
  }

  /**
   * Where it may be, had it come back at one time or another: others may have had its name in between,
   * and got a new one. The last is the place that it would come back to now.
   */
  waysBack(thing: Trashed): WayBack[] {
    const gone = this.timeOf(thing)
    const away = new Trail(thing.path, false)
    const ways = this.steps.flatMap((step, after) => {
      if (step.time < gone) return []
      const name = away.trashed ?? thing.path
      away.follow(step)
      const isFree = 'from' in step ? isWithin(step.from, name) : 'gone' in step
      return isFree ? this.wayAfter(after, away.trashed ?? name) : []
    })
    return [...ways, { place: away.trashed ?? thing.path, after: this.steps.length - 1 }]
  }

  private wayAfter(after: number, path: string): WayBack[] {
    const trail = new Trail(path, false)
    for (const step of this.steps.slice(after + 1)) trail.follow(step)
    return trail.trashed === null ? [{ place: trail.place, after }] : []
  }

  /** `place`: where it has another name, as its own is taken. */
  cameBack(thing: Trashed, after: number, place: string | null = null): void {
    this.steps.splice(after + 1, 0, { back: thing, place, time: this.steps[after]!.time })
  }

  get ids(): string[] {
    return [...this.entries.keys()]
  }

  /** Whether it is in the Trash. */
  isAway(change: FileChange | MoveChange): boolean {
    const [path, isMissing] =
      'to' in change ? [change.to, false] : [change.path, change.after === null]
    return this.trailOf(path, change.ended, isMissing).trashed !== null
  }

  /** Whether an entry found that version there after it had gone to the Trash. */
  sawAgain(thing: Trashed, path: string, version: string): boolean {
    const gone = this.timeOf(thing)
    const touches = this.touches.get(path) ?? []
    return touches.some((touch) => touch.time > gone && touch.version === version)
  }

  private timeOf = (thing: Trashed): number =>
    this.steps.find((step) => 'gone' in step && step.gone === thing)!.time

  /** What an entry did, in order. A file that others changed in between is there twice. */
  changesOf(entry: string): (FileChange | MoveChange)[] {
    const changes = this.changes.get(entry) ?? []
    return changes.filter((change) => 'from' in change || change.before !== change.after)
  }

  lastToChange(path: string): string | undefined {
    return this.touches.get(path)?.at(-1)?.entry
  }

  /** What came before that entry is known in parts: a renaming in the app would look like one outside. */
  metSince(entry: string): MetFolder[] {
    const began = this.changes.get(entry)?.[0]?.began ?? 0
    return this.met.filter(({ time }) => time >= began)
  }

  /** The folders that somebody renamed outside: nobody told of that, so it came before the first use. */
  wasMoved(move: HistoryMove): void {
    const at = (folder: string): number[] => [
      ...[...this.touches].flatMap(([path, touches]) =>
        isWithin(folder, path) ? touches.map(({ time }) => time) : [],
      ),
      ...this.steps.flatMap((step) =>
        'from' in step && (isWithin(folder, step.from) || isWithin(folder, step.to))
          ? step.time
          : [],
      ),
    ]
    const last = Math.max(...at(move.from))
    const next = Math.min(...at(move.to).filter((time) => time > last))
    this.steps.push({ ...move, time: next - BETWEEN })
    this.steps.sort((a, b) => a.time - b.time)
  }

  /** The entry that took the file away, if that was the last to happen to it. */
  remover(path: string): Touch | undefined {
    const last = this.touches.get(path)?.at(-1)
    return last && !last.found && last.version === null ? last : undefined
  }

  /** What an entry took back. */
  undoneIn = (entry: string): string | undefined => this.entries.get(entry)?.undoes

  labelOf = (entry: string): string | undefined => this.entries.get(entry)?.label

  /** What was last known to stand at a path; undefined when nothing ever was. */
  versionOf(path: string): string | null | undefined {
    let place = path
    let until = Number.POSITIVE_INFINITY
    const last = () => this.touches.get(place)?.findLast(({ time }) => time < until)
    for (const move of this.steps.toReversed()) {
      if (!('from' in move)) continue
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
  trailOf(path: string, time: number, isMissing = false): Trail {
    const trail = new Trail(path, isMissing)
    for (const step of this.steps) if (step.time > time) trail.follow(step)
    return trail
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
    for (const step of this.steps) {
      if (step.time <= time) continue
      const { place, trashed } = trail
      const isHere = trashed === null
      if (isHere && step.entry && 'from' in step && (step.from === place || step.to === place))
        found.push({ entry: step.entry, time: step.time, moved: true })
      trail.follow(step)
      if (trail.place === place && trail.trashed === trashed) continue
      if (isHere) look(place, step.time)
      since = step.time
    }
    if (trail.trashed === null) look(trail.place, Number.POSITIVE_INFINITY)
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
