import { stat } from 'node:fs/promises'
import { inGroups } from '../../base/in-groups'
import { joinText } from '../../base/join/join-text'
import { isWithin } from '../../base/moved-path'
import { dirname } from '../../base/text'
import { utf8OrNull } from '../../system/text-file'
import { isTakenInside, lookInside } from '../inside'
import type { HistoryMove, UndoConflict } from '../model/history'
import { type GoneRecord, GoneRecords } from './gone-records'
import { hasOriginal, originalsOf } from './originals'
import type { FileChange, MoveChange, Timeline, Touch } from './timeline'
import type { UndoHistory } from './undo-history'
import { type FileStep, FOLDER, isFree, stateOf, type UndoStage } from './undo-steps'
import { hasKeptVersions, isUnread, keepContent, versionIn } from './versions'

/** Some disks tell times of files to two seconds only. */
const TIMES_MS = 2000

interface OpenStage {
  move: HistoryMove | null
  files: Map<string, FileStep>
}

/**
 * How an entry is taken back: the last change first, each where its file is by
 * now. What isn't as the entry left it is a conflict.
 */
export class UndoPlan {
  private readonly open: OpenStage[] = [{ move: null, files: new Map() }]
  private readonly states = new Map<string, Promise<string | null>>()
  private readonly found: UndoConflict[] = []
  /** Versions that were put together here, and which earlier one each takes the place of. */
  private readonly keptUp = new Map<string, string>()

  private constructor(
    private readonly history: UndoHistory,
    private readonly timeline: Timeline,
    private readonly entry: string,
    /** Where recordings were copied from, by the path that they got. */
    private readonly originals: ReadonlyMap<string, string>,
    /** By what was done in them. */
    private readonly goneRecords: ReadonlyMap<FileChange | MoveChange, GoneRecord>,
  ) {}

  static async of(history: UndoHistory, timeline: Timeline, entry: string): Promise<UndoPlan> {
    const changes = timeline.changesOf(entry)
    const [originals, gone] = await Promise.all([
      originalsOf(history, entry),
      new GoneRecords(history.root, timeline, history.recordFiles).changedBy(changes, entry),
    ])
    const plan = new UndoPlan(history, timeline, entry, originals, gone)
    const files = changes.flatMap((change) => ('path' in change ? plan.placeOf(change) : []))
    await inGroups(files, (path) => plan.stateOnDisk(path))
    for (const change of changes.toReversed())
      await ('from' in change ? plan.moveBack(change) : plan.putBack(change))
    return plan
  }

  /** In the order of the changes. */
  get conflicts(): UndoConflict[] {
    return this.found.toReversed()
  }

  get stages(): UndoStage[] {
    return this.open.map(({ move, files }) => ({ move, files: [...files.values()] }))
  }

  /** Of each file on the disk that a step changes, the version that it gets at last. */
  get taken(): Map<string, string | null> {
    const steps = this.open.flatMap(({ files }) => [...files.values()])
    return new Map(steps.flatMap(({ disk, version }) => (disk ? [[disk, version]] : [])))
  }

  private async putBack(change: FileChange): Promise<void> {
    if (this.isInTrash(change.path, change.ended, change.after === null)) return
    if (this.isRecordGone(change)) return
    const path = this.placeOf(change)
    const now = await this.stateAt(path)
    // An undo cut short by a crash may have put it back already.
    if (await this.isVersion(path, now, change.before)) return
    const others = this.timeline.othersSince(change.path, change.began, this.entry)
    const between = others.some(({ moved, found, time }) => !moved && !found && time < change.ended)
    const isAsLeft = await this.isAsLeft(change, path, now, others)
    const keptUp = isAsLeft || others.length > 0 ? undefined : await this.withUpkeep(change, now)
    if (between || !(isAsLeft || keptUp !== undefined)) {
      const isGone = now === null && others.length === 0 && (await this.isFolderGone(path))
      if (isGone) this.found.push({ path, by: [], reason: 'gone' })
      else this.conflict(path, others)
    }
    if (now === FOLDER && change.before === null) return // which others made in its place
    if (now !== null && change.before === null && !(await this.isElsewhere(change, path)))
      this.found.push({ path, by: [], reason: 'only-copy' })
    const { files } = this.open.at(-1)!
    const later = files.get(path)
    const version = keptUp === undefined ? change.before : keptUp
    const behind = this.behind(path)
    const disk = typeof behind === 'string' ? behind : (behind?.disk ?? null)
    files.set(path, { path, version, seen: later ? later.seen : now, disk })
  }

  /**
   * Ana took a Note, and then other Notes moved along with their Document's words: hers goes, they stay
   * where they are. Undefined when there is more to it than what the app keeps up.
   */
  private async withUpkeep(
    { path, before, after, ended }: FileChange,
    now: string | null,
  ): Promise<string | null | undefined> {
    if (!now || !after) return undefined
    const standsFor = this.keptUp.get(now) ?? now
    if (!this.timeline.leadsTo(standsFor, path, ended, after)) return undefined
    if (before === null) return null
    const versions = await Promise.all([after, before, now].map((hash) => this.history.blob(hash)))
    const [left, earlier, moved] = versions.map(utf8OrNull)
    if (left == null || earlier == null || moved == null) return undefined
    const joined = joinText(path, left, earlier, moved).value
    const version = await keepContent((await this.history.dir())!, joined)
    this.keptUp.set(version, before)
    return version
  }

  private async moveBack(change: MoveChange): Promise<void> {
    const { to, ended, began } = change
    if (this.isInTrash(to, ended, false)) return
    if (this.isInTrash(change.from, ended, true)) return
    if (this.isRecordGone(change)) return
    const move = { from: this.now(to, ended), to: this.missingNow(change.from, ended) }
    if (move.from === move.to) return
    const isThere = await this.isThere(move.from)
    const isFree = isThere && (await this.isFree(move))
    const isWhereLeft = move.from === this.missingNow(to, ended)
    if (!isThere || !isFree || !isWhereLeft)
      this.conflict(move.from, this.timeline.othersSince(to, began, this.entry))
    if (isFree) this.open.push({ move, files: new Map() })
  }

  /** What is there stays as it is: restored, a part of it would be beside the rest. */
  private isInTrash(path: string, time: number, isMissing: boolean): boolean {
    const { trashed } = this.timeline.trailOf(path, time, isMissing)
    if (trashed !== null && !this.found.some((conflict) => conflict.path === trashed))
      this.found.push({ path: trashed, by: [], reason: 'trashed' })
    return trashed !== null
  }

  private isRecordGone(change: FileChange | MoveChange): boolean {
    const gone = this.goneRecords.get(change)
    if (!gone) return false
    const { folder: path, by } = gone
    if (!this.found.some((conflict) => conflict.path === path)) {
      const label = by && this.timeline.labelOf(by.entry)
      this.found.push({ path, by: label === undefined ? [] : [label], reason: 'away' })
    }
    return true
  }

  private async isFolderGone(path: string): Promise<boolean> {
    const folder = this.onDisk(dirname(path))
    return Boolean(folder) && (await this.stateOnDisk(folder!)) === null
  }

  /** Names what others did since, the latest first. */
  private conflict(path: string, others: Touch[]): void {
    if (this.found.some((conflict) => conflict.path === path)) return
    const latestFirst = others.toSorted((a, b) => b.time - a.time)
    this.found.push({ path, by: this.timeline.labelsOf(latestFirst) })
  }

  /** Whether a file is what the entry made of it. */
  private async isAsLeft(
    { after, path: name }: FileChange,
    path: string,
    now: string | null,
    others: Touch[],
  ): Promise<boolean> {
    if (after !== undefined) return this.isVersion(path, now, after)
    // Recordings have no later version. A text without one was announced and never
    // written, or the disk was full: what it holds now may be somebody's work.
    const file = await lookInside(this.history.root, this.onDisk(path) ?? path)
    const isOwn = this.originals.has(name) || !hasKeptVersions(path, file?.size ?? 0)
    return others.length === 0 && file?.isFile() === true && isOwn
  }

  /** Whether a recording that goes is still where it was copied from, as far as that is known. */
  private async isElsewhere(change: FileChange, path: string): Promise<boolean> {
    const original = this.originals.get(change.path)
    const disk = this.onDisk(path)
    return original === undefined || !disk || hasOriginal(this.history.root, disk, original)
  }

  private async isVersion(path: string, now: string | null, version: string | null) {
    if (now === version) return true
    const bytes = Number(/^(\d+) /.exec(now ?? '')?.[1])
    if (!bytes || version === null) return false
    const kept = await stat(versionIn((await this.history.dir())!, version)).catch(() => null)
    if (kept?.size !== bytes) return false
    if (isUnread(version)) return Math.abs(kept.mtimeMs - Number(now!.split(' ')[1])) < TIMES_MS
    const disk = this.onDisk(path)
    return disk !== null && (await this.history.hashOf(disk)) === version
  }

  private placeOf({ path, after, ended }: FileChange): string {
    return after === null ? this.missingNow(path, ended) : this.now(path, ended)
  }

  /** Where something is once the steps so far are taken. */
  private now(path: string, time: number, isMissing = false): string {
    const trail = this.timeline.trailOf(path, time, isMissing)
    for (const { move } of this.open) if (move) trail.follow(move)
    return trail.place
  }

  /** What isn't there has no place but in its folder, whatever took its name since. */
  private missingNow(path: string, time: number): string {
    return this.now(path, time, true)
  }

  /** What a path will hold: a file that got its step, or what is on the disk at another path. */
  private behind(path: string): FileStep | string | null {
    let place = path
    for (const { move, files } of this.open.toReversed()) {
      const step = files.get(place)
      if (step) return step
      if (!move) break
      if (isWithin(move.to, place)) place = move.from + place.slice(move.to.length)
      else if (isWithin(move.from, place)) return null
    }
    return place
  }

  private onDisk(path: string): string | null {
    const behind = this.behind(path)
    return typeof behind === 'string' ? behind : null
  }

  private async stateAt(path: string): Promise<string | null> {
    const behind = this.behind(path)
    if (typeof behind !== 'string') return behind?.version ?? null
    const state = await this.stateOnDisk(behind)
    return state === FOLDER && this.isLeft(path) ? null : state
  }

  /** Whether the steps so far take something out of a folder, or bring something into it. */
  private steps(way: 'out of' | 'into', folder: string): boolean {
    return this.open.some(({ move, files }) => {
      const moved = way === 'into' ? move?.to : move?.from
      if (moved !== undefined && isWithin(folder, moved)) return true
      return [...files.values()].some(
        ({ path, version }) => (version === null) === (way === 'out of') && isWithin(folder, path),
      )
    })
  }

  /** A folder that loses files counts as gone: the steps themselves look again. */
  private isLeft(folder: string): boolean {
    return this.steps('out of', folder)
  }

  private stateOnDisk(path: string): Promise<string | null> {
    const state = this.states.get(path) ?? stateOf(this.history, path)
    this.states.set(path, state)
    return state
  }

  /** Whether a path will hold something, if only what is yet to be put back. */
  private async isThere(path: string): Promise<boolean> {
    const behind = this.behind(path)
    if (behind !== null && typeof behind === 'object') return behind.version !== null
    if (behind !== null && (await isTakenInside(this.history.root, behind))) return true
    return this.steps('into', path)
  }

  private async isFree(move: HistoryMove): Promise<boolean> {
    const behind = this.behind(move.to)
    if (typeof behind !== 'string') return !behind?.version
    const from = this.onDisk(move.from) ?? move.from
    return this.isLeft(move.to) || isFree(this.history.root, { from, to: behind })
  }
}
