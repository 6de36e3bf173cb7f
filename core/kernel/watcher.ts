import { AsyncLocalStorage } from 'node:async_hooks'
import { lstat, readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { comparePlain, dirname } from '../base/text'
import { createChain } from './chain'
import { kindOf } from './file-tree'
import type { ChangeEvent } from './model/files'
import { startNotices } from './watch-notices'

type Kind = ChangeEvent['nodeKind']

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

/** macOS still delivers what happened shortly before a watch began. */
const SETTLE_MS = process.platform === 'darwin' ? 150 : 0

/** Says per path whether it was added, changed or removed, whoever did it. */
export async function watchTree(options: WatchOptions): Promise<Watcher> {
  const { root, isIgnored, batchMs, onBatch } = options
  /** What is believed to be there. A folder's identity tells when another took its name. */
  const known = new Map<string, { kind: Kind; identity: string }>()
  const checks = createChain()
  // Whoever waits for changes may be inside an action; what others did is no part of it.
  const detached = AsyncLocalStorage.snapshot()
  let touched = new Set<string>()
  let timer: NodeJS.Timeout | undefined
  let closed = false

  const notices = startNotices(root, (path) => {
    if (closed || !path || isIgnored(path)) return
    touched.add(path)
    const folder = dirname(path)
    if (folder) touched.add(folder)
    timer ??= setTimeout(flush, batchMs)
  })

  function flush(): void {
    clearTimeout(timer)
    timer = undefined
    const paths = [...touched].sort(comparePlain)
    touched = new Set()
    const tell = async () => {
      const batch: ChangeEvent[] = []
      for (const path of paths) await check(path, batch)
      if (batch.length > 0 && !closed) onBatch(batch)
    }
    detached(() => checks.run(tell).catch(() => undefined))
  }

  async function look(path: string): Promise<{ kind: Kind; identity: string } | null> {
    try {
      const entry = await lstat(join(root, path))
      const kind = kindOf(entry)
      const identity = kind === 'dir' ? `${entry.dev} ${entry.ino} ${entry.birthtimeMs}` : ''
      return kind && { kind, identity }
    } catch {
      return null
    }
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
      batch.push({ kind: 'removed', path, nodeKind: before.kind })
    }
    if (!now) return
    known.set(path, now)
    batch.push({ kind: 'added', path, nodeKind: now.kind })
    if (now.kind === 'dir') {
      await walk(path, (inside, nodeKind) => {
        batch.push({ kind: 'added', path: inside, nodeKind })
      })
    }
  }

  function forgetUnder(path: string, kind: Kind): void {
    known.delete(path)
    if (kind === 'file') return
    notices.unfollow(path)
    for (const each of known.keys()) if (each.startsWith(`${path}/`)) known.delete(each)
  }

  /** Takes in everything below a folder that isn't known yet. */
  async function walk(folder: string, onNew: (path: string, kind: Kind) => void): Promise<void> {
    if (closed) return
    notices.follow(folder)
    const entries = await readdir(join(root, folder), { withFileTypes: true }).catch(() => [])
    for (const entry of entries) {
      const path = folder ? `${folder}/${entry.name}` : entry.name
      const kind = kindOf(entry)
      if (!kind || isIgnored(path)) continue
      if (!known.has(path)) {
        const found = kind === 'dir' ? await look(path) : { kind, identity: '' }
        if (!found) continue
        known.set(path, found)
        onNew(path, kind)
      }
      if (kind === 'dir') await walk(path, onNew)
    }
  }

  await walk('', () => undefined)
  if (SETTLE_MS > 0) await new Promise((resolve) => setTimeout(resolve, SETTLE_MS))

  return {
    async idle() {
      if (timer) flush()
      await checks.idle()
    },
    close() {
      closed = true
      clearTimeout(timer)
      notices.close()
    },
  }
}
