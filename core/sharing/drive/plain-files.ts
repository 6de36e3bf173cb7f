import { isTakenInside } from '../../kernel/inside'
import { whileNobodyWrites } from '../../kernel/writing-lock'
import { sha256 } from '../../system/hash'
import type { ConflictHost } from './conflict-host'
import type { EarlyCopies } from './early-copies'
import { copiesBeside } from './find-copy'
import { GONE, type SeenVersion, type SeenVersions } from './seen-versions'
import { readSmallText } from './small-text'

/** Remembers what files held that are no copies, and tells the team where their texts came from. */
export class PlainFiles {
  /** Which file held a text since the Workspace opened: a renamed one is nobody's new work. */
  private readonly known = new Map<string, string>()
  /** All that copies held. Where Ben's becomes the plan as it is, it didn't come from Ana's text there. */
  private readonly copied = new Set<string>()

  constructor(
    private readonly host: ConflictHost,
    private readonly seen: SeenVersions,
    private readonly early: EarlyCopies,
    /** Since when a file is known as a copy. */
    private readonly copySince: (path: string) => number | undefined,
  ) {}

  /** A copy holds it. */
  noteCopied(text: string): void {
    this.copied.add(sha256(text))
  }

  /**
   * `machine` is this computer's name. Gives a copy that turned out to be one only now, as a drive
   * brought what takes its place.
   */
  async note(path: string, added: boolean, machine: string): Promise<string | null> {
    const { host, seen } = this
    let versions = await seen.list(path)
    const state = versions.length > 0 || added ? await host.stateDir() : null
    // In the middle of Ana's change, what a drive puts over it would count as what she began with.
    const text = await whileNobodyWrites(state, path, () => readSmallText(host.root, path))
    // Now the History knows what was written here.
    if (host.auto) host.origins.changed()
    if (text === null) return null
    const hash = sha256(text)
    const old = this.known.get(hash)
    this.known.set(hash, path)
    const isMoved = versions.length === 0 && old !== undefined && old !== path
    if (isMoved && !(await isTakenInside(host.root, old))) {
      await seen.move(old, path)
      versions = await seen.list(path)
    }
    const newest = versions.at(-1)
    if (newest?.hash === hash) return null
    const isReplaced = newest && newest.hash !== GONE && host.auto
    const early = isReplaced ? await this.early.copyOf(path, text, newest, machine) : null
    const mayBeSaid = isReplaced && !this.copied.has(hash)
    if (mayBeSaid && !(await this.isPutAside(path, newest, machine)))
      host.origins.saw(hash, newest.hash)
    if (host.onSeen) {
      const first = added && !isMoved ? '' : null
      const before = newest && !isMoved ? await seen.text(path, newest.hash) : first
      await host.onSeen(path, before, text).catch(() => undefined)
    }
    await seen.note(path, text, versions).catch(() => undefined)
    return early
  }

  /** Whether a drive has put a version of a file beside it, or what came from that. */
  private async isPutAside(path: string, newest: SeenVersion, machine: string) {
    const { hash, at } = newest
    const { root, origins } = this.host
    for (const copy of await copiesBeside(this.host, path, machine)) {
      const text = await readSmallText(root, copy)
      if (text === null) continue
      if (sha256(text) === hash) return true
      const since = this.copySince(copy)
      // It was put aside for an earlier text of the file, or is Ben's, and his Mac put it aside.
      if (since !== undefined && (since < at || (await origins.isByOthers(text)))) continue
      if (await origins.mayBeRelated(text, newest)) return true
    }
    return false
  }
}
