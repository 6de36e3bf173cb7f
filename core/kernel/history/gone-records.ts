import { setTimeout as wait } from 'node:timers/promises'
import { inGroups } from '../../base/in-groups'
import { isWithin } from '../../base/moved-path'
import { dirname } from '../../base/text'
import { isTakenInside, lookInside } from '../inside'
import { type RecordPlace, recordsAbove } from './record-places'
import type { FileChange, MoveChange, Timeline, Touch } from './timeline'

/** A drive, and `git checkout`, take a folder away before they put a newer one in its place. */
const REPLACED_MS = 1000

/** A record's folder that isn't there any more, or only what was left in it. */
export interface GoneRecord {
  folder: string
  /** What took it away; undefined where somebody outside did. */
  by: Touch | undefined
  /** Whether it had its file: somebody may have made the folder by hand. */
  isKnown: boolean
}

/**
 * Finds what entries changed in records that are gone by now: an undone Study, or one that was deleted in
 * the Finder. A file that an undo brings back there would be half a Study.
 */
export class GoneRecords {
  private readonly known = new Map<string, Promise<GoneRecord | null>>()

  constructor(
    private readonly root: string,
    private readonly timeline: Timeline,
    private readonly recordFiles: readonly string[],
  ) {}

  /** Of one entry, by what it did. What it took away itself is whole once it is back. */
  async changedBy(
    changes: readonly (FileChange | MoveChange)[],
    entry: string,
  ): Promise<Map<FileChange | MoveChange, GoneRecord>> {
    const back = new Set(
      changes.flatMap((each) => ('path' in each && each.after === null ? this.placeOf(each) : [])),
    )
    const stayed = new Set(
      changes.flatMap(({ stayed = [], ended }) =>
        stayed.map((file) => this.timeline.trailOf(file, ended).place),
      ),
    )
    const found = await inGroups(changes, async (change) => {
      if (await this.isStillThere(change)) return []
      for (const place of this.recordsOf(change)) {
        if (back.has(place.file)) continue
        const gone = await this.look(place)
        if (!gone) continue
        const { by } = gone
        // Others may have used its name since.
        if (by && (by.time < change.began || this.timeline.undoneIn(by.entry) === entry)) continue
        // The last that lay in a folder may have been taken out of it.
        const isOwnDoing =
          [...back].some((path) => isWithin(place.folder, path)) ||
          ('from' in change && isWithin(place.folder, this.placeBefore(change)))
        if (gone.isKnown || stayed.has(place.file) || !isOwnDoing) return [[change, gone] as const]
      }
      return []
    })
    return new Map(found.flat())
  }

  /** An agent may have taken a Report's text away and left its pictures: those can be undone alone. */
  private async isStillThere(change: FileChange | MoveChange): Promise<boolean> {
    const isLeft = 'path' in change && change.after !== null
    return isLeft && (await isTakenInside(this.root, this.placeOf(change)))
  }

  private placeOf({ path, after, ended }: FileChange): string {
    return this.timeline.trailOf(path, ended, after === null).place
  }

  private placeBefore({ from, ended }: MoveChange): string {
    return this.timeline.trailOf(from, ended, true).place
  }

  /** The outermost first. */
  private recordsOf(change: FileChange | MoveChange): RecordPlace[] {
    if ('path' in change) return recordsAbove(this.placeOf(change), this.recordFiles)
    const { to, ended } = change
    const now = this.timeline.trailOf(to, ended).place
    return [`${now}/`, this.placeBefore(change)].flatMap((path) =>
      recordsAbove(path, this.recordFiles),
    )
  }

  private look(place: RecordPlace): Promise<GoneRecord | null> {
    const looking = this.known.get(place.folder) ?? this.lookOnce(place)
    this.known.set(place.folder, looking)
    return looking
  }

  /** As the folder above it tells. */
  private async wentJustNow(folder: string): Promise<boolean> {
    const above = dirname(folder)
    const found = await lookInside(this.root, above)
    return found ? Date.now() - found.mtimeMs < REPLACED_MS : this.wentJustNow(above)
  }

  private async lookOnce({ folder, file }: RecordPlace): Promise<GoneRecord | null> {
    const isThere = (path: string) => isTakenInside(this.root, path)
    if (await isThere(file)) return null
    const by = this.timeline.remover(file)
    if (by !== undefined) return { folder, by, isKnown: true }
    if (await isThere(folder)) return null
    if (await this.wentJustNow(folder)) await wait(REPLACED_MS)
    if (await isThere(folder)) return null
    return { folder, by, isKnown: Boolean(this.timeline.versionOf(file)) }
  }
}
