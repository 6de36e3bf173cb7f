import type { ChangeEvent } from '../../core/kernel/model/files'
import { quillmoor } from '../bridge/quillmoor'

/** Changes come in bursts: views read again once nothing more came for this long … */
const QUIET_MS = 60
/** … or for this long when a burst goes on, so that it is read at its start and at its end … */
const GOES_ON_MS = 250
/**
 * … or meanwhile, so that an agent's work shows while it or a drive goes on: after this many times as long
 * as the views took to read …
 */
const READINGS = 4
/** … but not sooner than this, nor later. */
const MEANWHILE_MS = { soonest: 2000, latest: 6000 }

/** What it returns may be a promise: that it has read. */
type Listener = (changes: ChangeEvent[]) => unknown

const listeners = new Set<Listener>()
let changes: ChangeEvent[] = []
let since = 0
let toldAt = Number.NEGATIVE_INFINITY
/** How long the views took to read; nobody knows while they do. */
let readingMs = 0
let timer: ReturnType<typeof setTimeout> | undefined
let stop: (() => void) | undefined

function tell() {
  timer = undefined
  const began = Date.now()
  toldAt = began
  const told = changes
  changes = []
  const readings = [...listeners].map((listener) => listener(told))
  readingMs = Number.POSITIVE_INFINITY
  void Promise.allSettled(readings).then(() => {
    readingMs = Date.now() - began
  })
}

function collect(batch: ChangeEvent[]) {
  const now = Date.now()
  if (timer === undefined) since = now
  changes.push(...batch)
  clearTimeout(timer)
  const quiet = since - toldAt < GOES_ON_MS ? GOES_ON_MS : QUIET_MS
  const { soonest, latest } = MEANWHILE_MS
  const longest = Math.min(latest, Math.max(soonest, READINGS * readingMs))
  timer = setTimeout(tell, Math.max(0, Math.min(quiet, since + longest - now)))
}

/**
 * Tells once about a whole burst of changes in the Workspace. The list is
 * empty when only a recording's place (here or in the cloud) changed.
 */
export function onWorkspaceChange(listener: Listener): () => void {
  listeners.add(listener)
  stop ??= quillmoor.workspace.onChanged(collect)
  return () => {
    listeners.delete(listener)
    if (listeners.size > 0) return
    stop?.()
    stop = undefined
    clearTimeout(timer)
    timer = undefined
    changes = []
  }
}
