import { AsyncLocalStorage } from 'node:async_hooks'
import type { Stats } from 'node:fs'
import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { createChain } from '../base/chain'
import { comparePlain, dirname } from '../base/text'
import { isFar } from '../system/far-disks'
import { quickEntries, quickLstat } from '../system/quick-stat'
import { entryKind } from './file-tree'
import type { ChangeEvent } from './model/files'
import { startNotices } from './watch-notices'

type Kind = ChangeEvent['nodeKind']

interface Known {
  kind: Kind
  /** Tells when another folder took the name, or when a file changed. Empty before the first look. */
  identity: string
}

const identityOf = ({ dev, ino, birthtimeMs }: Stats): string => `${dev} ${ino} ${birthtimeMs}`
const versionOf = ({ ino, size, mtimeMs }: Stats): string => `${ino} ${size} ${mtimeMs}`

export interface Watcher {
  /** Delivers what is gathering now and waits until every change was told. */
  idle(): Promise<void>
  /** Finds and tells what the system didn't. */
  lookThrough(): Promise<void>
  /** Whether it would be told if something happened to a path. */
  tellsOf(path: string): Promise<boolean>
  isFolder(path: string): boolean
  /** Whether the Workspace's folder went, and wasn't seen again since. */
  isAway(): boolean
  /** Somebody missed the folder: it is looked for until it is back, and then all in it is told. */
  wentAway(): void
  close(): void
}

interface WatchOptions {
  root: string
  isIgnored(path: string): boolean
  /** How long changes are gathered, counted from the first. */
  batchMs: number
  /** Something happened to a path; the batch says what. */
  onNotice?(path: string): void
  onBatch(batch: ChangeEvent[]): void
}

/** A folder that gets another name may be told as gone first, and as come in the next batch. */
const MOVE_MS = 2000

/** How often the Workspace's own folder is looked at, where its drive may come and go. */
const DRIVE_MS = 2000
/** On a disk of this machine it mostly tells itself that it went; a folder above it doesn't. */
const OWN_DISK_MS = 10_000

/**
 * The system drops notices when much changes at once. Some do come: this long after one, everything
 * is looked at. Where nothing happens, nobody looks.
 */
const LOOK_MS = 60_000
/** Once the Workspace shows, for what can be compared later. */
const FIRST_LOOK_MS = 3000

/** macOS still delivers what happened shortly before a watch began. */
const SETTLE_MS = process.platform === 'darwin' ? 150 : 0

/** Says per path whether it was added, changed or removed, whoever did it. */
export async function watchTree(options: WatchOptions): Promise<Watcher> {
  const { root, isIgnored, batchMs, onNotice, onBatch } = options
  /** What is believed to be there. */
  const known = new Map<string, Known>()
  const checks = createChain()
  // Whoever waits for changes may be inside an action; what others did is no part of it.
  const detached = AsyncLocalStorage.snapshot()
  /** Folders that went a moment ago, by what they were: one may turn up under another name. */
  const gone = new Map<string, { path: string; at: number }>()
  let touched = new Set<string>()
  let timer: NodeJS.Timeout | undefined
  let nextLook: NodeJS.Timeout | undefined
  let closed = false

  function touch(path: string): void {
    if (closed || !path) return
    onNotice?.(path)
    if (isIgnored(path)) return
    lookIn(LOOK_MS)
    touched.add(path)
    const folder = dirname(path)
    if (folder) touched.add(folder)
    timer ??= setTimeout(flush, batchMs)
  }
  let notices = startNotices(root, touch)

  function flush(): void {
    clearTimeout(timer)
    timer = undefined
    const paths = [...touched].sort(comparePlain)
    touched = new Set()
    const tell = async () => {
      if (!(await isHere())) return
      const batch: ChangeEvent[] = []
      for (const path of paths) await check(path, batch)
      followMoves(batch)
      if (batch.length > 0 && !closed) onBatch(batch)
    }
    detached(() => checks.run(tell).catch(() => undefined))
  }

  async function look(path: string): Promise<Known | null> {
    const entry = await quickLstat(join(root, path))
    if (entry?.isDirectory()) return { kind: 'dir', identity: identityOf(entry) }
    return entry?.isFile() ? { kind: 'file', identity: versionOf(entry) } : null
  }

  async function check(path: string, batch: ChangeEvent[]): Promise<void> {
    const before = known.get(path)
    const now = await look(path)
    if (before?.kind === 'file' && now?.kind === 'file') {
      before.identity = now.identity
      batch.push({ kind: 'changed', path, nodeKind: 'file' })
      return
    }
    if (before && before.kind === now?.kind && before.identity === now.identity) return
    if (before) {
      forgetUnder(path, before.kind)
      if (before.kind === 'dir') gone.set(before.identity, { path, at: Date.now() })
      batch.push({ kind: 'removed', path, nodeKind: before.kind })
    }
    if (!now) return
    known.set(path, now)
    batch.push({ kind: 'added', path, nodeKind: now.kind })
    if (now.kind === 'dir') for (const inside of await walk(path)) batch.push(inside)
  }

  function followMoves(batch: ChangeEvent[]): void {
    for (const event of batch) {
      const { identity = '' } = known.get(event.path) ?? {}
      const before = event.kind === 'added' && event.nodeKind === 'dir' && gone.get(identity)
      if (!before) continue
      event.from = before.path
      gone.delete(identity)
    }
    for (const [identity, { at }] of gone) if (Date.now() - at > MOVE_MS) gone.delete(identity)
  }

  function forgetUnder(path: string, kind: Kind): void {
    known.delete(path)
    if (kind === 'file') return
    notices.unfollow(path)
    for (const each of known.keys()) if (each.startsWith(`${path}/`)) known.delete(each)
  }

  /** Takes in everything below a folder and gives what wasn't known yet. */
  async function walk(folder: string): Promise<ChangeEvent[]> {
    if (closed) return []
    notices.follow(folder)
    const entries = await readdir(join(root, folder), { withFileTypes: true }).catch(() => [])
    const found = entries.map(async (entry): Promise<ChangeEvent[]> => {
      const path = folder ? `${folder}/${entry.name}` : entry.name
      const nodeKind = entryKind(entry)
      if (!nodeKind || isIgnored(path)) return []
      const isNew = !known.has(path)
      if (isNew) {
        const now = nodeKind === 'dir' ? await look(path) : { kind: nodeKind, identity: '' }
        if (!now) return []
        known.set(path, now)
      }
      const inside = nodeKind === 'dir' ? await walk(path) : []
      return isNew ? [{ kind: 'added', path, nodeKind }, ...inside] : inside
    })
    return (await Promise.all(found)).flat()
  }

  function lookIn(ms: number): void {
    nextLook ??= setTimeout(() => void lookThrough(), ms).unref()
  }

  /** What differs from what is known counts as if the system had told it. */
  async function lookThrough(): Promise<void> {
    clearTimeout(nextLook)
    nextLook = undefined
    const before = [...known]
    const missing = new Map<string, Set<string>>([['', new Set()]])
    for (const [path, { kind }] of before) if (kind === 'dir') missing.set(path, new Set())
    for (const [path] of before) missing.get(dirname(path))?.add(path)
    for (const [folder, names] of missing) {
      const entries = await quickEntries(join(root, folder)).catch(() => null)
      if (!entries) continue // it is gone, as its own folder tells, or can't be read
      for (const entry of entries) {
        const path = folder ? `${folder}/${entry.name}` : entry.name
        names.delete(path)
        if (entryKind(entry) && !isIgnored(path)) await compare(path)
      }
      for (const path of names) touch(path)
    }
  }

  async function compare(path: string): Promise<void> {
    const now = await look(path)
    const then = known.get(path)
    if (then?.kind === 'file' && then.identity === '' && now?.kind === 'file')
      then.identity = now.identity
    else if (then?.kind !== now?.kind || then?.identity !== now?.identity) touch(path)
  }

  const lookAtRoot = async () => {
    const entry = await quickLstat(root)
    return entry && identityOf(entry)
  }
  let place = await lookAtRoot()
  let away = false

  /** A drive that goes takes the folder along or leaves an empty one: nothing was removed by that. */
  async function isHere(): Promise<boolean> {
    const now = await lookAtRoot()
    const isSame = now !== null && now === place
    away ||= !isSame
    lookAtPlaceLater()
    if (!away) return true
    if (!isSame && (await readdir(root).catch(() => [])).length === 0) return false
    place = now
    away = false
    await startAnew()
    return true
  }

  /** A drive that comes back has none of the watches that it went with. */
  async function startAnew(): Promise<void> {
    notices.close()
    notices = startNotices(root, touch)
    for (const path of known.keys()) touch(path)
    const batch = await walk('')
    if (batch.length > 0 && !closed) onBatch(batch)
  }

  let nextPlace: NodeJS.Timeout | undefined
  function lookAtPlaceLater(): void {
    clearTimeout(nextPlace)
    if (closed) return
    const look = () => detached(() => checks.run(isHere).catch(() => undefined))
    nextPlace = setTimeout(look, away || isFar(root) ? DRIVE_MS : OWN_DISK_MS).unref()
  }
  lookAtPlaceLater()

  await walk('')
  lookIn(FIRST_LOOK_MS)
  if (SETTLE_MS > 0) await new Promise((resolve) => setTimeout(resolve, SETTLE_MS))

  return {
    async idle() {
      if (timer) flush()
      await checks.idle()
    },
    lookThrough,
    async tellsOf(path) {
      const folder = dirname(path)
      const isFollowed = (each: string) =>
        notices.covers(each) && (!each || known.get(each)?.kind === 'dir')
      if (closed || away || isFar(root) || !isFollowed(folder)) return false
      const { kind } = known.get(path) ?? {}
      if (kind) return kind === 'file' || isFollowed(path)
      // A link tells nothing of what it leads to.
      return !path || (await quickLstat(join(root, path))) === null
    },
    isFolder: (path) => known.get(path)?.kind === 'dir',
    isAway: () => away,
    wentAway() {
      if (away) return
      away = true
      lookAtPlaceLater()
    },
    close() {
      closed = true
      clearTimeout(timer)
      clearTimeout(nextLook)
      clearTimeout(nextPlace)
      notices.close()
    },
  }
}
