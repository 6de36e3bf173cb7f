import { useEffect, useState } from 'react'
import { quillmoor } from '../../bridge/quillmoor'

const GIT_POLL_MS = 10_000

/**
 * Whether a git program is on this machine; null until that is known. A screen
 * that waits for its install sees it arrive.
 */
export function useHasGit(): boolean | null {
  const [has, setHas] = useState<boolean | null>(null)
  useEffect(() => {
    if (has) return
    let gone = false
    const look = () =>
      quillmoor.app
        .hasGit()
        .catch(() => false)
        .then((found) => !gone && setHas(found))
    look()
    const timer = setInterval(look, GIT_POLL_MS)
    return () => {
      gone = true
      clearInterval(timer)
    }
  }, [has])
  return has
}
