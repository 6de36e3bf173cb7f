import type { ChangeEvent } from '../../core/kernel/model/files'
import { quillmoor } from '../bridge/quillmoor'

/** Changes come in bursts: views read again once nothing more came for this long … */
const QUIET_MS = 60
/** … or after this long, so that a recording being copied in doesn't hold back everything else. */
const LONGEST_MS = 6000

type Listener = (changes: ChangeEvent[]) => void

const listeners = new Set<Listener>()
let changes: ChangeEvent[] = []
let since = 0
let timer: ReturnType<typeof setTimeout> | undefined
let stop: (() => void) | undefined

function tell() {
  timer = undefined
  const told = changes
  changes = []
  for (const listener of [...listeners]) listener(told)
}

function collect(batch: ChangeEvent[]) {
  const now = Date.now()
  if (timer === undefined) since = now
  changes.push(...batch)
  clearTimeout(timer)
  timer = setTimeout(tell, Math.max(0, Math.min(QUIET_MS, since + LONGEST_MS - now)))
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
