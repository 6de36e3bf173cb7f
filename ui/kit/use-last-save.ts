import { useEffect } from 'react'
import { beforeLeaving, workspaceNow } from '../bridge/transport'
import { useLatest } from './use-latest'

/**
 * `save` runs once more when the component goes, as with its tab, and before its Workspace does.
 * Nobody leaves a field that is taken away.
 */
export function useLastSave(save: () => unknown): void {
  const latest = useLatest(save)
  useEffect(() => {
    const workspace = workspaceNow()
    const stop = beforeLeaving(() => latest.current())
    return () => {
      stop()
      // The next Workspace has Sessions of the same numbers.
      if (workspace === workspaceNow()) latest.current()
    }
  }, [latest])
}
