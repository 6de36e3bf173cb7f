import { useEffect, useState } from 'react'
import { quillmoor } from '../../bridge/quillmoor'
import { NONE, POLL_MS, type Presence } from './presence'

/** Teammates in the Workspace at `root`, read again every few seconds; null follows none. */
export function usePresence(root: string | null): Presence {
  const [presence, setPresence] = useState(NONE)
  useEffect(() => {
    setPresence(NONE)
    if (root === null) return
    let gone = false
    const read = async () => {
      try {
        const { presence, teamChanges } = quillmoor.workspace
        const [others, changes] = await Promise.all([presence(), teamChanges()])
        // Without teammates nothing is drawn anew.
        const isAlone = others.length === 0 && changes.length === 0
        if (!gone) setPresence(isAlone ? NONE : { others, changes, now: Date.now() })
      } catch {
        // The last answer stands until the next one.
      }
    }
    read()
    const timer = setInterval(read, POLL_MS)
    return () => {
      gone = true
      clearInterval(timer)
    }
  }, [root])
  return presence
}
