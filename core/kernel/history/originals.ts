import { stat } from 'node:fs/promises'
import { setTimeout as wait } from 'node:timers/promises'
import { lookInside } from '../inside'
import type { UndoHistory } from './undo-history'

/**
 * Where the recordings that an entry brought were copied from, by the path that they got. What an undone
 * undoing brought back was copied by the entry that began it.
 */
export async function originalsOf(
  history: UndoHistory,
  entry: string,
): Promise<Map<string, string>> {
  const originals = new Map<string, string>()
  for (let id: string | undefined = entry; id; id = (await history.entry(id))?.undoes)
    for (const event of await history.events(id))
      if ('before' in event && event.copyOf) originals.set(event.path, event.copyOf)
  return originals
}

/** A network's disk may never answer. */
const PATIENCE_MS = 2000

/** One that was cut since has another size. */
export async function hasOriginal(root: string, path: string, original: string): Promise<boolean> {
  const [copy, there] = await Promise.all([
    lookInside(root, path),
    Promise.race([stat(original).catch(() => null), wait(PATIENCE_MS, null, { ref: false })]),
  ])
  return there?.isFile() === true && there.size === copy?.size
}
