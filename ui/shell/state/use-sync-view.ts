import { useEffect, useState } from 'react'
import type { SyncView } from '../../../core/sharing/model/git-sync'
import { quillmoor } from '../../bridge/quillmoor'

/** Where the Workspace's repository stands; null while it has none. */
export function useSyncView(on: boolean): SyncView | null {
  const [view, setView] = useState<SyncView | null>(null)
  useEffect(() => {
    if (!on) return setView(null)
    let pushed = false
    const stop = quillmoor.git.onSyncView((next) => {
      pushed = true
      setView(next)
    })
    quillmoor.git
      .syncView()
      .then((first) => {
        if (!pushed) setView(first)
      })
      .catch(() => {})
    return stop
  }, [on])
  return view
}
