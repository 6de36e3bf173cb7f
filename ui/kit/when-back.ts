import { quillmoor } from '../bridge/quillmoor'
import { isFolderAway } from '../bridge/transport'
import { keptFor } from './kept'

interface Waiting {
  /** The next one has Sessions of the same numbers. */
  root: string
  save(): unknown
  how: unknown
}

/** Saves that wait for the Workspace's folder, by whose they are. */
const waiting = new Map<unknown, Waiting>()
let stops: (() => void)[] = []

/**
 * For a save that was just refused: if that is because the Workspace's folder is away, `save` runs once
 * the folder is back. Of each owner only the last one does.
 */
export function saveWhenBack(owner: unknown, save: () => unknown, how?: unknown): void {
  if (!isFolderAway()) return
  waiting.set(owner, { root: keptFor(), save, how })
  // Nothing is told of a folder that isn't there. Somebody may also open it anew once it is back.
  if (stops.length === 0)
    stops = [quillmoor.workspace.onChanged(saveAll), quillmoor.workspace.onOpened(saveAll)]
}

/** For whoever has the owner's words now, and saves them instead: gives `how` it was to be done. */
export function takeWaiting(owner: unknown): unknown {
  const found = waiting.get(owner)
  waiting.delete(owner)
  return found?.root === keptFor() ? found.how : undefined
}

function saveAll(): void {
  const due = [...waiting].filter(([, { root }]) => root === keptFor())
  for (const [owner] of due) waiting.delete(owner)
  if (waiting.size === 0) for (const stop of stops.splice(0)) stop()
  for (const [, { save }] of due) save()
}
