import { useMemo } from 'react'
import type { EvidenceRef } from '../../../core/kernel/model/evidence'
import type { ResearchResolution } from '../../../core/records/model/evidence-records'
import { useWorkspaceData } from '../../kit/use-workspace-data'

/** What each cited reference stands for now, by its `keyOf`. */
export type Resolutions = ReadonlyMap<string, ResearchResolution>

export const keyOf = (ref: EvidenceRef): string => JSON.stringify(ref)

const NONE: Resolutions = new Map()

/** Looks up what is cited, and again whenever the Workspace changes. */
export function useEvidence(refs: readonly EvidenceRef[]): Resolutions {
  const list = JSON.stringify(refs)
  const { data } = useWorkspaceData(
    async (quillmoor) => {
      const asked = JSON.parse(list) as EvidenceRef[]
      const found = asked.length > 0 ? await quillmoor.workspace.evidence(asked) : []
      return asked.map((ref, at) => ({ key: keyOf(ref), found: found[at] as ResearchResolution }))
    },
    [list],
    { keep: true },
  )
  return useMemo(
    () => (data && list !== '[]' ? new Map(data.map(({ key, found }) => [key, found])) : NONE),
    [data, list],
  )
}
