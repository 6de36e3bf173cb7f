import { AsyncLocalStorage } from 'node:async_hooks'
import type { Stats } from 'node:fs'
import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { createChain } from '../base/chain'
import { comparePlain, dirname } from '../base/text'
import { quickLstat } from '../system/quick-stat'
import { kindOf } from './file-tree'
import type { ChangeEvent } from './model/files'
import { startNotices } from './watch-notices'

type Kind = ChangeEvent['nodeKind']

interface Known {
  kind: Kind
  /** Tells when another folder took the name. */
  identity: string
}

const identityOf = ({ dev, ino, birthtimeMs }: Stats): string => `${dev} ${ino} ${birthtimeMs}`

const FILE: Known = { kind: 'file', identity: '' }

export interface Watcher {
  /** Delivers what is gathering now and waits until every change was told. */
  idle(): Promise<void>
  close(): void
}

interface WatchOptions {
  root: string
  isIgnored(path: string): boolean
  /** How long changes are gathered, counted from the first. */
  batchMs: number
  onBatch(batch: ChangeEvent[]): void
}

/** A folder that gets another name may be told as gone first, and as come in the next batch. */
const MOVE_MS = 2000

/** How often the Workspace's own folder is looked at. */
const SAME_PLACE_MS = 2000

/** macOS still delivers what happened shortly before a watch began. */
const SETTLE_MS = process.platform === 'darwin' ? 150 : 0

/** Says per path whether it was added, changed or removed, whoever did it. */
export async function watchTree(options: WatchOptions): Promise<Watcher> {
  const { root, isIgnored, batchMs, onBatch } = options
  /** What is believed to be there. */
  const known = new Map<string, Known>()
  const checks = createChain()
  // Whoever waits for changes may be inside an action; what others did is no part of it.
  const detached = AsyncLocalStorage.snapshot()
  /** Folders that went a moment ago, by what they were: one may turn up under another name. */
  const gone = new Map<string, { path: string; at: number }>()
  let touched = new Set<string>()
  let timer: NodeJS.Timeout | undefined
  let closed = false

  function touch(path: string): void {
    if (closed || !path || isIgnored(path)) return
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
    if (!entry?.isDirectory()) return entry?.isFile() ? FILE : null
    return { kind: 'dir', identity: identityOf(entry) }
  }

  async function check(path: string, batch: ChangeEvent[]): Promise<void> {
    const before = known.get(path)
    const now = await look(path)
    if (before && before.kind === now?.kind && before.identity === now.identity) {
      if (now.kind === 'file') batch.push({ kind: 'changed', path, nodeKind: 'file' })
      return
    }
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
      const nodeKind = kindOf(entry)
      if (!nodeKind || isIgnored(path)) return []
      const isNew = !known.has(path)
      if (isNew) {
        const now = nodeKind === 'dir' ? await look(path) : FILE
        if (!now) return []
        known.set(path, now)
      }
      const inside = nodeKind === 'dir' ? await walk(path) : []
      return isNew ? [{ kind: 'added', path, nodeKind }, ...inside] : inside
    })
    return (await Promise.all(found)).flat()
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

  let looking = false
  const places = setInterval(async () => {
    if (looking) return // at a drive that doesn't answer
    looking = true
    await detached(() => checks.run(isHere).catch(() => undefined))
    looking = false
  }, SAME_PLACE_MS).unref()

  await walk('')
  if (SETTLE_MS > 0) await new Promise((resolve) => setTimeout(resolve, SETTLE_MS))

  return {
    async idle() {
      if (timer) flush()
      await checks.idle()
    },
    close() {
      closed = true
      clearTimeout(timer)
      clearInterval(places)
      notices.close()
    },
  }
}
