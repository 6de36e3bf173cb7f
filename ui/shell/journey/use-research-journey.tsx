/*
 * Works out where the research stands and turns it into the next-step button, the Skills section
 * and a way to run a skill. The journey of the tab in front feeds the button. The Skills section
 * has a Study of its own, which follows that journey but may be picked apart from it; this pick is
 * the only state held here directly. Steps and launches go out through the shell and its desk.
 */
import { type ReactNode, useEffect, useMemo, useState } from 'react'
import { dirname } from '../../../core/base/text'
import { type JourneyState, NO_STUDY } from '../../../core/records/model/journey'
import { journeyStages } from '../../../core/records/model/journey-stages'
import { nextStep } from '../../../core/records/model/next-step'
import type { Study } from '../../../core/records/model/records'
import { useStable } from '../../kit/use-stable'
import type { CallToAction } from '../../kit/view'
import type { Shell } from '../commands/shell'
import type { OpenWorkspace } from '../state/use-open-workspace'
import { callToAction } from './call-to-action'
import { useJourney } from './use-journey'

export interface ResearchJourney {
  /** The one next step, as a button. */
  next: CallToAction
  /** Runs a skill, by its file or folder, on what its step here would be about. */
  runSkill(path: string): void
  /** The sidebar's Skills section. */
  skillsPane: ReactNode
}

/** Where the research stands, seen from the tab in front. */
export function useResearchJourney(shell: Shell, open: OpenWorkspace): ResearchJourney {
  const { workspace, ready, front, desk } = shell
  const { SkillsPane } = shell.slots
  const root = ready ? (workspace?.root ?? null) : null
  const journey = useJourney(root, front?.key ?? null)
  const [arrival] = open.arrivals
  // Only the button hears of the first arrival; the Skills section works from `journey` without
  // it.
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

  const chosen = useChosenStudy(root, journey, open.studies)
  const { inUse, studyJourney, choose } = chosen
  const names = useMemo(() => (skills ?? []).map(({ name }) => name), [skills])
  const stages = useMemo(() => {
    const edited = (skills ?? []).filter((skill) => skill.edited).map(({ name }) => name)
    return studyJourney && journeyStages(studyJourney, names, edited)
  }, [studyJourney, skills, names])
  // Without a Study in use, a next step is marked only while the list of Studies is empty.
  const marksNext = studyJourney && (studyJourney.study || open.studies.length === 0)

  return {
    next,
    runSkill: (path) => {
      // `path` may be the skill's file or the folder around it: both `x/SKILL.md` and `x` find the
      // skill at `x/SKILL.md`.
      const skill = skills?.find((each) => [each.path, dirname(each.path)].includes(path))
      const step = stages
        ?.flatMap(({ steps }) => steps)
        .find((each) => each.kind === 'agent' && each.skill === skill?.name)
      // A skill that is no agent's step in the stages, or whose stages aren't known yet, still
      // runs, but without a context.
      desk.runSkill(path, step?.kind === 'agent' ? step.context : undefined)
    },
    skillsPane: (
      <SkillsPane
        studies={open.studies}
        forStudy={inUse}
        stages={stages}
        next={marksNext ? nextStep(studyJourney, names) : null}
        skills={skills ?? []}
        agentSetUp={desk.setUp}
        onFor={choose}
        onStep={shell.takeStep}
        onRunSkill={(path) => void desk.runSkill(path)}
        onSetup={desk.openSetup}
        onEditSkills={shell.openMachineRoom}
      />
    ),
  }
}

/** The Study that the Skills section is about: it follows the tab in front, or was picked there. */
function useChosenStudy(
  root: string | null,
  front: JourneyState | null,
  studies: readonly Study[],
) {
  // Null while nothing is picked, `''` for no Study, else a Study's path.
  const [choice, choose] = useState<string | null>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another Workspace has other Studies
  useEffect(() => choose(null), [root])
  const studyInFront = front?.inFront ? front.study?.path : undefined
  // Stands after the reset above, so when both run at once the Study in front wins. It runs only
  // when that Study's path changes: a pick outlasts tabs that bring no Study to the front.
  useEffect(() => {
    if (studyInFront !== undefined) choose(studyInFront)
  }, [studyInFront])

  // One that is gone, as after an undo, is no choice any more.
  const stands = choice === '' || studies.some(({ path }) => path === choice)
  // A choice of null never stands, so the Study in front is used; `''` does stand and leads to
  // `NO_STUDY` below.
  const inUse = (stands ? choice : front?.study?.path) ?? ''
  const elsewhere = inUse !== '' && inUse !== front?.study?.path
  // A second journey is needed only for a Study other than the front one's. Hooks can't be called
  // conditionally, so a null `root` makes this one answer null instead.
  const other = useJourney(elsewhere ? root : null, null, inUse)
  // An answer that is still about another Study counts as not known.
  const studyJourney =
    inUse === '' ? NO_STUDY : elsewhere ? (other?.study?.path === inUse ? other : null) : front
  return { inUse, studyJourney, choose }
}
