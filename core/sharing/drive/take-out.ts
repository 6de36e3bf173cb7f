import { basename } from '../../base/text'
import { OvertakenError } from '../../kernel/model/errors'
import { mergeWork } from '../merge/merge-work'
import type { ConflictHost } from './conflict-host'
import { hasNewCopy } from './find-copy'
import { heldTexts } from './held-texts'
import { OTHERS_WAIT_MS, type TrackedCopy } from './merge-copy'
import type { SeenVersions } from './seen-versions'
import { readSmallText } from './small-text'

/** A copy that is gone. Several machines may merge it at once. */
interface MergedCopy {
  /** When it was first there. */
  since: number
  /** Any text that comes before may be another machine's merge of it. */
  until: number
  /** Another machine merged it just now. */
  isNew: boolean
}

/**
 * Takes out of files what was deleted here and a drive brought back: a teammate's Mac that merges a
 * copy can't know of that.
 */
export class TakeOut {
  /** By file, the copy that is gone since a short while. */
  private readonly merged = new Map<string, MergedCopy>()
  /** Files that changed since the last time. */
  private readonly changed = new Set<string>()

  constructor(
    private readonly host: ConflictHost,
    private readonly seen: SeenVersions,
  ) {}

  noteChange(path: string): void {
    this.changed.add(path)
  }

  noteMerged({ original, since }: TrackedCopy, now: number, isNew: boolean): void {
    const before = this.merged.get(original)
    this.merged.set(original, {
      since: Math.min(since, before?.since ?? since),
      until: now + (this.host.othersWaitMs ?? OTHERS_WAIT_MS),
      isNew: isNew || before?.isNew === true,
    })
  }

  /** What waits in a copy of the files in `waiting` is merged first, with all that is known here. */
  async run(now: number, waiting: ReadonlySet<string>): Promise<void> {
    const news = [...this.merged].flatMap(([path, { isNew }]) => (isNew ? path : []))
    const paths = [...new Set([...this.changed, ...news])].filter((path) => !waiting.has(path))
    this.changed.clear()
    if (this.host.auto) await this.takeOutOf(paths).catch(() => undefined)
    for (const path of paths) {
      const copy = this.merged.get(path)
      if (copy) copy.isNew = false
    }
    for (const [path, { until }] of this.merged)
      if (until < now && !waiting.has(path)) this.merged.delete(path)
  }

  private async takeOutOf(paths: readonly string[]): Promise<void> {
    const entries = paths.length > 0 ? await this.host.history.list().catch(() => []) : []
    const changedHere = new Set(entries.flatMap(({ files }) => files.map(({ path }) => path)))
    for (const path of paths)
      if (changedHere.has(path)) await takeOutOf(this.host, this.seen, path, this.merged.get(path))
  }
}

async function takeOutOf(
  { root, history, ...host }: ConflictHost,
  seen: SeenVersions,
  path: string,
  copy: MergedCopy | undefined,
): Promise<void> {
  const text = await readSmallText(root, path)
  const held = await heldTexts({ history, ...host }, seen, path)
  const place = held.findLastIndex(({ by }) => by !== 'copy')
  const newest = held[place]
  // What a program here put back, somebody wants.
  const isBrought = newest?.by === 'drive' || (copy?.isNew && newest?.by === 'unknown')
  if (text === null || newest?.text !== text || !isBrought) return
  const before = held.slice(0, place)
  const left = copy
    ? await mergeWork('withoutReturned', path, before, text, copy.since)
    : await mergeWork('withoutDeleted', path, before, text, newest.at)
  // A merge of what waits there knows more than this.
  if (left === null || (await hasNewCopy({ root, ...host }, seen, path))) return
  const label = `Take out again what was deleted in ${basename(path)}`
  await history
    .action({ actor: 'you', label, owner: 'teammate' }, () =>
      host.writeFile(path, left, { over: text }),
    )
    .catch((problem) => {
      if (!(problem instanceof OvertakenError)) throw problem // the change brings a new look
    })
}
