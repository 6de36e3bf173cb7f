import { type FSWatcher, watch } from 'node:fs'
import { join, sep } from 'node:path'
import { messageOf } from '../base/errors'

/** Raw notices of the operating system, each naming a path that something happened to. */
export interface WatchNotices {
  /** Called for every folder before it is read, so that nothing falls in between. */
  follow(folder: string): void
  /** A folder is gone, with all that was in it. */
  unfollow(folder: string): void
  /** Whether notices come from a folder: some can't be watched. */
  covers(folder: string): boolean
  close(): void
}

type OnNotice = (path: string) => void

export const startNotices = (root: string, onNotice: OnNotice): WatchNotices =>
  process.platform === 'linux' ? noticesByFolder(root, onNotice) : noticesOfTree(root, onNotice)

let isTold = false

/** Their folders went away, or the system gave up on them. */
const ended = new WeakSet<FSWatcher>()
const isOpen = (watcher: FSWatcher | null | undefined): boolean =>
  watcher != null && !ended.has(watcher)

/** Null when the folder can't be watched: what happens in it is seen at the next opening. */
function startWatch(folder: string, recursive: boolean, onName: OnNotice): FSWatcher | null {
  try {
    const watcher = watch(folder, { recursive, persistent: false }, (_event, name) => {
      if (name) onName(name)
    })
    // Without a listener, a folder that goes away would end the app.
    watcher.on('error', () => {
      ended.add(watcher)
      watcher.close()
    })
    return watcher
  } catch (problem) {
    if ((problem as NodeJS.ErrnoException).code === 'ENOENT') return null // it went just now
    // A system out of watches refuses thousands of folders; once is enough to know.
    if (!isTold) console.error(`Changes in some folders go unnoticed: ${messageOf(problem)}`)
    isTold = true
    return null
  }
}

function noticesOfTree(root: string, onNotice: OnNotice): WatchNotices {
  const watcher = startWatch(root, true, (name) => onNotice(name.split(sep).join('/')))
  return {
    follow: () => undefined,
    unfollow: () => undefined,
    covers: () => isOpen(watcher),
    close: () => watcher?.close(),
  }
}

/**
 * On Linux a recursive watch goes deaf for a file after its first atomic
 * replace, so every folder has a watch of its own.
 */
function noticesByFolder(root: string, onNotice: OnNotice): WatchNotices {
  const watchers = new Map<string, FSWatcher | null>()
  const stop = (folder: string) => {
    watchers.get(folder)?.close()
    watchers.delete(folder)
  }
  return {
    follow(folder) {
      stop(folder)
      const inside = folder ? `${folder}/` : ''
      watchers.set(
        folder,
        startWatch(join(root, folder), false, (name) => onNotice(inside + name)),
      )
    },
    unfollow(folder) {
      for (const each of watchers.keys()) {
        if (each === folder || each.startsWith(`${folder}/`)) stop(each)
      }
    },
    covers: (folder) => isOpen(watchers.get(folder)),
    close() {
      for (const folder of watchers.keys()) stop(folder)
    },
  }
}
