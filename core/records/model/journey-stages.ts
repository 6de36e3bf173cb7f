/*
 * Turns the state of a Study into the ordered stages of its journey, each with a done mark and the
 * steps on offer. Skills become steps only if they are installed: a Session skill first picks the
 * Session it should go to, a Study skill works on the Study as a whole, and both get a text when
 * their input is lacking. Steps done by hand are added beside them. At the end, stages of the side
 * that the Study has no material for get a reason, or, without a Study, empty stages are left out.
 */
import type { JourneySession, JourneyState } from './journey'
import {
  hand,
  type JourneyStep,
  STUDY_LABELS,
  type StepForAgent,
  sessionStep,
  studyStep,
  summariseStep,
  takeNotes,
  transcribe,
} from './next-step'
import { missingInput } from './skill-needs'

type Side = 'qual' | 'quant'

/** A stretch of the research journey with the steps that move it on. */
export interface JourneyStage {
  id: string
  label: string
  /** Absent for what every Study goes through. */
  side?: Side
  /**
   * Worked out from the Study's state, not from its steps: a finished stage may still offer some.
   */
  done: boolean
  steps: JourneyStep[]
  /** Why this Study can do without it. */
  notNeeded?: string
}

/** Skills that the stages list; the others stand below them. */
export const JOURNEY_SKILLS: readonly string[] = [
  ...Object.keys(STUDY_LABELS),
  'take-session-notes',
  'summarise-session',
]

/**
 * A fact that wasn't asked about counts as zero.
 */
const has = (count: number | undefined) => (count ?? 0) > 0

const withMissing = <Step extends JourneyStep>(step: Step, missing: string | null): Step =>
  missing ? { ...step, missing } : step

/** Each Session skill, what its step is called without a Session, and which Sessions wait for it. */
const SESSION_SKILLS: Record<
  string,
  {
    label: string
    step(session: JourneySession): StepForAgent
    isOpen(session: JourneySession): boolean
  }
> = {
  'take-session-notes': {
    label: 'Take notes',
    step: takeNotes,
    isOpen: ({ transcript, notes }) => transcript && notes === 0,
  },
  'summarise-session': {
    label: 'Summarise',
    step: summariseStep,
    // A stale summary waits as much as none at all, but only once there are Notes.
    isOpen: ({ notes, summary }) => notes > 0 && summary !== 'current',
  },
}

/** One side's stages aren't needed while the Study only has the other's material. */
function sidesNotNeeded({
  sessions,
  facts,
  analyses,
}: JourneyState): Partial<Record<Side, string>> {
  const qual = sessions.length > 0 || has(facts.notes)
  const quant = has(facts.datasets) || analyses > 0
  // With material on both sides, or on neither yet, nothing is ruled out. Two Sessions and no
  // datasets or Analyses rule out the quantitative stages.
  if (qual === quant) return {}
  return qual
    ? { quant: 'Not needed: no datasets in this Study' }
    : { qual: 'Not needed: no sessions in this Study' }
}

/**
 * The journey of a Study as stages. `ownChecks` names the skills that the
 * researcher has edited: those tell by themselves what they need.
 */
export function journeyStages(
  journey: JourneyState,
  skills: readonly string[],
  ownChecks: readonly string[] = [],
): JourneyStage[] {
  const { study, sessions, facts, front } = journey

  const sessionSkill = (name: string): StepForAgent => {
    // Only for names that SESSION_SKILLS holds; `agent` checks that before it calls.
    const { label, step, isOpen } = SESSION_SKILLS[name]!
    const inFront = sessions.find(({ folder }) => folder === front)
    // The Session in front comes first if it is open, then the first open one, then the one in
    // front after all, then the first of the list. So there is no target only when there are no
    // Sessions.
    const target =
      (inFront && isOpen(inFront) ? inFront : sessions.find(isOpen)) ?? inFront ?? sessions[0]
    if (!target) {
      const alone: StepForAgent = { key: name, label, kind: 'agent', skill: name }
      // Without a Study nothing is reported as missing: `study` is null then, and null adds no
      // text.
      return withMissing(alone, study && 'Needs a Session — import a recording first')
    }
    const { transcript, notes } = target
    // What is missing is judged by the chosen Session alone, not by the Study's totals.
    return withMissing(
      step(target),
      ownChecks.includes(name) ? null : missingInput(name, { session: { transcript, notes } }),
    )
  }
  const studySkill = (name: string): StepForAgent =>
    withMissing(
      studyStep(journey, name),
      study && !ownChecks.includes(name) ? missingInput(name, facts) : null,
    )
  // Steps come in the order of the names given here, whatever the order of the installed skills.
  const agent = (...names: string[]): StepForAgent[] =>
    names
      .filter((name) => skills.includes(name))
      .map((name) => (name in SESSION_SKILLS ? sessionSkill(name) : studySkill(name)))

  // Sessions without a transcript don't hold the Notes stage back: with two Sessions, one
  // transcribed and noted, it is done. Summaries likewise look only at Sessions with Notes.
  const withTranscript = sessions.filter(({ transcript }) => transcript)
  const withNotes = sessions.filter(({ notes }) => notes > 0)
  // An empty list doesn't pass, unlike with the plain array method; otherwise a new Study would
  // show these stages as done.
  const every = <T>(list: readonly T[], test: (each: T) => boolean) =>
    list.length > 0 && list.every(test)

  // The array's order is the order of the journey. Insights count as done only when `unlinked` is
  // known to be 0; if that fact is absent, the stage stays open.
  const stages: JourneyStage[] = [
    {
      id: 'plan',
      label: 'Plan',
      done: has(facts.questions),
      steps: [
        ...(study ? [] : [hand('new-study', 'Create a Study…')]),
        ...agent('write-plan', 'write-discussion-guide', 'write-survey'),
      ],
    },
    {
      id: 'sessions',
      label: 'Sessions',
      side: 'qual',
      done: every(sessions, ({ transcript }) => transcript),
      steps: study
        ? [
            hand('import-recording', 'Import a recording…', study.path),
            hand('add-source', 'Add a document…', study.path),
            ...sessions
              .filter(({ transcript }) => !transcript)
              .map((session) => sessionStep(session) ?? transcribe(session)),
          ]
        : [],
    },
    {
      id: 'datasets',
      label: 'Datasets',
      side: 'quant',
      done: has(facts.datasets),
      steps: study ? [hand('import-dataset', 'Import a dataset…', study.path)] : [],
    },
    {
      id: 'notes',
      label: 'Notes',
      side: 'qual',
      done: every(withTranscript, ({ notes }) => notes > 0),
      steps: agent(
        'take-session-notes',
        'suggest-codebook-from-research-questions',
        'suggest-codebook-from-transcripts',
      ),
    },
    {
      id: 'summaries',
      label: 'Summaries',
      side: 'qual',
      done: every(withNotes, ({ summary }) => summary === 'current'),
      steps: agent('summarise-session'),
    },
    {
      id: 'findings',
      label: 'Findings',
      side: 'qual',
      done: journey.synthesised,
      steps: agent('synthesise-study'),
    },
    {
      id: 'analyse',
      label: 'Analyse',
      side: 'quant',
      done: has(facts.datasets) && journey.analyses > 0,
      steps: agent('analyse-dataset'),
    },
    { id: 'report', label: 'Report', done: journey.report, steps: agent('write-report') },
    {
      id: 'insights',
      label: 'Insights',
      done: has(facts.findings) && facts.unlinked === 0,
      steps: agent('update-insights', 'import-past-research'),
    },
  ]
  if (!study) return stages.filter(({ steps }) => steps.length > 0)

  const notNeeded = sidesNotNeeded(journey)
  return stages.map((stage) => {
    // Stages without a side never get a reason. Those that do keep their steps, so the work can
    // still be started.
    const why = stage.side && notNeeded[stage.side]
    return why ? { ...stage, notNeeded: why } : stage
  })
}
