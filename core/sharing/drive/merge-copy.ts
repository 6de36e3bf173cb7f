import { basename } from '../../base/text'
import { isTakenInside, lookInside } from '../../kernel/inside'
import { OvertakenError } from '../../kernel/model/errors'
import type { ConflictCopy, MergePick, Written } from '../../kernel/model/team'
import { sameMac } from '../../records/model/copy-names'
import { NOTES_FILE, pathForm } from '../../records/model/paths'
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
import { pickOne } from './large-copy'
import { OwnWrites } from './own-writes'
import type { SeenVersions } from './seen-versions'
import { readSmallText } from './small-text'
import { standsAgain, undoneMerge } from './undone-merges'

const MINUTE_MS = 60_000

/** The machine that made a copy has the first turn to merge it. Tests wait less, here and below. */
export const OTHERS_WAIT_MS = 2 * MINUTE_MS
export const othersWait = ({ othersWaitMs = OTHERS_WAIT_MS }: ConflictHost): number => othersWaitMs

/** In the folder of a Session, Document or Dataset. */
const IN_RECORD = pathForm('studies/*/*/*/*')

interface Waits {
  /** Until it is merged, where nobody has to decide. */
  merge: number
  /** Until the researcher is asked, where both changed the same words. */
  ask: number
}

/**
 * When Ana's Mac does something about a copy. It is unsure while nobody has said where one of the texts
 * came from: Ben's Mac may, and its drive brings that by itself.
 */
const WAITS = {
  /** Her own Mac made the copy, and she is there to be asked. */
  own: { merge: 0, ask: 0 },
  /** What Ben says comes within minutes. Merged sooner, what he deleted would be back. */
  ownUnsure: { merge: OTHERS_WAIT_MS, ask: 5 * MINUTE_MS },
  /** Nobody else has ever said anything, but the drive may be about to bring the rest. */
  ownAlone: { merge: OTHERS_WAIT_MS, ask: 15_000 },
  /** Ben's Mac made it, and merges it or asks him; unless it is closed. */
  others: { merge: OTHERS_WAIT_MS, ask: 8 * MINUTE_MS },
} satisfies Record<string, Waits>

/** Two Macs that merge at once would make the next copy: each waits up to so much longer. */
const APART_MS = OTHERS_WAIT_MS
/** While it is unsure, so often somebody looks whether more is known by now. */
const LOOK_AGAIN_MS = 5000
/** Most of what a drive brings together is here by then. */
export const BROUGHT_MS = 3000
/** Nobody is shown the file meanwhile, so somebody looks much more often. */
export const SOON_MS = 50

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
    if (!merge || (await this.isLeftToOthers(copy, merge))) return null
    const { ours, result } = merge
    // Ben took back a merge, and his drive has brought the copy again, but not yet the file without it.
    const isThere = result.text === ours
    const mayBeSettled = copy.isDoubtful || isThere || result.open > 0
    if (mayBeSettled && (await this.asksIn(copy, merge))) return null
    return this.view(copy)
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
    const now = await this.read(copy)
    if (now[0] !== ours || now[1] !== theirs) return false
    const label = `Merge conflict copy ${basename(path)}`
    try {
      await this.host.history.action({ actor: 'you', label, owner: 'teammate' }, async () => {
        if (copy.isLarge) {
          const isOther = result.text === theirs
          await this.host.remove(isOther ? original : path, { keep: true })
          return isOther ? this.host.rename(path, original) : undefined
        }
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
    if (await this.own.areMine(hash)) return { by: 'You', at }
    const present = await this.host.teammates()
    const writer = present.find(({ changes }) => changes.some((mark) => mark.hash === hash))
    return { by: writer?.name ?? from, at }
  }

  /** What the file and its copy hold; of large ones the hashes. */
  private read({ path, original, isLarge }: TrackedCopy): Promise<(string | null)[]> {
    const { root, history } = this.host
    const read = (file: string) => (isLarge ? history.hashOf(file) : readSmallText(root, file))
    return Promise.all([original, path].map(read))
  }

  private async merged(copy: TrackedCopy): Promise<Merge | null> {
    const { path, original, isLarge } = copy
    const [ours = null, theirs = null] = await this.read(copy)
    if (ours === null || theirs === null || (isLarge && ours === theirs)) return null
    const stored = await this.picks.of(path)
    const before = this.merges.get(path)
    const picks = JSON.stringify(stored)
    const isSame = before?.ours === ours && before.theirs === theirs
    if (isSame && before.picks === picks && !before.result.isUnsure) return before
    const sides = [ours, theirs] as const
    const result = isLarge
      ? await pickOne(this.host, copy, sides, stored)
      : await this.mergeTexts(original, sides, stored)
    const since = isSame ? before.since : Date.now()
    const merge = { ours, theirs, result, picks, since }
    this.merges.set(path, merge)
    return merge
  }

  private async mergeTexts(
    original: string,
    sides: readonly [string, string],
    picks: Record<string, MergePick>,
  ): Promise<HeldMerge> {
    const held = await heldTexts(this.host, this.seen, original, ...sides)
    const onlyOne = await readOneOf(this.host.root)
    return mergeWork('mergeHeld', original, held, ...sides, picks, onlyOne)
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
    if (!(await this.isDeclined(copy, theirs))) {
      const wait = await this.waitFor('merge', copy, merge)
      return wait > 0 ? wait : this.otherRecordIn(copy, merge)
    }
    const undone = await undoneMerge(this.host.history, copy.path, sha256(theirs))
    const isThere = result.text === ours && undone
    if (isThere && (await standsAgain(this.host, undone, copy.original, ours))) return 0
    const wait = await this.asksIn(copy, merge)
    return wait && Math.max(wait, this.scaled(LOOK_AGAIN_MS))
  }

  /**
   * In how many milliseconds the drive has brought what would say that two people each imported an interview
   * of one name. Whoever takes Notes misses theirs until then, so those wait a moment only.
   */
  private async otherRecordIn({ original, since }: TrackedCopy, { ours, theirs }: Merge) {
    const isNotes = basename(original) === NOTES_FILE
    const left = since + (isNotes ? BROUGHT_MS : this.scaled(OTHERS_WAIT_MS)) - Date.now()
    if (left <= 0 || !IN_RECORD.test(original)) return 0
    if (await this.host.origins.haveSameStart(ours, theirs)) return 0
    return isNotes ? SOON_MS : left
  }

  /** In how many milliseconds the researcher is asked; false when that may be now. */
  private async asksIn(copy: TrackedCopy, merge: Merge): Promise<number | false> {
    const wait = this.host.auto ? await this.waitFor('ask', copy, merge) : 0
    return wait > 0 && wait
  }

  private async waitFor(what: keyof Waits, copy: TrackedCopy, merge: Merge): Promise<number> {
    const waits = await this.waitsOf(copy, merge)
    const apart =
      what === 'merge' && waits !== WAITS.own ? APART_MS * (await shareOf(copy.path)) : 0
    const { isUnsure } = merge.result
    const since = isUnsure ? merge.since : copy.since
    const now = Date.now()
    const left = since + this.scaled(waits[what] + apart) - now
    if (!isUnsure) return left
    const isSoon = waits !== WAITS.others && now < since + BROUGHT_MS
    return Math.min(left, isSoon ? SOON_MS : this.scaled(LOOK_AGAIN_MS))
  }

  private async waitsOf(copy: TrackedCopy, merge: Merge): Promise<Waits> {
    if (!(await this.isOwn(copy, merge))) return WAITS.others
    if (!merge.result.isUnsure) return WAITS.own
    return (await this.host.origins.hasOthers()) ? WAITS.ownUnsure : WAITS.ownAlone
  }

  private scaled(ms: number): number {
    return ms * (othersWait(this.host) / OTHERS_WAIT_MS)
  }

  /** Not every drive names the machine, but the one that made a copy had its text in the file. */
  private async isOwn(copy: TrackedCopy, { theirs }: Merge): Promise<boolean> {
    const { path, original, from, isLarge } = copy
    if (isLarge) return true // no other machine settles it unasked
    if (from && sameMac(from, await computerName())) return true
    const wasThere = (file: string) => this.seen.has(file, theirs)
    return (await wasThere(original)) || (await wasThere(path)) || this.host.origins.wrote(theirs)
  }
}

/** Between 0 and 1, another on each machine. */
async function shareOf(path: string): Promise<number> {
  return Number.parseInt(sha256((await computerName()) + path).slice(0, 4), 16) / 0x10000
}
