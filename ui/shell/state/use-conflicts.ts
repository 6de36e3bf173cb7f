import { useCallback, useEffect, useState } from 'react'
import type { ConflictCopy } from '../../../core/kernel/model/team'
import { quillmoor } from '../../bridge/quillmoor'
import { useLatest } from '../../kit/use-latest'
import { onWorkspaceChange } from '../../kit/workspace-changes'

const NOTHING: ConflictCopy[] = []

/** Copies that a cloud drive left where two people changed one file. */
export function useConflicts(root: string | null) {
  const [{ of, copies }, setFound] = useState({ of: root, copies: NOTHING })
  const latest = useLatest(root)
  const reload = useCallback(async () => {
    if (root === null) return
    const found = await quillmoor.workspace.conflicts().catch(() => null)
    // Another Workspace may have been opened meanwhile.
    if (!found || latest.current !== root) return
    setFound((last) =>
      last.of === root && last.copies.length + found.length === 0
        ? last
        : { of: root, copies: found },
    )
  }, [root, latest])
  useEffect(() => {
    reload()
    const stops = [quillmoor.workspace.onConflicts(reload), onWorkspaceChange(reload)]
    return () => {
      for (const stop of stops) stop()
    }
  }, [reload])
  return { copies: of === root ? copies : NOTHING, reload }
}
