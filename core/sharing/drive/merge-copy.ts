import { basename } from '../../base/text'
import { isTakenInside, lookInside } from '../../kernel/inside'
import { OvertakenError } from '../../kernel/model/errors'
import type { ConflictCopy, MergePick, Written } from '../../kernel/model/team'
import { sameMac } from '../../records/model/copy-names'
import { sha256 } from '../../system/hash'
import type { HeldMerge } from '../merge/merge-held'
import { mergeWork } from '../merge/merge-work'
import { readOneOf } from '../merge/one-of'
import { recordTitle } from '../record-title'
import { computerName } from './computer-name'
import type { ConflictHost } from './conflict-host'
import { ConflictPicks } from './conflict-picks'
import type { FoundCopy } from './find-copy'
import { heldTexts } from './held-texts'
import { OwnWrites } from './own-writes'
import type { SeenVersions } from './seen-versions'
import { readSmallText } from './small-text'
import { standsAgain, undoneMerge } from './undone-merges'

/** The machine that made a copy has the first turn to merge it. */
export const OTHERS_WAIT_MS = 2 * 60_000
/** Most of what a drive brings together is here by then. */
const BROUGHT_MS = 3000
/** Nobody is shown the file meanwhile. */
export const SOON_MS = 50
/** So often in that time somebody looks whether more is known by now. */
const ASKED_AGAIN = 24

export interface TrackedCopy extends FoundCopy {
  /** Its Workspace path. */
  path: string
  /** When this machine first saw it, in milliseconds. */
  since: number
  /** It was merged elsewhere, and somebody took that back. */
  cameBack: boolean
}

interface Merge {
  ours: string
  theirs: string
  result: HeldMerge
  /** When the two were first there, in milliseconds. */
  since: number
}

/** Merges copies into their originals, as far as nobody has to decide. */
export class CopyMerger {
  private readonly picks: ConflictPicks
  private readonly own: OwnWrites
  private readonly merges = new Map<string, Merge & { picks: string }>()

  constructor(
    private readonly host: ConflictHost,
    private readonly seen: SeenVersions,
  ) {
    this.picks = new ConflictPicks(host.stateDir)
    this.own = new OwnWrites(host.history)
  }

  /** What a copy held when it was last looked at. */
  lastText(path: string): string | undefined {
    return this.merges.get(path)?.theirs
  }

  forget(path: string): void {
    this.merges.delete(path)
  }

  async pick(path: string, resolutions: Record<string, MergePick>): Promise<void> {
    await this.picks.store(path, { ...(await this.picks.of(path)), ...resolutions })
  }

  forgetPicks(path: string): Promise<void> {
    return this.picks.store(path, null)
  }

  /** Null while another machine may settle it. */
  async offered(copy: TrackedCopy): Promise<ConflictCopy | null> {
    const merge = await this.merged(copy)
    if (merge && (await this.isLeftToOthers(copy, merge))) return null
    // What stands in the file already is about to go: whoever took back its merge sees to that.
    const isOpen = merge && (merge.result.open > 0 || merge.result.text === merge.ours)
    const isEarly = merge && (copy.isDoubtful || isOpen) && (await this.asksIn(copy, merge))
    return isEarly ? null : this.view(copy)
  }

  async view(copy: TrackedCopy): Promise<ConflictCopy | null> {
    const merge = await this.merged(copy)
    if (!merge) return null
    const { path, original, drive, from, isDoubtful: doubtful } = copy
    const stored = await this.picks.of(path)
    const conflicts = merge.result.conflicts.map((conflict) => ({
      ...conflict,
      resolution: stored[conflict.key] ?? null,
    }))
    const declined = conflicts.length === 0 && (await this.isDeclined(copy, merge.theirs))
    const written = {
      ours: await this.written(original, merge.ours),
      theirs: await this.written(path, merge.theirs, from),
    }
    const title = await recordTitle(this.host.root, [original])
    return { copy: path, original, ...title, written, drive, from, conflicts, declined, doubtful }
  }

  /**
   * Merges when nothing needs the researcher and it is this machine's turn. Gives whether it
   * did, or after how many milliseconds the turn comes.
   */
  async attempt(copy: TrackedCopy, asked = false): Promise<boolean | number> {
    const merge = await this.merged(copy)
    if (!merge) return false
    const { ours, theirs, result } = merge
    if (result.open > 0 || (copy.isDoubtful && !asked && result.conflicts.length === 0))
      return this.asksIn(copy, merge)
    const { path, original } = copy
    // With clashes, the researcher's picks say that it is to be merged.
    if (!asked && result.conflicts.length === 0) {
      const wait = this.host.auto && (await this.mergesIn(copy, merge))
      if (wait === false || wait > 0) return wait
    }
    if ((await this.read(path)) !== theirs || (await this.read(original)) !== ours) return false
    const label = `Merge conflict copy ${basename(path)}`
    try {
      await this.host.history.action({ actor: 'you', label, owner: 'teammate' }, async () => {
        if (result.text !== ours) await this.host.writeFile(original, result.text, { over: ours })
        // A drive may have kept another under the same name by now, or an agent written into it.
        await this.host.remove(path, { over: theirs })
      })
    } catch (problem) {
      if (problem instanceof OvertakenError) return false // the change brings a new look
      // Another machine merged it at the same moment.
      if (await isTakenInside(this.host.root, path)) throw problem
    }
    if (result.text !== ours && result.text !== theirs)
      this.host.origins.merged(result.text, [ours, theirs])
    await this.forgetPicks(path)
    return true
  }

  private async written(path: string, text: string, from: string | null = null): Promise<Written> {
    const at = (await lookInside(this.host.root, path))?.mtimeMs ?? 0
    const hash = sha256(text)
    if (await this.own.has(hash)) return { by: 'You', at }
    const present = await this.host.teammates()
    const writer = present.find(({ changes }) => changes.some((mark) => mark.hash === hash))
    return { by: writer?.name ?? from, at }
  }

  private read(path: string): Promise<string | null> {
    return readSmallText(this.host.root, path)
  }

  private async merged({ path, original }: TrackedCopy): Promise<Merge | null> {
    const [ours, theirs] = await Promise.all([this.read(original), this.read(path)])
    if (ours === null || theirs === null) return null
    const stored = await this.picks.of(path)
    const before = this.merges.get(path)
    const picks = JSON.stringify(stored)
    const isSame = before?.ours === ours && before.theirs === theirs
    if (isSame && before.picks === picks && !before.result.isUnsure) return before
    const sides = [ours, theirs] as const
    const held = await heldTexts(this.host, this.seen, original, ...sides)
    const onlyOne = await readOneOf(this.host.root)
    const result = await mergeWork('mergeHeld', original, held, ...sides, stored, onlyOne)
    const since = isSame ? before.since : Date.now()
    const merge = { ours, theirs, result, picks, since }
    this.merges.set(path, merge)
    return merge
  }

  /**
   * Whoever took back the merge of a copy decides on it. Whoever merged one takes it away, or puts it back
   * with what the file held: until that comes, the file still has the copy's words.
   */
  private async isLeftToOthers(
    { path }: TrackedCopy,
    { ours, theirs, result }: Merge,
  ): Promise<boolean> {
    const { history, origins } = this.host
    if (await undoneMerge(history, path, sha256(theirs))) return false
    if (await origins.isTakenBack(theirs)) return true
    return result.text === ours && origins.isMergedElsewhere(theirs, ours)
  }

  /** Whether somebody took back the merge of this very copy. */
  private async isDeclined({ path, cameBack }: TrackedCopy, theirs: string): Promise<boolean> {
    if (cameBack) return true
    return (await undoneMerge(this.host.history, path, sha256(theirs))) !== undefined
  }

  /** In how many milliseconds it is merged unasked, or whether that is worth another look. */
  private async mergesIn(copy: TrackedCopy, merge: Merge): Promise<number | false> {
    const { ours, theirs, result } = merge
    if (await this.isLeftToOthers(copy, merge)) return false
    if (!(await this.isDeclined(copy, theirs))) return this.turnIn(copy, merge)
    const undone = await undoneMerge(this.host.history, copy.path, sha256(theirs))
    const isThere = result.text === ours && undone
    if (isThere && (await standsAgain(this.host, undone, copy.original, ours))) return 0
    // What a teammate wrote over may be known only in a moment, for which nobody has to wait.
    const wait = await this.asksIn(copy, merge)
    return wait && Math.max(wait, this.turnMs / ASKED_AGAIN)
  }

  /** In how many milliseconds this machine merges: first, the one that made the copy has its turn. */
  private async turnIn(copy: TrackedCopy, merge: Merge): Promise<number> {
    // Two that merge at once would make the next copy.
    const machine = await computerName()
    const share = Number.parseInt(sha256(machine + copy.path).slice(0, 4), 16) / 0x10000
    return this.waitFor(copy, merge, 1 + share)
  }

  /** In how many milliseconds the researcher is asked. */
  private async asksIn(copy: TrackedCopy, merge: Merge): Promise<number | false> {
    // Whoever made the copy is there; where both began, another machine may know, and merges sooner.
    const mayBeKnown = merge.result.isUnsure && (await this.host.origins.hasOthers())
    const ownTurns = mayBeKnown ? 2.5 : 1 / 8
    const turns = (await this.isOwn(copy, merge)) ? ownTurns : 4
    const wait = this.host.auto ? await this.waitFor(copy, merge, turns) : 0
    return wait > 0 && wait
  }

  private get turnMs(): number {
    return this.host.othersWaitMs ?? OTHERS_WAIT_MS
  }

  /** What others know of where both began is here any moment: a drive brings it by itself. */
  private async waitFor(copy: TrackedCopy, merge: Merge, turns: number): Promise<number> {
    const isOwn = await this.isOwn(copy, merge)
    const turn = this.turnMs
    const now = Date.now()
    if (!merge.result.isUnsure) return isOwn ? 0 : copy.since + turns * turn - now
    const again = isOwn && now < merge.since + BROUGHT_MS ? SOON_MS : turn / ASKED_AGAIN
    return Math.min(merge.since + turns * turn - now, again)
  }

  /** Not every drive names the machine, but the one that made a copy had its text in the file. */
  private async isOwn({ path, original, from }: TrackedCopy, { theirs }: Merge): Promise<boolean> {
    if (from && sameMac(from, await computerName())) return true
    const wasThere = (file: string) => this.seen.has(file, theirs)
    return (await wasThere(original)) || (await wasThere(path)) || this.host.origins.wrote(theirs)
  }
}
