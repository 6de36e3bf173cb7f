/*
 * Keeps the change keys last looked at for each Workspace root, in state and in the preferences,
 * and reports whether a current key is missing from them.
 */
import { useEffect, useState } from 'react'
import { readPref, writePref } from '../../kit/preferences'

const keyOf = (root: string) => `quillmoor.feedLooked:${root}`

function readLooked(root: string): string[] {
  try {
    const stored: unknown = JSON.parse(readPref(keyOf(root)) ?? '[]')
    // Anything unexpected in the preference counts as nothing seen.
    return Array.isArray(stored) ? stored.filter((key) => typeof key === 'string') : []
  } catch {
    return []
  }
}

/** Whether the team changed something that this researcher hasn't seen; all is seen while `looking`. */
export function useLooked(root: string, keys: readonly string[], looking: boolean): boolean {
  const [seen, setSeen] = useState({ root, keys: readLooked(root) })
  // Just after a switch the state still belongs to the other root.
  const known = seen.root === root ? seen.keys : readLooked(root)
  const news = keys.some((key) => !known.includes(key))
  useEffect(() => {
    if (!looking || !news) return
    // Replaces the list instead of adding to it, so it can't grow without end.
    setSeen({ root, keys: [...keys] })
    writePref(keyOf(root), JSON.stringify(keys))
  }, [root, keys, looking, news])
  return news
}
