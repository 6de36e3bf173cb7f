import { useEffect, useState } from 'react'
import { quillmoor } from '../../bridge/quillmoor'

/** The Session alone on the whole screen; it ends when the page goes out of sight. */
export function useFocusMode(possible: boolean): [on: boolean, set: (on: boolean) => void] {
  const [on, setOn] = useState(false)
  if (on && !possible) setOn(false)
  useEffect(() => {
    if (!on) return
    const before = quillmoor.app.setFullScreen(true)
    return () => {
      // A window that was full before stays so.
      before.then((full) => full || quillmoor.app.setFullScreen(false)).catch(() => {})
    }
  }, [on])
  return [on, setOn]
}
