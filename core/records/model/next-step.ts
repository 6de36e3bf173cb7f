import { sessionRef } from '../../sessions/model/session'
import type { JourneySession, JourneyState } from './journey'

/** What the researcher does in the app. */
export type HandKey =
  | 'sort-arrival'
  | 'new-study'
  | 'import-recording'
  | 'add-source'
  | 'import-dataset'
  | 'transcribe'
  | 'open-session'

interface AnyStep {
  key: string
  label: string
  /** Why it can't be taken yet. */
  missing?: string
}

export interface HandStep extends AnyStep {
  kind: 'hand'
  hand: HandKey
  /** What it acts on: a Session's reference, a Study's folder or a file's path. */
  arg?: string
  /** The Session's name. */
  name?: string
}

export interface StepForAgent extends AnyStep {
  kind: 'agent'
  skill: string
  /** The path it is about, typed into the agent's prompt after the skill. */
  context?: string
}

export type JourneyStep = HandStep | StepForAgent

/** Each skill that works on a whole Study, with what its step is called. */
export const STUDY_LABELS: Readonly<Record<string, (journey: JourneyState) => string>> = {
  'write-plan': ({ facts }) =>
    facts.questions ? 'Revise the research plan' : 'Write the research plan',
  'write-discussion-guide': () => 'Draft the discussion guide',
  'write-survey': () => 'Draft the survey questions',
  'suggest-codebook-from-research-questions': () => 'Suggest codebook from research questions',
  'suggest-codebook-from-transcripts': () => 'Suggest codebook from transcripts',
  'synthesise-study': ({ synthesised }) =>
    synthesised ? 'Update Findings from new Notes' : 'Draft Findings',
  'update-insights': () => 'Turn Findings into Insights',
  'import-past-research': () => 'Import past research',
  'write-report': ({ report }) => (report ? 'Revise the report' : 'Write the report'),
  'analyse-dataset': () => 'Analyse a Dataset',
}

export const hand = (key: HandKey, label: string, arg?: string): HandStep => ({
  key,
  label,
  kind: 'hand',
  hand: key,
  ...(arg !== undefined && { arg }),
})

/**
 * The agent's prompt is a terminal: a line break in a folder's name would press
 * Return there, so such a path is left out.
 */
function contextOf(path: string | null | undefined): { context?: string } {
  if (!path || /[\p{Cc}\u2028\u2029]/u.test(path)) return {}
  return { context: /\s/.test(path) ? `"${path}"` : path }
}

const agent = (skill: string, label: string, path?: string | null): StepForAgent => ({
  key: skill,
  label,
  kind: 'agent',
  skill,
  ...contextOf(path),
})

const calledBy = ({ id, name }: JourneySession): string => id || name

const sessionHand = (
  session: JourneySession,
  key: 'transcribe' | 'open-session',
  label: string,
): HandStep => ({
  ...hand(key, label, sessionRef(session)),
  key: `transcribe:${session.folder}`,
  name: session.name,
})

export const transcribe = (session: JourneySession): HandStep => ({
  ...sessionHand(session, 'transcribe', `Transcribe ${calledBy(session)}`),
  ...(!session.recording && { missing: 'Has no recording to transcribe' }),
})

export const takeNotes = (session: JourneySession): StepForAgent =>
  agent(
    'take-session-notes',
    `Take ${session.notes > 0 ? 'more notes' : 'notes'} on ${calledBy(session)}`,
    session.folder,
  )

export const summariseStep = (session: JourneySession): StepForAgent =>
  agent(
    'summarise-session',
    `${session.summary === 'none' ? 'Summarise' : 'Re-summarise'} ${calledBy(session)}`,
    session.folder,
  )

/** What one Session needs next; null when nothing, or nothing that can be done. */
export function sessionStep(session: JourneySession): JourneyStep | null {
  if (!session.transcript) {
    if (session.transcribing)
      return sessionHand(session, 'open-session', `Transcribing ${calledBy(session)}…`)
    return session.recording ? transcribe(session) : null
  }
  if (session.notes === 0) return takeNotes(session)
  return session.summary === 'current' ? null : summariseStep(session)
}

export function studyStep(journey: JourneyState, skill: string): StepForAgent {
  const label = Object.hasOwn(STUDY_LABELS, skill) ? STUDY_LABELS[skill]?.(journey) : skill
  const about =
    !journey.study || skill === 'import-past-research'
      ? null
      : (skill === 'analyse-dataset' && journey.dataset) || journey.study.path
  return agent(skill, label ?? skill, about)
}

/** The one step that moves the research on; null when every stage is done. */
export function nextStep(journey: JourneyState, skills: readonly string[]): JourneyStep | null {
  const { arrival, study, sessions, facts, front } = journey
  const usable = (step: JourneyStep | null): step is JourneyStep =>
    step !== null && (step.kind === 'hand' || skills.includes(step.skill))
  if (arrival) return hand('sort-arrival', `Sort ‘${arrival.name}’ into a Study…`, arrival.path)
  if (!study) return hand('new-study', 'Create a Study…')

  const inFront = sessions.find(({ folder }) => folder === front)
  const frontStep = inFront ? sessionStep(inFront) : null
  if (usable(frontStep)) return frontStep

  const has = (count: number | undefined) => (count ?? 0) > 0
  const studySkill = (skill: string, due: boolean): StepForAgent | null =>
    due && skills.includes(skill) ? studyStep(journey, skill) : null
  return (
    studySkill('write-plan', !has(facts.questions)) ??
    (sessions.length === 0 && !has(facts.datasets)
      ? hand('import-recording', 'Import a recording…', study.path)
      : null) ??
    sessions.map(sessionStep).find(usable) ??
    studySkill('analyse-dataset', has(facts.datasets) && journey.analyses === 0) ??
    studySkill(
      'synthesise-study',
      !journey.synthesised && (has(facts.notes) || has(facts.outputs)),
    ) ??
    studySkill('write-report', !journey.report && (journey.synthesised || has(facts.outputs))) ??
    studySkill('update-insights', journey.report && has(facts.unlinked))
  )
}
