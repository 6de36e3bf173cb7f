/*
 * Puts the state of a Study and its next step into plain lines for the terminal. `journey`
 * supplies the state, `nextStep` chooses from it with the names of the skills in the Workspace,
 * and the two helpers word the results.
 */
import { plural } from '../../base/text'
import type { Workspace } from '../../kernel/model/workspace'
import type { JourneySession, JourneyState } from '../../records/model/journey'
import { type JourneyStep, nextStep } from '../../records/model/next-step'
import { journey } from './journey-facts'

/** Where a Study stands and what comes next, as the agent reads it in the terminal. */
export async function nextStepLines(workspace: Workspace, ref?: string): Promise<string[]> {
  // The reference may be a Session or a Study: `journey` tries it as a Session and falls back to
  // it as a plain reference.
  const state = await journey(workspace, ref ? { session: ref, ref } : {})
  const skills = (await workspace.skills()).map(({ name }) => name)
  return [...stateLines(state), ...stepLines(nextStep(state, skills))]
}

/**
 * Only summaries that are 'current' count as summarised. Facts that are left out read as 0.
 */
function stateLines({ study, sessions, facts, report }: JourneyState): string[] {
  if (!study) return ['Study: none yet']
  const those = (are: (session: JourneySession) => boolean) => sessions.filter(are).length
  const soFar = [
    `${plural(sessions.length, 'Session')} (${those(({ transcript }) => transcript)} transcribed, ` +
      `${those(({ notes }) => notes > 0)} with Notes, ` +
      `${those(({ summary }) => summary === 'current')} summarised)`,
    plural(facts.notes ?? 0, 'Note'),
    plural(facts.findings ?? 0, 'Finding'),
    plural(facts.datasets ?? 0, 'Dataset'),
    report ? 'a report' : 'no report',
  ]
  return [`Study: ${study.name} (${study.path})`, `So far: ${soFar.join(', ')}`]
}

/**
 * A step of the kind 'hand' is the researcher's; others name the skill, and what it is about if
 * there is a context.
 */
function stepLines(step: JourneyStep | null): string[] {
  if (!step) return ['Next step: none, every stage is done']
  const by =
    step.kind === 'hand'
      ? 'the researcher, in the app (the Skills section in the left bar marks it Next)'
      : `you, with the skill ${step.skill}${step.context ? ` about ${step.context}` : ''}`
  return [`Next step: ${step.label}`, `By: ${by}`]
}
