import { inGroups } from '../../base/in-groups'
import { dirname } from '../../base/text'
import { isTakenInside } from '../../kernel/inside'
import { APP_FOLDER, isInside } from '../../kernel/workspace-path'
import { mergeKind } from '../merge/merge-kind'
import { computerName } from './computer-name'
import type { ConflictHost, SeenFile } from './conflict-host'
import type { CopyTable } from './copy-table'
import { DriveTime } from './drive-time'
import type { EarlyCopies } from './early-copies'
import { copiesBeside, findCopy, isNamedLikeCopy } from './find-copy'
import { leftBehind, stragglers } from './left-behind'
import { othersWait } from './merge-copy'
import { PlainFiles } from './plain-files'
import type { SeenVersion, SeenVersions } from './seen-versions'
import { readSmallText } from './small-text'
import { holdsTwoRecords } from './two-records'

/** A drive puts a text beside its file and another in its place at about the same time. */
const TOGETHER_MS = 10_000

/** Looks at changed files, and puts those into the table that a drive made copies of others. */
export class CopyFinder {
  private readonly time: DriveTime
  private readonly plain: PlainFiles
  /** This computer's name, which some drives give its copies; known from the first look on. */
  private machine = ''

  constructor(
    private readonly host: ConflictHost,
    private readonly seen: SeenVersions,
    private readonly tracked: CopyTable,
    early: EarlyCopies,
    private readonly closing: AbortSignal,
  ) {
    this.time = new DriveTime(othersWait(host))
    this.plain = new PlainFiles(host, seen, early, (path) => tracked.get(path)?.since)
  }

  /**
   * Gives the copies that may be merged now, and whether others are gone. `isAgain` when nothing
   * changed since the last look.
   */
  async look(
    files: readonly SeenFile[],
    isAgain: boolean,
  ): Promise<{ copies: ReadonlySet<string>; isGone: boolean }> {
    const now = Date.now()
    this.machine = await computerName()
    if (!isAgain) this.time.beginAnew(files, (copy) => this.tracked.get(copy)?.original)
    const isGone = await this.forgetRemoved(files)
    const texts = files.filter(
      ({ path, removed }) => !removed && mergeKind(path) && !path.startsWith(`${APP_FOLDER}/`),
    )
    const others = await this.concerned(files, texts)
    const lookAtAll = (files: SeenFile[]) =>
      inGroups(files, (file) => this.lookAt(file, now).catch(() => []))
    const named = new Set(texts.filter(({ path }) => this.isNamedLikeCopy(path)))
    // First the files themselves: what they held tells what is a copy of them.
    const originals = await lookAtAll(texts.filter((file) => !named.has(file)))
    const copies = await lookAtAll([...named, ...others.map((path) => ({ path }))])
    return { copies: new Set([...originals, ...copies].flat()), isGone }
  }

  /** Whether a change may make a copy of something, or something of a copy. */
  concerns(files: readonly SeenFile[]): boolean {
    const waiting = [...this.time.files, ...this.tracked.all().map(({ path }) => path)]
    const folders = new Set(waiting.map(dirname))
    return files.some(
      ({ path, removed }) => folders.has(dirname(path)) || (!removed && this.isNamedLikeCopy(path)),
    )
  }

  /** The researcher says that it is no copy. */
  async keepAsFile(path: string): Promise<void> {
    this.time.forget(path)
    await this.plain.note(path, true, this.machine)
  }

  private isNamedLikeCopy(path: string): boolean {
    return isNamedLikeCopy(path, this.machine, this.host.drive)
  }

  private async forgetRemoved(files: readonly SeenFile[]): Promise<boolean> {
    let isGone = false
    for (const { path, removed } of files) {
      if (!removed) continue
      if (this.tracked.forgetUnder(path)) isGone = true
      this.time.forget(path)
      if (mergeKind(path)) await this.seen.noteGone(path).catch(() => undefined)
    }
    return isGone
  }

  /** Files that didn't change, but may be something else by now. */
  private async concerned(
    files: readonly SeenFile[],
    texts: readonly SeenFile[],
  ): Promise<string[]> {
    const removed = files.flatMap((file) => (file.removed ? [file.path] : []))
    // Cara's copy of Ben's copy belongs to the plan once his was merged into that.
    const ofCopies = this.tracked
      .all()
      .filter(({ original }) => removed.some((path) => isInside(path, original)))
      .map(({ path }) => path)
    // Ben renamed the Study in which Ana writes.
    const inOldFolders = await stragglers(this.host, this.seen, removed).catch(() => [])
    // What a file waited for may have come.
    const waiting = this.time.files.filter((path) =>
      texts.some((file) => file.path !== path && dirname(file.path) === dirname(path)),
    )
    const first = await this.copiesThatCameFirst(texts).catch(() => [])
    for (const path of first) this.time.noteFirst(path)
    return [...ofCopies, ...inOldFolders, ...waiting, ...first]
  }

  /** A Mac may go to sleep between a copy and its file. */
  private async copiesThatCameFirst(texts: readonly SeenFile[]): Promise<string[]> {
    const copies: string[] = []
    for (const { path, added } of texts)
      if (added && (await this.seen.list(path)).length === 0)
        copies.push(...(await copiesBeside(this.host, path, this.machine)))
    return copies
  }

  /** Gives the copies that may be merged now. */
  private async lookAt({ path, added }: SeenFile, now: number): Promise<string[]> {
    const { host, seen, time, tracked } = this
    if (this.closing.aborted) return []
    const left = time.left(path)
    const isLate = left <= 0
    const found =
      (await leftBehind(host, seen, path, isLate)) ??
      (await findCopy(host, seen, path, { isLate, cameFirst: time.cameFirst(path) }))
    if (found === 'early') {
      time.wait(path, left)
      tracked.lookAgain(path, left)
      return []
    }
    const isCopy = found !== null && found !== 'moved'
    time.known(path, isCopy, left)
    if (found === 'moved') return []
    if (found) {
      const text = (await readSmallText(host.root, path)) ?? ''
      this.plain.noteCopied(text)
      if (!tracked.has(path) && !found.isLarge)
        await host.origins.putAside(text, await this.replacedAt(found.original, now))
      const isDoubtful =
        found.isDoubtful || (await holdsTwoRecords(host, dirname(found.original), this.machine))
      tracked.track(path, { ...found, isDoubtful }, now, text)
      return [path]
    }
    const before = tracked.get(path)
    if (before && !(await isTakenInside(host.root, before.original))) return [] // it may come back
    tracked.forget(path)
    const early = await this.plain.note(path, added === true, this.machine)
    const copies = tracked.all().flatMap((each) => (each.original === path ? [each.path] : []))
    if (!early || tracked.has(early)) return copies
    time.noteFirst(early)
    return [...copies, ...(await this.lookAt({ path: early }, now))]
  }

  /** What a file held until a moment before. */
  private async replacedAt(path: string, now: number): Promise<SeenVersion | undefined> {
    const [before, newest] = (await this.seen.list(path)).slice(-2)
    return newest && newest.at > now - TOGETHER_MS ? before : undefined
  }
}
