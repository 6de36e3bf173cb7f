import { type ReactNode, useMemo } from 'react'
import type { Shell } from '../commands/shell'
import { useStable } from '../kit/use-stable'
import type { OpenWorkspace } from '../state/use-open-workspace'
import type { CallToAction } from '../view'

export interface ResearchJourney {
  /** The one next step, as a button. */
  next: CallToAction
  /** The sidebar's Skills section. */
  skillsPane: ReactNode
}

/** Where the research stands, seen from the tab in front. */
export function useResearchJourney(shell: Shell, _open: OpenWorkspace): ResearchJourney {
  const run = useStable(shell.newStudy)
  const disabled = !shell.ready
  const next = useMemo<CallToAction>(
    () => ({ label: 'Create a Study…', hand: true, disabled, run }),
    [disabled, run],
  )
  return { next, skillsPane: null }
}
