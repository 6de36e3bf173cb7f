import type { ChangeEvent } from '../../core/kernel/model/files'
import { quillmoor } from '../bridge/quillmoor'

/** Changes come in bursts: views read again once nothing more came for this long … */
const QUIET_MS = 60
/** … or for this long when a burst goes on, so that it is read at its start and at its end … */
const GOES_ON_MS = 250
/** … or after this long, so that a recording being copied in doesn't hold back everything else. */
const LONGEST_MS = 6000

type Listener = (changes: ChangeEvent[]) => void

const listeners = new Set<Listener>()
let changes: ChangeEvent[] = []
let since = 0
let toldAt = Number.NEGATIVE_INFINITY
let timer: ReturnType<typeof setTimeout> | undefined
let stop: (() => void) | undefined

function tell() {
  timer = undefined
  toldAt = Date.now()
  const told = changes
  changes = []
  for (const listener of [...listeners]) listener(told)
}

function collect(batch: ChangeEvent[]) {
  const now = Date.now()
  if (timer === undefined) since = now
  changes.push(...batch)
  clearTimeout(timer)
  const quiet = since - toldAt < GOES_ON_MS ? GOES_ON_MS : QUIET_MS
  timer = setTimeout(tell, Math.max(0, Math.min(quiet, since + LONGEST_MS - now)))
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
