import { quillmoor } from '../bridge/quillmoor'
import { isFolderAway, workspaceNow } from '../bridge/transport'

interface Waiting {
  /** The next one has Sessions of the same numbers. */
  workspace: number
  save(): unknown
  how: unknown
}

/** Saves that wait for the Workspace's folder, by whose they are. */
const waiting = new Map<unknown, Waiting>()
let stop: (() => void) | undefined

/**
 * For a save that was just refused: if that is because the Workspace's folder is away, `save` runs once
 * the folder is back. Of each owner only the last one does.
 */
export function saveWhenBack(owner: unknown, save: () => unknown, how?: unknown): void {
  if (!isFolderAway()) return
  waiting.set(owner, { workspace: workspaceNow(), save, how })
  // Nothing is told of a folder that isn't there.
  stop ??= quillmoor.workspace.onChanged(saveAll)
}

/** For whoever has the owner's words now, and saves them instead: gives `how` it was to be done. */
export function takeWaiting(owner: unknown): unknown {
  const found = waiting.get(owner)
  waiting.delete(owner)
  return found?.workspace === workspaceNow() ? found.how : undefined
}

function saveAll(): void {
  stop?.()
  stop = undefined
  const due = [...waiting.values()]
  waiting.clear()
  for (const { workspace, save } of due) if (workspace === workspaceNow()) save()
}
