/*
 * Checks what a tab's key tells the journey, and which label and disabled state the button gets
 * from a journey, run through the real `nextStep`, and the agents' state.
 */
import { expect, test } from 'vitest'
import type { KnownAgent } from '../../../app/bridge/channels'
import type { JourneyState } from '../../../core/records/model/journey'
import { callToAction } from './call-to-action'
import { frontOf } from './front-of'

// Only the first colon after `view:` parts the view from its reference, so
// `view:research.notes:study-1::S01` keeps the colons in `study-1::S01`. An empty reference gives
// no `ref` at all.
test.each([
  [null, {}],
  ['studies/a/plan.md', { ref: 'studies/a/plan.md' }],
  ['view:research.dataset:studies/a/x', { dataset: 'studies/a/x', ref: 'studies/a/x' }],
  ['view:research.session:S01', { session: 'S01' }],
  ['view:research.notes:study-1::S01', { ref: 'study-1::S01' }],
  ['view:research.insightBoard:', {}],
])('%s in front leads to %o', (key, front) => {
  expect(frontOf(key)).toEqual(front)
})

const journey = (more: Partial<JourneyState> = {}): JourneyState => ({
  study: { id: 'study-1', name: 'Onboarding', path: 'studies/a' },
  inFront: true,
  front: null,
  dataset: null,
  sessions: [],
  facts: { questions: 0 },
  synthesised: false,
  report: false,
  analyses: 0,
  ...more,
})
/**
 * `looked: false` becomes `all: null` below: the agents aren't known yet, which disables a button
 * that would launch one.
 */
const agents = { running: false, installed: [] as string[], looked: true }
const noop = () => {}

// With no agent running or installed, `callToAction` passes no skills to `nextStep`, so the same
// journey leads to the import instead of the plan. A step by hand stays enabled while agents are
// still looked for, as `Create a Study…` shows.
test.each([
  ['an agent’s step', journey(), { ...agents, running: true }, 'Write the research plan', false],
  ['the same, no agent', journey(), agents, 'Import a recording…', false],
  [
    'still looking',
    journey(),
    { ...agents, looked: false },
    'Launch agent and write the research plan',
    true,
  ],
  ['no Study', journey({ study: null }), { ...agents, looked: false }, 'Create a Study…', false],
  ['no step', null, { ...agents, running: true }, 'Talk to the agent', false],
  ['no step or agent', null, { ...agents, installed: ['codex'] }, 'Launch agent here', false],
  ['nothing at all', null, agents, 'Set up an agent', false],
])('%s', (_, journey, { running, installed, looked }, label, disabled) => {
  const cta = callToAction({
    journey,
    agents: {
      all: looked ? [] : null,
      installed: installed.map((id) => ({ id }) as KnownAgent),
      status: {
        agentId: running ? 'claude' : null,
        terminalId: running ? 1 : null,
      },
    },
    skills: ['write-plan'],
    disabled: false,
    onStep: noop,
    onLaunch: noop,
    onSetup: noop,
    onShowAgent: noop,
  })
  expect([cta.label, cta.disabled]).toEqual([label, disabled])
})
