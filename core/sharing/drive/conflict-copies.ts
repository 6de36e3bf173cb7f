import { AsyncLocalStorage } from 'node:async_hooks'
import { setTimeout as wait } from 'node:timers/promises'
import { createChain } from '../../base/chain'
import { inGroups } from '../../base/in-groups'
import { basename, comparePlain, dirname } from '../../base/text'
import { filesBelow } from '../../kernel/file-tree'
import { isTakenInside } from '../../kernel/inside'
import { createListeners } from '../../kernel/listeners'
import { WorkspacePathError } from '../../kernel/model/errors'
import type { ConflictCopy, MergePick } from '../../kernel/model/team'
import { APP_FOLDER, isInside } from '../../kernel/workspace-path'
import { studyOf } from '../../records/model/paths'
import { mergeKind } from '../merge/merge-kind'
import { computerName } from './computer-name'
import type { ConflictHost } from './conflict-host'
import { CopyTable } from './copy-table'
import { copiesBeside, findCopy, isNamedLikeCopy } from './find-copy'
import { clearAway, leftBehind, stragglers } from './left-behind'
import { CopyMerger, OTHERS_WAIT_MS, SOON_MS } from './merge-copy'
import { PlainFiles } from './plain-files'
import { type SeenVersion, SeenVersions } from './seen-versions'
import { readSmallText } from './small-text'

const DAY_MS = 24 * 60 * 60_000
/** A drive puts a text beside its file and another in its place at about the same time. */
const TOGETHER_MS = 10_000

export interface SeenFile {
  path: string
  removed?: boolean
  added?: boolean
}

export interface ConflictCopies {
  look(files: SeenFile[]): Promise<void>
  /** Whether copies may be merged once these are looked at. */
  mayMerge(files: SeenFile[]): boolean
  list(): Promise<ConflictCopy[]>
  resolve(
    copy: string,
    resolutions: Record<string, MergePick>,
    merge?: boolean,
  ): Promise<ConflictCopy | null>
  discard(copy: string): Promise<void>
  keep(copy: string): Promise<void>
  onChange(listener: () => void): () => void
  idle(): Promise<void>
  close(): void
}

/**
 * Finds the copies that a drive keeps when two machines change one file, and has
 * each merged into its original; what only a person can decide is offered.
 */
export function createConflictCopies(host: ConflictHost): ConflictCopies {
  const { root, history } = host
  const seen = new SeenVersions(host.stateDir, (hashes) => host.origins.lastHad(hashes))
  const merger = new CopyMerger(host, seen)
  const tracked = new CopyTable(merger, lookAgain)
  const plain = new PlainFiles(host, seen, (path) => tracked.get(path)?.since)
  /** Copies that came so long before their file that they counted as files of their own. */
  const late = new Set<string>()
  /** Since when there are files that may turn out to be copies, not counting while this Mac sleeps. */
  const early = new Map<string, number>()
  /** Copies that had their time: given it anew at each look, they would never be merged. */
  const ripe = new Set<string>()
  /** Those that wait for another look. */
  const again = new Set<string>()
  const waitMs = host.othersWaitMs ?? OTHERS_WAIT_MS
  /** When the look under way began. */
  let now = 0
  /** When texts of files that are long gone were last cleared away. */
  let clearedAt = 0
  /** This computer's name, which some drives give its copies; known from the first look on. */
  let machine = ''
  const changes = createListeners<[]>()
  const queue = createChain()
  // A merge is an entry of its own in the History, also when whoever asks is in the middle of one.
  const detached = AsyncLocalStorage.snapshot()
  let closed = false

  const queued = <T>(work: () => Promise<T>): Promise<T> => detached(() => queue.run(work))

  /** `isAgain` when nothing changed since the last look. */
  async function lookAt(files: SeenFile[], isAgain: boolean): Promise<void> {
    let isChanged = false
    now = Date.now()
    machine = await computerName()
    if (!isAgain)
      for (const copy of ripe) {
        const original = tracked.get(copy)?.original
        if (!original || files.some(({ path }) => path === copy || path === original))
          ripe.delete(copy)
      }
    for (const { path, removed } of files)
      if (removed) {
        if (tracked.forgetUnder(path)) isChanged = true
        early.delete(path)
        late.delete(path)
        if (mergeKind(path)) await seen.noteGone(path).catch(() => undefined)
      }
    const texts = files.filter(
      ({ path, removed }) => !removed && mergeKind(path) && !path.startsWith(`${APP_FOLDER}/`),
    )
    // Cara's copy of Ben's copy belongs to the plan once his was merged into that.
    const left = tracked
      .all()
      .flatMap(({ path, original }) =>
        files.some((file) => file.removed && isInside(file.path, original)) ? { path } : [],
      )
    const removed = files.flatMap((file) => (file.removed ? [file.path] : []))
    for (const path of await stragglers(host, seen, removed).catch(() => [])) left.push({ path })
    for (const path of early.keys())
      if (texts.some((file) => file.path !== path && dirname(file.path) === dirname(path)))
        left.push({ path })
    for (const path of await lateCopies(texts).catch(() => [])) {
      late.add(path)
      left.push({ path })
    }
    const lookAtAll = (files: SeenFile[]) =>
      inGroups(files, (file) => lookAtText(file).catch(() => []))
    const isNamed = texts.map(({ path }) => isNamedLikeCopy(path, machine, host.drive))
    // First the files themselves: what they held tells what is a copy of them.
    const originals = await lookAtAll(texts.filter((_, at) => !isNamed[at]))
    const others = await lookAtAll([...texts.filter((_, at) => isNamed[at]), ...left])
    const found = [...originals, ...others].flat()
    for (const copy of new Set(found)) {
      if (closed) return
      isChanged = true
      // Another program may hold the file, and nothing tells when it lets go.
      await attempt(copy).catch(() => tracked.lookAgain(copy, waitMs))
    }
    if (isChanged) changes.tell()
    if (now - clearedAt < DAY_MS) return
    clearedAt = now
    await seen.clearAway(await filesBelow(root))
  }

  /** A Mac may go to sleep between a copy and its file. */
  async function lateCopies(texts: readonly SeenFile[]): Promise<string[]> {
    const copies: string[] = []
    for (const { path, added } of texts)
      if (added && (await seen.list(path)).length === 0)
        copies.push(...(await copiesBeside(host, path, machine)))
    return copies
  }

  /** Gives the copies that may be merged now. */
  async function lookAtText({ path, added }: SeenFile): Promise<string[]> {
    if (closed) return []
    const since = early.get(path) ?? performance.now()
    const wait = ripe.has(path) ? 0 : since + waitMs - performance.now()
    const copy =
      (await leftBehind(host, seen, path, wait <= 0)) ??
      (await findCopy(host, seen, path, wait <= 0, late.has(path)))
    if (copy === 'early') {
      early.set(path, since)
      tracked.lookAgain(path, wait)
      return []
    }
    early.delete(path)
    if (copy === 'moved') return []
    if (copy) {
      if (wait <= 0) ripe.add(path)
      const text = (await readSmallText(root, path)) ?? ''
      plain.noteCopied(text)
      if (!tracked.has(path)) await host.origins.putAside(text, await replacedNow(copy.original))
      tracked.track(path, copy, now, text)
      return [path]
    }
    const before = tracked.get(path)
    if (before && !(await isTakenInside(root, before.original))) return [] // it may come back
    tracked.forget(path)
    await plain.note(path, added === true, machine)
    return tracked.all().flatMap((each) => (each.original === path ? [each.path] : []))
  }

  /** What a file held until a moment ago. */
  async function replacedNow(path: string): Promise<SeenVersion | undefined> {
    const [before, newest] = (await seen.list(path)).slice(-2)
    return newest && newest.at > now - TOGETHER_MS ? before : undefined
  }

  async function attempt(copy: string, asked?: boolean): Promise<boolean> {
    const found = tracked.get(copy)!
    const done = await merger.attempt(found, asked)
    if (done === true) {
      const study = studyOf(copy)
      if (study && study !== studyOf(found.original)) await clearAway(root, study)
    }
    tracked.tried(copy, done)
    return done === true
  }

  function mayMerge(files: SeenFile[]): boolean {
    if (!host.auto) return false
    const waiting = [...early.keys(), ...tracked.all().map(({ path }) => path)]
    const folders = new Set(waiting.map(dirname))
    const isOne = ({ path, removed }: SeenFile) =>
      folders.has(dirname(path)) || (!removed && isNamedLikeCopy(path, machine, host.drive))
    return merging > 0 || files.some(isOne)
  }

  const look = (files: SeenFile[]) =>
    queued(async () => {
      if (!closed) await lookAt(files, false)
    })

  /** All whose time has come by then are looked at together, or a slow Mac would never catch up. */
  function lookAgain(path: string): void {
    const isQueued = again.size > 0
    again.add(path)
    if (isQueued) return
    void queued(async () => {
      const files = [...again].map((path) => ({ path }))
      again.clear()
      if (!closed) await lookAt(files, true)
    })
  }

  /** Looks under way that may merge copies: what comes meanwhile may belong to those. */
  let merging = 0

  return {
    async look(files) {
      const isMerge = mayMerge(files)
      if (isMerge) merging++
      await look(files)
        .then(async () => {
          while (isMerge && tracked.anySoon && !closed) await wait(SOON_MS)
        })
        .finally(() => {
          if (isMerge) merging--
        })
    },
    mayMerge,
    async list() {
      await queue.idle()
      const copies = tracked.all().sort((a, b) => comparePlain(a.path, b.path))
      const views = await inGroups(copies, (copy) => merger.offered(copy).catch(() => null))
      return views.filter(
        (each) => each !== null && (each.conflicts.length > 0 || each.declined || each.doubtful),
      ) as ConflictCopy[]
    },
    resolve: (copy, resolutions, merge) =>
      queued(async () => {
        const found = tracked.get(copy)
        if (!found)
          throw new WorkspacePathError(`No conflict copy ${copy}: it was merged or removed.`)
        await merger.pick(copy, resolutions)
        const isMerged = await attempt(copy, merge)
        changes.tell()
        return isMerged ? null : merger.view(found)
      }),
    discard: (copy) =>
      queued(async () => {
        if (!tracked.has(copy)) return
        const label = `Delete conflict copy ${basename(copy)}`
        const remove = history.action({ actor: 'you', label }, () => host.remove(copy))
        await remove.catch(async (problem) => {
          // Another machine merged or deleted it at the same moment.
          if (await isTakenInside(root, copy)) throw problem
        })
        tracked.forget(copy)
        await merger.forgetPicks(copy)
        changes.tell()
      }),
    keep: (copy) =>
      queued(async () => {
        if (!tracked.has(copy)) return
        tracked.forget(copy)
        await plain.note(copy, true, machine)
        changes.tell()
      }),
    onChange: changes.add,
    idle: queue.idle,
    close() {
      closed = true
      tracked.close()
      changes.clear()
    },
  }
}
