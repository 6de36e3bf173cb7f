/*
 * Turns file change events into offers of new top-level files and folders. `see` reduces a batch
 * to names and starts a wait for each; when it ends, `check` measures the entry and waits again
 * until two looks in a row find the same size. Names that were dismissed, or that the history
 * shows as the app's own work, are not offered. Offers, waits and own names live in memory, while
 * dismissals are also written to the state folder. Since `check` pauses often, it asks after its
 * pauses whether its wait is still the current one.
 */
import { mkdir } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { isLeftByPrograms } from '../base/left-by-programs'
import { isWithin } from '../base/moved-path'
import { comparePlain } from '../base/text'
import { writeFileAtomic } from '../system/atomic-file'
import { quickLstat } from '../system/quick-stat'
import { readFile } from '../system/read-file'
import { entriesInside, entryInside } from './inside'
import { createListeners } from './listeners'
import type { Arrival, ChangeEvent } from './model/files'
import type { History } from './model/history'
import type { ModuleRegistry } from './model/workspace'
import { SHARED_FOLDERS } from './registry'

/** In the state folder: what this machine isn't offered again. */
const DISMISSED_FILE = 'state/arrivals.json'
/**
 * The first look has no size to compare with, so an offer takes at least two such periods: about
 * four seconds.
 */
const SETTLE_MS = 2000
/** How much earlier than its first notice the app may have written a file. */
const WRITTEN_BEFORE_MS = 60_000

interface ArrivalsHost {
  root: string
  history: History
  /**
   * Null when there is no such folder: dismissals then last only as long as this object.
   */
  stateDir(): Promise<string | null>
  /** Whether a top-level name belongs to the Workspace's layout. */
  isLayout(name: string): boolean
  isIgnored(path: string): boolean
  settleMs?: number
}

export interface Arrivals {
  list(): Arrival[]
  onChange(listener: () => void): () => void
  see(batch: readonly ChangeEvent[]): void
  /** Stops offering a path on this machine. */
  dismiss(path: string): Promise<void>
  close(): void
}

interface Wait {
  timer: NodeJS.Timeout
  /**
   * The first notice, kept when the wait is renewed, so a long copy doesn't push the start out of
   * the history that is searched.
   */
  since: number
  /** At the last look; null before the first. */
  size: number | null
}

interface Measure {
  folder: boolean
  files: number
  size: number
}

/** The top-level names that are never arrivals. */
export const layoutRoots = ({ modules }: ModuleRegistry): Set<string> =>
  new Set([
    ...SHARED_FOLDERS,
    'AGENTS.md',
    'CLAUDE.md',
    ...modules
      .flatMap(({ folders, starterFiles = {} }) => [...folders, ...Object.keys(starterFiles)])
      .map(topOf),
  ])

const topOf = (path: string): string => path.split('/', 1)[0] ?? ''

/** Offers what researchers or their drives put into the folder, once it has arrived whole. */
export function createArrivals(host: ArrivalsHost): Arrivals {
  const { root, history, settleMs = SETTLE_MS } = host
  const offered = new Map<string, Arrival>()
  const waits = new Map<string, Wait>()
  /** Written by the app or its agent. */
  const ours = new Set<string>()
  const changed = createListeners<[]>()
  // Read once and shared as a promise. `keep` changes this very set, so every caller sees the
  // change.
  let dismissed: Promise<Set<string>> | undefined
  let closed = false

  function endWait(name: string): void {
    clearTimeout(waits.get(name)?.timer)
    waits.delete(name)
  }

  // Listeners hear of it only if the name was on offer.
  function withdraw(name: string): void {
    endWait(name)
    if (offered.delete(name)) changed.tell()
  }

  // The old size and `since` are read before `endWait` deletes the entry that holds them. The
  // timer is unreferenced, so a pending wait doesn't keep the process running.
  function wait(name: string, size = waits.get(name)?.size ?? null): void {
    const since = waits.get(name)?.since ?? Date.now()
    endWait(name)
    const timer = setTimeout(() => check(name, entry).catch(() => endWait(name)), settleMs).unref()
    const entry: Wait = { timer, since, size }
    waits.set(name, entry)
  }

  // For a file of 100 bytes, the first look compares 100 with null and waits again; the second
  // finds 100 twice and goes on to offer it.
  async function check(name: string, entry: Wait): Promise<void> {
    // Whatever changed meanwhile has begun a newer wait, which decides.
    const isOver = () => closed || waits.get(name) !== entry
    const isDismissed = (await dismissals()).has(name)
    // A dismissed name with nothing under it any more is forgotten, so what comes later under that
    // name counts as new.
    const isGone = isDismissed && (await there([name])).length === 0
    if (isOver()) return
    if (isGone) await keep((names) => names.delete(name))
    if (isDismissed) return endWait(name)
    const found = await measure(name)
    if (isOver()) return
    if (!found) return withdraw(name)
    if (found.size !== entry.size) return wait(name, found.size)
    // Asked only before the first offer: once something is offered, the app's own changes to it
    // don't withdraw it.
    if (!offered.has(name) && (await isOurs(name, entry.since))) {
      ours.add(name)
      return withdraw(name)
    }
    if (isOver()) return
    if (found.files === 0) return withdraw(name)
    endWait(name)
    offered.set(name, { path: name, name, folder: found.folder, files: found.files })
    changed.tell()
  }

  /** Whether the app or its agent put something there, and hasn't taken it away since, as a sorting does. */
  async function isOurs(name: string, since: number): Promise<boolean> {
    // Paths that newer entries deleted or moved away. If `Calls/one.vtt` was written and `Calls`
    // deleted later, the deletion is met first and the older write no longer counts. An entry's
    // own move sources are added only after it has been judged.
    const taken: string[] = []
    const isLeft = (path: string) =>
      topOf(path) === name && !taken.some((each) => isWithin(each, path))
    // The latest first.
    const entries = await history.list(since - WRITTEN_BEFORE_MS).catch(() => [])
    return entries.some(({ files, moves }) => {
      taken.push(...files.flatMap(({ kind, path }) => (kind === 'deleted' ? path : [])))
      const isPut = files.some(({ path }) => isLeft(path)) || moves.some(({ to }) => isLeft(to))
      taken.push(...moves.map(({ from }) => from))
      return isPut
    })
  }

  // Adds up files and bytes through all levels. What is neither file nor folder gives null, which
  // counts as nothing inside a folder; a folder that can't be listed counts as empty.
  async function measure(path: string): Promise<Measure | null> {
    const entry = await quickLstat(await entryInside(root, path))
    if (entry?.isFile()) return { folder: false, files: 1, size: entry.size }
    if (!entry?.isDirectory()) return null
    const total: Measure = { folder: true, files: 0, size: 0 }
    for (const { name } of await entriesInside(root, path).catch(() => [])) {
      const inside = `${path}/${name}`
      if (isLeftByPrograms(name) || host.isIgnored(inside)) continue
      const { files = 0, size = 0 } = (await measure(inside)) ?? {}
      total.files += files
      total.size += size
    }
    return total
  }

  function dismissals(): Promise<Set<string>> {
    dismissed ??= readDismissals()
    return dismissed
  }

  // An absent or unreadable file means that nothing was dismissed. Names that vanished while the
  // Workspace was closed are dropped here.
  async function readDismissals(): Promise<Set<string>> {
    const dir = await host.stateDir()
    if (!dir) return new Set()
    try {
      const { dismissed: paths } = JSON.parse(await readFile(join(dir, DISMISSED_FILE), 'utf8'))
      return new Set(await there(paths.filter((path: unknown) => typeof path === 'string')))
    } catch {
      return new Set()
    }
  }

  /** What comes later under the name of something that is gone is new. */
  async function there(paths: string[]): Promise<string[]> {
    try {
      const names = new Set((await entriesInside(root, '.')).map(({ name }) => name))
      return paths.filter((path) => names.has(topOf(path)))
    } catch {
      return paths // the whole folder is away
    }
  }

  // The set in memory changes first, so a dismissal holds even where there is no state folder to
  // write to.
  async function keep(change: (names: Set<string>) => void): Promise<void> {
    const names = await dismissals()
    change(names)
    const dir = await host.stateDir()
    if (!dir) return
    const file = join(dir, DISMISSED_FILE)
    await mkdir(dirname(file), { recursive: true })
    const value = { dismissed: [...names].sort(comparePlain) }
    await writeFileAtomic(file, `${JSON.stringify(value, null, 2)}\n`)
  }

  return {
    list: () => [...offered.values()],
    onChange: changed.add,
    see(batch) {
      if (closed) return
      // A set, so a batch with hundreds of files in one folder starts a single wait.
      const names = new Set<string>()
      for (const { kind, path } of batch) {
        const name = topOf(path)
        if (!name || isLeftByPrograms(name) || host.isLayout(name)) continue
        // The removed name still gets a wait below: its check is what forgets a dismissal of that
        // name.
        if (kind === 'removed' && path === name) {
          ours.delete(name)
          withdraw(name)
        }
        if (ours.has(name)) continue
        names.add(name)
      }
      for (const name of names) wait(name)
    },
    // The offer is withdrawn without waiting for the disk; the promise ends once the name is
    // written.
    async dismiss(path) {
      const kept = keep((names) => names.add(path))
      withdraw(path)
      await kept
    },
    close() {
      // Clearing timers doesn't stop a check that is already under way; this flag does, after its
      // next pause.
      closed = true
      for (const name of [...waits.keys()]) endWait(name)
    },
  }
}
