import { type ReactNode, useMemo } from 'react'
import type { JourneyState } from '../../../core/research/model/journey'
import type { Shell } from '../commands/shell'
import { useStable } from '../kit/use-stable'
import type { OpenWorkspace } from '../state/use-open-workspace'
import type { CallToAction } from '../view'
import { callToAction } from './call-to-action'
import { useJourney } from './use-journey'

export interface ResearchJourney {
  /** The one next step, as a button. */
  next: CallToAction
  /** The sidebar's Skills section. */
  skillsPane: ReactNode
}

/** Where the research stands, seen from the tab in front. */
export function useResearchJourney(shell: Shell, open: OpenWorkspace): ResearchJourney {
  const { workspace, ready, front, desk } = shell
  const root = ready ? (workspace?.root ?? null) : null
  const journey = useJourney(root, front?.key ?? null)
  const [arrival] = open.arrivals
  const inFront = useMemo<JourneyState | null>(
    () =>
      journey && arrival
        ? { ...journey, arrival: { path: arrival.path, name: arrival.name } }
        : journey,
    [journey, arrival],
  )

  const onStep = useStable(shell.takeStep)
  const onLaunch = useStable((agent: string) => void desk.launchAgent(agent))
  const onSetup = useStable(desk.openSetup)
  const onShowAgent = useStable(desk.showAgent)
  const { all, installed, status } = desk.agents
  const { terminalId, agentId } = status
  const { skills } = open
  const disabled = workspace === null
  // Every view gets it: it changes only when the button does.
  const next = useMemo(
    () =>
      callToAction({
        journey: inFront,
        agents: { all, installed, status: { terminalId, agentId } },
        skills: (skills ?? []).map(({ name }) => name),
        disabled,
        onStep,
        onLaunch,
        onSetup,
        onShowAgent,
      }),
    [
      inFront,
      all,
      installed,
      terminalId,
      agentId,
      skills,
      disabled,
      onStep,
      onLaunch,
      onSetup,
      onShowAgent,
    ],
  )
  return { next, skillsPane: null }
}
