import { dirname } from '../../base/text'
import { isTakenInside, lookInside, writeInside } from '../../kernel/inside'
import { sha256 } from '../../system/hash'
import type { ConflictHost } from './conflict-host'
import { copiesBeside, isCopyBeside } from './find-copy'
import type { SeenVersion, SeenVersions } from './seen-versions'

interface Taken {
  path: string
  /** When it was taken away, in milliseconds. */
  at: number
}

/**
 * A drive put Ana's text beside the plan, and her lid closed before it brought Ben's. By the time that
 * comes, her copy was taken away, as the plan said the same, or counts as a duplicate that she made.
 */
export class EarlyCopies {
  /** Merged copies, by the hash of what they held: two files may have held the same. */
  private taken: Promise<Map<string, Taken[]>> | undefined

  constructor(
    private readonly host: ConflictHost,
    private readonly seen: SeenVersions,
  ) {}

  async noteTaken(path: string, text: string): Promise<void> {
    add(await this.all(), sha256(text), { path, at: Date.now() })
  }

  /** A text came over what a file held: gives the copy of that, which is there again. */
  async copyOf(
    path: string,
    text: string,
    replaced: SeenVersion,
    machine: string,
  ): Promise<string | null> {
    const { root, drive, origins } = this.host
    const standing = await this.standing(path, replaced, machine)
    const isOfFile = (each: Taken) =>
      dirname(each.path) === dirname(path) && isCopyBeside(each.path, path, machine, drive)
    const taken = standing ? undefined : (await this.all()).get(replaced.hash)?.findLast(isOfFile)
    if (taken && (taken.at < replaced.at || (await isTakenInside(root, taken.path)))) return null
    const copy = standing ?? taken?.path
    const before = copy && (await this.seen.text(path, replaced.hash))
    if (!before || hasAll(text, before)) return null
    if ((await origins.comesFrom(text, before)) === true) return null
    // As if it had never been away: it is merged, or somebody is asked.
    if (taken) await writeInside(root, copy, before)
    return copy
  }

  /** One that counts as a duplicate. What was written after that took the place of nothing else. */
  private async standing(
    path: string,
    { hash }: SeenVersion,
    machine: string,
  ): Promise<string | null> {
    const written = (await lookInside(this.host.root, path))?.mtimeMs ?? 0
    for (const copy of await copiesBeside(this.host, path, machine)) {
      const own = (await this.seen.list(copy)).at(-1)
      if (own?.hash === hash && written < own.at) return copy
    }
    return null
  }

  private all(): Promise<Map<string, Taken[]>> {
    this.taken ??= this.read().catch((problem) => {
      this.taken = undefined // a folder that can't be read for a moment
      throw problem
    })
    return this.taken
  }

  /** Those from before the app was opened. */
  private async read(): Promise<Map<string, Taken[]>> {
    const taken = new Map<string, Taken[]>()
    const entries = await this.host.history.listWithMerges()
    const oldestFirst = entries.toSorted((a, b) => Date.parse(a.at) - Date.parse(b.at))
    for (const { owner, undoneBy, at, files } of oldestFirst)
      if (owner === 'teammate' && !undoneBy)
        for (const { path, before, after } of files)
          if (before && after === null) add(taken, before, { path, at: Date.parse(at) })
    return taken
  }
}

function add(taken: Map<string, Taken[]>, hash: string, copy: Taken): void {
  taken.set(hash, [...(taken.get(hash) ?? []), copy])
}

function hasAll(text: string, before: string): boolean {
  const lines = new Set(text.split('\n'))
  return before.split('\n').every((line) => lines.has(line))
}
