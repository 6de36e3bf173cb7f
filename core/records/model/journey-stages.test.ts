/*
 * Checks which steps the journey's stages offer and what they say is missing. The builders make a
 * Session or a Study's state from defaults, each test overrides only what it is about, and the
 * stages are then flattened to lists of strings by label. In such a list the done mark comes
 * first, then the steps, then the reason why a stage isn't needed.
 */
import { expect, test } from 'vitest'
import { type JourneySession, type JourneyState, NO_STUDY } from './journey'
import { JOURNEY_SKILLS, journeyStages } from './journey-stages'

/**
 * By default it has a transcript but no Notes and no summary, so it waits for Notes.
 */
const session = (id: string, more: Partial<JourneySession> = {}): JourneySession => ({
  id,
  duplicateOf: null,
  name: id,
  folder: `studies/a/sessions/${id}`,
  recording: true,
  transcript: true,
  transcribing: false,
  notes: 0,
  summary: 'none',
  ...more,
})

const journey = (more: Partial<JourneyState> = {}): JourneyState => ({
  ...NO_STUDY,
  study: { id: 'study-1', name: 'A', path: 'studies/a' },
  facts: { questions: 0, transcripts: 0, notes: 0, findings: 0, datasets: 0, outputs: 0 },
  ...more,
})

/** `✓ Plan: Step, Step (what is missing)`, one line a stage. */
const show = (state: JourneyState, skills = JOURNEY_SKILLS, own: string[] = []) =>
  Object.fromEntries(
    journeyStages(state, skills, own).map(({ label, done, steps, notNeeded }) => [
      label,
      [
        done ? '✓' : '·',
        ...steps.map((step) => step.label + (step.missing ? ` (${step.missing})` : '')),
        ...(notNeeded ? [notNeeded] : []),
      ],
    ]),
  )

test('a new Study', () => {
  const stages = show(journey())
  expect(stages.Plan).toEqual([
    '·',
    'Write the research plan',
    'Draft the discussion guide (Needs research questions — write the plan first)',
    'Draft the survey questions (Needs research questions — write the plan first)',
  ])
  expect(stages.Sessions).toEqual(['·', 'Import a recording…', 'Add a document…'])
  expect(stages.Notes?.[1]).toBe('Take notes (Needs a Session — import a recording first)')
})

test('Sessions on their way', () => {
  const stages = show(
    journey({
      sessions: [
        session('S01', { transcript: false }),
        session('S02', { transcript: false, recording: false }),
        session('S03', { transcript: false, transcribing: true }),
      ],
    }),
  )
  // The first three entries are the done mark and the two steps for importing, which are there
  // with any Study.
  expect(stages.Sessions?.slice(3)).toEqual([
    'Transcribe S01',
    'Transcribe S02 (Has no recording to transcribe)',
    'Transcribing S03…',
  ])
  // No Session has a transcript, so none is open for Notes and none is in front; the step falls
  // back to the first one and says what it lacks.
  expect(stages.Notes?.[1]).toBe(
    'Take notes on S01 (Needs a transcript — transcribe the recording first)',
  )
  // Sessions without datasets make this a qualitative Study, and the reason stands behind the
  // steps.
  expect(stages.Datasets?.at(-1)).toBe('Not needed: no datasets in this Study')
})

test('a Session skill goes to the Session in front if that waits for it, else to the first that does', () => {
  const sessions = [
    session('S01', { notes: 3, summary: 'current' }),
    session('S02', { notes: 2 }),
    session('S03', { notes: 1, summary: 'stale' }),
  ]
  const step = (front: string | null) =>
    show(journey({ sessions, front: front && `studies/a/sessions/${front}` })).Summaries?.[1]
  // S01 has a current summary, so even in front it gives way to S02, the first that waits. S03 is
  // stale and in front, so it wins over S02.
  expect([null, 'S01', 'S03'].map(step)).toEqual([
    'Summarise S02',
    'Summarise S02',
    'Re-summarise S03',
  ])
})

test('an edited skill makes its own checks, but still needs a Session', () => {
  const edited = (sessions: JourneySession[]) =>
    show(journey({ sessions }), JOURNEY_SKILLS, ['summarise-session']).Summaries?.[1]
  // S01 has no Notes, but for an edited skill the step doesn't ask what is missing.
  expect(edited([session('S01')])).toBe('Summarise S01')
  expect(edited([])).toBe('Summarise (Needs a Session — import a recording first)')
})

test('without a Study the installed skills stand alone', () => {
  // Stages left without steps drop out, and no step says that something is missing, as there is no
  // Study to lack it.
  expect(show(NO_STUDY, ['write-report', 'take-session-notes'])).toEqual({
    Plan: ['·', 'Create a Study…'],
    Notes: ['·', 'Take notes'],
    Report: ['·', 'Write the report'],
  })
})
