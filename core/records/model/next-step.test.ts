/*
 * Checks which step is offered next, how steps are worded and addressed, and what a skill still
 * lacks. The `session` and `study` builders describe finished work, for which `nextStep` returns
 * null, so each case overrides just what should bring a step up. The remaining tests call
 * `studyStep`, `transcribe` and `missingInput` directly.
 */
import { expect, test } from 'vitest'
import type { JourneySession, JourneyState } from './journey'
import { nextStep, studyStep, transcribe } from './next-step'
import { missingInput } from './skill-needs'

const session = (id: string, given: Partial<JourneySession> = {}): JourneySession => ({
  id,
  duplicateOf: null,
  name: id || 'Pilot',
  folder: `studies/a/sessions/${id.toLowerCase() || 'pilot'}`,
  recording: true,
  transcript: true,
  transcribing: false,
  notes: 3,
  summary: 'current',
  ...given,
})

/**
 * Overrides replace whole fields: a case that gives `facts` loses the default counts, and
 * `nextStep` takes an absent count as zero.
 */
const study = (given: Partial<JourneyState> = {}): JourneyState => ({
  study: { id: 'study-1', name: 'A', path: 'studies/a' },
  inFront: false,
  front: null,
  dataset: null,
  sessions: [session('S01')],
  facts: { questions: 2, notes: 3, unlinked: 0, datasets: 0, outputs: 0 },
  synthesised: true,
  report: true,
  analyses: 0,
  ...given,
})

const ALL = [
  'write-plan',
  'take-session-notes',
  'summarise-session',
  'synthesise-study',
  'write-report',
  'update-insights',
  'analyse-dataset',
]
const without = (skill: string) => ALL.filter((each) => each !== skill)
const waiting = session('S01', { transcript: false, transcribing: true, notes: 0, summary: 'none' })
const untold = session('S02', { notes: 0, summary: 'none' })
/**
 * Without Sessions or Datasets, importing a recording comes next once `write-plan` can't be
 * offered.
 */
const noQuestions = { facts: { questions: 0 }, sessions: [] }

// Rows without a fourth value have all skills. A Session being transcribed still yields a step, so
// S01 hides S02 until S02 is in front.
test.each<[string, Partial<JourneyState>, string | null, string[]?]>([
  ['all is done', {}, null],
  ['a file arrived', { arrival: { path: 'x.mp4', name: 'x.mp4' } }, 'Sort ‘x.mp4’ into a Study…'],
  ['there is no Study', { study: null }, 'Create a Study…'],
  ['there are no questions', noQuestions, 'Write the research plan'],
  ['… and the skill was deleted', noQuestions, 'Import a recording…', without('write-plan')],
  ['Session order decides', { sessions: [waiting, untold] }, 'Transcribing S01…'],
  [
    'unless one is in front',
    { sessions: [waiting, untold], front: untold.folder },
    'Take notes on S02',
  ],
  [
    'Notes changed since the summary',
    { sessions: [session('S01', { summary: 'stale' })] },
    'Re-summarise S01',
  ],
  [
    'nothing to transcribe from',
    { sessions: [session('S01', { transcript: false, recording: false })] },
    null,
  ],
  ['a Dataset alone', { sessions: [], facts: { questions: 1, datasets: 1 } }, 'Analyse a Dataset'],
  ['no synthesis yet', { synthesised: false }, 'Draft Findings'],
  ['no report yet', { report: false }, 'Write the report'],
  [
    'Findings without Insight',
    { facts: { questions: 1, unlinked: 2 } },
    'Turn Findings into Insights',
  ],
])('next step when %s', (_, given, label, skills = ALL) => {
  expect(nextStep(study(given), skills)?.label ?? null).toBe(label)
})

// White space puts the path in quotes, but a line break drops it altogether, as it would press
// Return in the agent's terminal.
test.each([
  ['studies/a', 'studies/a'],
  ['studies/pilot study', '"studies/pilot study"'],
  ['studies/a\nrm -rf ~', undefined],
])('the agent is told of %j as %j', (path, context) => {
  const journey = study({ study: { id: '', name: 'A', path } })
  expect(studyStep(journey, 'write-plan').context).toBe(context)
})

test('a step names the Session by its folder when the id is not its own', () => {
  // The label still says S01; only `arg` turns to the folder. `transcribe` returns a step even
  // without a recording and puts the reason in `missing`, where `sessionStep` would return null.
  const copy = session('S01', { duplicateOf: 'S01', recording: false })
  expect(transcribe(copy)).toMatchObject({
    arg: copy.folder,
    missing: 'Has no recording to transcribe',
  })
})

// Up to three unsummarised Sessions are named in full; with four, two are named and the rest
// counted. Outputs make up for absent Notes in a synthesis, and an unknown skill needs nothing.
test.each([
  ['summarise-session', { session: { transcript: true, notes: 0 } }, /^Needs Notes/],
  ['synthesise-study', { notes: 0, outputs: 2 }, null],
  ['synthesise-study', { unsummarised: ['S01', 'S02', 'S03', 'S04'] }, /S01, S02 and 2 more first/],
  ['synthesise-study', { unsummarised: ['S01', 'S02', 'S03'] }, /S01, S02 and S03 first/],
  ['write-report', { findings: 0 }, /^Needs Findings or Quant/],
  ['my-own', {}, null],
])('%s with %j', (skill, facts, reason) => {
  const found = missingInput(skill, facts)
  if (reason) expect(found).toMatch(reason)
  else expect(found).toBeNull()
})
