import { useCallback, useEffect, useState } from 'react'
import type { ConflictCopy } from '../../../core/kernel/model/team'
import { quillmoor } from '../../bridge/quillmoor'
import { onWorkspaceChange } from '../../kit/workspace-changes'

const NOTHING: ConflictCopy[] = []

/** Copies that a cloud drive left where two people changed one file. */
export function useConflicts(root: string | null) {
  const [copies, setCopies] = useState(NOTHING)
  const reload = useCallback(async () => {
    if (root === null) return setCopies(NOTHING)
    const found = await quillmoor.workspace.conflicts().catch(() => null)
    if (found) setCopies((last) => (last.length + found.length === 0 ? last : found))
  }, [root])
  useEffect(() => {
    reload()
    const stops = [quillmoor.workspace.onConflicts(reload), onWorkspaceChange(reload)]
    return () => {
      for (const stop of stops) stop()
    }
  }, [reload])
  return { copies, reload }
}
