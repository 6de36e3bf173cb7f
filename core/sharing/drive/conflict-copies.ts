import { AsyncLocalStorage } from 'node:async_hooks'
import { join } from 'node:path'
import { createChain } from '../../base/chain'
import { inGroups } from '../../base/in-groups'
import { basename, comparePlain } from '../../base/text'
import { createListeners } from '../../kernel/listeners'
import { OvertakenError, WorkspacePathError } from '../../kernel/model/errors'
import type { ConflictCopy } from '../../kernel/model/team'
import type { ConflictCopies, ConflictHost, SeenFile } from '../../kernel/neighbours'
import { APP_FOLDER, isInside, isThere } from '../../kernel/workspace-path'
import { sha256 } from '../../system/hash'
import { quickStat } from '../../system/quick-stat'
import { mergeKind } from '../merge/merge-kind'
import type { MergeResult } from '../merge/merge-text'
import { mergeWork } from '../merge/merge-work'
import { type CopyName, computerName, sameMac } from './conflict-names'
import { ConflictPicks } from './conflict-picks'
import { findCopy } from './find-copy'
import { findStart } from './find-start'
import { SeenVersions } from './seen-versions'
import { readSmallText } from './small-text'

/** The machine that made a copy has the first turn to merge it. */
const OTHERS_WAIT_MS = 2 * 60_000

interface Tracked extends CopyName {
  /** When this machine first saw it, in milliseconds. */
  since: number
  /** It was merged elsewhere, and somebody took that back. */
  cameBack: boolean
  timer?: NodeJS.Timeout
}

interface Merge {
  ours: string
  theirs: string
  result: MergeResult
}

/**
 * Finds the copies that a drive keeps when two machines change one file, and
 * merges each into its original; what only a person can decide is offered.
 */
export function createConflictCopies(host: ConflictHost): ConflictCopies {
  const { root, history, othersWaitMs = OTHERS_WAIT_MS } = host
  const seen = new SeenVersions(host.stateDir)
  const picks = new ConflictPicks(host.stateDir)
  const tracked = new Map<string, Tracked>()
  /** The last text of copies that others took away. */
  const gone = new Map<string, string>()
  /** What files held since the Workspace opened: a renamed file is nobody's new work. */
  const known = new Set<string>()
  const merges = new Map<string, Merge & { picks: string }>()
  const changes = createListeners<[]>()
  const queue = createChain()
  // Whoever asks may be inside an action, which merges are no part of.
  const detached = AsyncLocalStorage.snapshot()
  let closed = false

  const queued = <T>(work: () => Promise<T>): Promise<T> => detached(() => queue.run(work))
  const read = (path: string) => readSmallText(join(root, path))

  function forget(copy: string): void {
    clearTimeout(tracked.get(copy)?.timer)
    tracked.delete(copy)
    merges.delete(copy)
  }

  function forgetUnder(path: string): boolean {
    const copies = [...tracked.keys()].filter((copy) => isInside(path, copy))
    for (const copy of copies) {
      const theirs = merges.get(copy)?.theirs
      if (theirs !== undefined) gone.set(copy, sha256(theirs))
      forget(copy)
    }
    return copies.length > 0
  }

  async function lookAt(files: SeenFile[]): Promise<void> {
    let isChanged = false
    for (const { path, removed } of files) if (removed && forgetUnder(path)) isChanged = true
    const texts = files.filter(
      ({ path, removed }) => !removed && mergeKind(path) && !path.startsWith(`${APP_FOLDER}/`),
    )
    // A copy of a copy that was merged belongs to what that one was merged into.
    const left = [...tracked].flatMap(([path, { original }]) =>
      files.some((file) => file.removed && isInside(file.path, original)) ? { path } : [],
    )
    const found = await inGroups([...texts, ...left], (file) => lookAtText(file).catch(() => []))
    for (const copy of new Set(found.flat())) {
      if (closed) return
      isChanged = true
      await attempt(copy).catch(() => false)
    }
    if (isChanged) changes.tell()
  }

  /** Gives the copies that may be merged now. */
  async function lookAtText({ path, added }: SeenFile): Promise<string[]> {
    if (closed) return []
    const copy = await findCopy(host, seen, path)
    if (copy) {
      const { since = Date.now(), cameBack, timer } = tracked.get(path) ?? {}
      const isBack = async () =>
        gone.has(path) && gone.get(path) === sha256((await read(path)) ?? '')
      tracked.set(path, { ...copy, since, timer, cameBack: cameBack ?? (await isBack()) })
      gone.delete(path)
      return [path]
    }
    const before = tracked.get(path)
    if (before && !(await isThere(join(root, before.original)))) return [] // it may come back
    forget(path)
    const text = await read(path)
    if (text !== null) await note(path, text, added === true)
    return [...tracked].flatMap(([each, { original }]) => (original === path ? [each] : []))
  }

  async function note(path: string, text: string, added: boolean): Promise<void> {
    const versions = await seen.list(path)
    const newest = versions.at(-1)
    const hash = sha256(text)
    const isMoved = !newest && known.has(hash)
    known.add(hash)
    if (newest?.hash === hash) return
    if (host.onSeen) {
      const first = added && !isMoved ? '' : null
      const before = newest ? await seen.text(path, newest.hash) : first
      await host.onSeen(path, before, text).catch(() => undefined)
    }
    const written = newest ? undefined : (await quickStat(join(root, path)))?.mtimeMs
    await seen.note(path, text, versions, written).catch(() => undefined)
  }

  async function merged(copy: string): Promise<Merge | null> {
    const { original } = tracked.get(copy)!
    const [ours, theirs] = await Promise.all([read(original), read(copy)])
    if (ours === null || theirs === null) return null
    const stored = await picks.of(copy)
    const before = merges.get(copy)
    const asked = JSON.stringify(stored)
    if (before?.ours === ours && before.theirs === theirs && before.picks === asked) return before
    const start = await findStart(host, seen, { copy, original }, ours, theirs)
    const result = await mergeWork('mergeText', original, start, ours, theirs, stored)
    const merge = { ours, theirs, result, picks: asked }
    merges.set(copy, merge)
    return merge
  }

  /** Whether somebody took back the merge of this very copy. */
  async function isDeclined(copy: string, theirs: string): Promise<boolean> {
    if (tracked.get(copy)?.cameBack) return true
    const hash = sha256(theirs)
    const entries = await history.list()
    // While an undo is under way, the file is back already and the entry not yet marked.
    const undone = new Set(entries.map(({ undoes }) => undoes))
    return entries.some(
      ({ id, owner, undoneBy, files }) =>
        (undoneBy || undone.has(id)) &&
        owner === 'teammate' &&
        files.some(({ path, before }) => path === copy && before === hash),
    )
  }

  async function view(copy: string): Promise<ConflictCopy | null> {
    const merge = await merged(copy)
    if (!merge) return null
    const { original, drive, from } = tracked.get(copy)!
    const stored = await picks.of(copy)
    const conflicts = merge.result.conflicts.map((conflict) => ({
      ...conflict,
      resolution: stored[conflict.key] ?? null,
    }))
    const declined = conflicts.length === 0 && (await isDeclined(copy, merge.theirs))
    return { copy, original, drive, from, conflicts, declined }
  }

  /** Merges when nothing needs the researcher and it is this machine's turn. */
  async function attempt(copy: string, asked = false): Promise<boolean> {
    const merge = await merged(copy)
    if (!merge || merge.result.open > 0) return false
    const { ours, theirs, result } = merge
    const { original } = tracked.get(copy)!
    // With clashes, the researcher's picks say that it is to be merged.
    if (!asked && result.conflicts.length === 0) {
      if (!host.auto || (await isDeclined(copy, theirs))) return false
      const wait = await turnIn(copy, theirs)
      if (wait > 0) {
        lookAgain(copy, wait)
        return false
      }
    }
    if ((await read(copy)) !== theirs || (await read(original)) !== ours) return false
    const label = `Merge conflict copy ${basename(copy)}`
    try {
      await history.action({ actor: 'you', label, owner: 'teammate' }, async () => {
        if (result.text !== ours) await host.writeFile(original, result.text, { over: ours })
        // A drive may have kept another under the same name by now, or an agent written into it.
        await host.remove(copy, { over: theirs })
      })
    } catch (problem) {
      if (problem instanceof OvertakenError) return false // the change brings a new look
      throw problem
    }
    forget(copy)
    await picks.store(copy, null)
    return true
  }

  async function turnIn(copy: string, theirs: string): Promise<number> {
    const { original, from, since } = tracked.get(copy)!
    if (from && sameMac(from, await computerName())) return 0
    // Not every drive names the machine, but the one that made a copy had its text in the file.
    if (await seen.has(original, theirs)) return 0
    return since + othersWaitMs - Date.now()
  }

  function lookAgain(copy: string, wait: number): void {
    const found = tracked.get(copy)!
    clearTimeout(found.timer)
    found.timer = detached(() => setTimeout(() => look([{ path: copy }]), wait).unref())
  }

  const look = (files: SeenFile[]) =>
    queued(async () => {
      if (!closed) await lookAt(files)
    })

  return {
    look,
    async list() {
      await queue.idle()
      const copies = [...tracked.keys()].sort(comparePlain)
      const views = await inGroups(copies, (copy) => view(copy).catch(() => null))
      return views.filter(
        (each) => each !== null && (each.conflicts.length > 0 || each.declined),
      ) as ConflictCopy[]
    },
    resolve: (copy, resolutions, merge = false) =>
      queued(async () => {
        if (!tracked.has(copy))
          throw new WorkspacePathError(`No conflict copy ${copy}: it was merged or removed.`)
        await picks.store(copy, { ...(await picks.of(copy)), ...resolutions })
        const isMerged = await attempt(copy, merge)
        changes.tell()
        return isMerged ? null : view(copy)
      }),
    discard: (copy) =>
      queued(async () => {
        if (!tracked.has(copy)) return
        const label = `Delete conflict copy ${basename(copy)}`
        await history.action({ actor: 'you', label }, () => host.remove(copy))
        forget(copy)
        await picks.store(copy, null)
        changes.tell()
      }),
    onChange: changes.add,
    idle: queue.idle,
    close() {
      closed = true
      for (const { timer } of tracked.values()) clearTimeout(timer)
      changes.clear()
    },
  }
}
