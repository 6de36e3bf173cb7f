import { useMemo } from 'react'
import {
  type EvidenceRef,
  sourceNoteRef,
  transcriptNoteRef,
} from '../../../core/kernel/model/evidence'
import { summaryTokens } from '../../../core/records/model/bracket-tokens'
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

/**
 * The same with what `texts` cite as `[[note-…]]`, each as on a transcript: the text doesn't say what a Note
 * is on, so both are looked up.
 */
export function useCited(refs: readonly EvidenceRef[], texts: readonly string[]): Resolutions {
  const [notes, asked] = useMemo(() => {
    const listed = new Set(refs.map(({ id }) => id))
    const tokens = texts.flatMap(summaryTokens).filter(({ kind }) => kind === 'note')
    const notes = [...new Set(tokens.map(({ id }) => id))]
    const others = notes.filter((id) => !listed.has(id))
    return [notes, [...refs, ...others.map(transcriptNoteRef), ...others.map(sourceNoteRef)]]
  }, [refs, texts])
  const found = useEvidence(asked)
  return useMemo(() => {
    const all = new Map(found)
    for (const id of notes) {
      const onDocument = found.get(keyOf(sourceNoteRef(id)))
      if (onDocument?.status === 'available') all.set(keyOf(transcriptNoteRef(id)), onDocument)
    }
    return all
  }, [found, notes])
}
