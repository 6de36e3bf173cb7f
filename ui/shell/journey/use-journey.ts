import { useEffect, useState } from 'react'
import type { Job } from '../../../core/kernel/model/jobs'
import type { JourneyState } from '../../../core/records/model/journey'
import { quillmoor } from '../../bridge/quillmoor'
import { useWorkspaceData } from '../../kit/use-workspace-data'
import { frontOf } from './front-of'

/**
 * Where the Study in front stands, or the one chosen outright; null until it is
 * known. `root` is null while no Workspace is set up.
 */
export function useJourney(
  root: string | null,
  front: string | null,
  study?: string,
): JourneyState | null {
  const { session, dataset, ref } = frontOf(front)
  const { data } = useWorkspaceData<JourneyState | null>(
    async (quillmoor) => {
      if (root === null) return null
      const about = { session, dataset, ref, study }
      return quillmoor.run('research', 'journey', about).catch(() => null)
    },
    [root, session, dataset, ref, study, useTranscriptions()],
    { keep: true },
  )
  return root === null ? null : data
}

/** Changes when a transcription does: that moves the journey on before any file changes. */
function useTranscriptions(): string {
  const [states, setStates] = useState('')
  useEffect(() => quillmoor.jobs.onChanged((jobs) => setStates(statesOf(jobs))), [])
  return states
}

const statesOf = (jobs: readonly Job[]): string =>
  jobs
    .filter(({ kind }) => kind === 'research.transcribe')
    .map(({ id, state }) => `${id} ${state}`)
    .join()
