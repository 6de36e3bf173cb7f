/*
 * Feeds made-up terminals and file lists to the functions that pick the agent to follow and word
 * its work. Times are set against one fixed NOW, so no process or clock is involved. An earlier
 * status is handed on where the start of work must last.
 */
import { expect, test } from 'vitest'
import { AGENT_OFF as OFF } from '../bridge/channels'
import { agentStatus } from './agent-status'
import { describeActivity } from './describe-activity'

const NOW = 100_000

/** `codex:node*`: started for Codex, `node` in front, at work; with `?` it hasn't said anything. */
const terminals = (list: string) =>
  list.split(' ').map((text, index) => {
    // `codex:node*` gives launched `codex`, foreground `node` and busy `*`. Output 1000 ms old is
    // within the limit of 1500 ms; output exactly 1500 ms old is already idle.
    const [, launched, foreground = '', busy] = /^(?:(\w+):)?([^*?]*)([*?]?)$/.exec(text) ?? []
    return {
      id: index + 1,
      launchedAgentId: launched ?? null,
      foreground,
      lastWorkAt: busy === '?' ? 0 : busy ? NOW - 1000 : NOW - 1500,
    }
  })

// A shell in front means off even after a launch, as in `claude:-zsh`. Silence counts as coming up
// only for a launched agent, so `claude?` is idle.
test.each([
  ['zsh -zsh /bin/zsh', 'off'],
  ['node vim*', 'off'],
  ['claude:-zsh', 'off'],
  ['zsh codex:node', 'idle codex 2'],
  ['/opt/gemini claude', 'idle gemini 1'],
  ['claude codex:node*', 'busy codex 2'],
  ['claude* codex*', 'busy claude 1'],
  ['claude? codex:node?', 'busy codex 2'],
])('of the terminals %s the window follows: %s', (list, expected) => {
  const { state, agentId, terminalId } = agentStatus(terminals(list), '/bin/zsh', NOW, OFF)
  expect([state, agentId, terminalId].filter(Boolean).join(' ')).toBe(expected)
})

test('an agent is busy since it last had a pause', () => {
  const first = agentStatus(terminals('claude*'), 'zsh', NOW, OFF)
  // The output is now 1400 ms old, still under 1500, so busySince stays NOW instead of moving to
  // NOW + 400.
  const later = agentStatus(terminals('claude*'), 'zsh', NOW + 400, first)
  expect([first.busySince, later.busySince]).toEqual([NOW, NOW])
  expect(agentStatus(terminals('claude'), 'zsh', NOW, later).busySince).toBeNull()
})

const names = new Map([
  ['studies/a', 'Onboarding'],
  ['studies/a/sessions/ana', 'S01'],
])

// `bo` has no known name and goes by its folder; `constructor` must not find a property that the
// phrase table inherits; `AGENTS.md` lies in no known place, so the skill is told.
test.each([
  ['studies/a/sessions/ana/notes.yaml', 'Writing Notes on S01 · 1 file so far'],
  ['studies/a/sessions/bo/transcript.yaml', 'Editing the transcript of bo · 1 file so far'],
  ['studies/a/sessions/ana', 'Working on Onboarding · 1 file so far'],
  ['studies/a/sources/memo/notes.yaml', 'Writing Notes on Documents in Onboarding · 1 file so far'],
  ['studies/b/study.yaml', 'Working on b · 1 file so far'],
  ['studies/a/constructor/x', 'Working on Onboarding · 1 file so far'],
  ['insights/x.md', 'Writing Insights · 1 file so far'],
  ['AGENTS.md', 'Drafting Findings'],
])('%s tells: %s', (file, line) => {
  expect(describeActivity({ skill: 'synthesise-study', files: [file] }, names)).toBe(line)
})

test('files count once, and a skill of one’s own goes by its name', () => {
  const files = ['studies/a/plan/plan.md', 'codebook/codebook.yaml', 'codebook/codebook.yaml']
  expect(describeActivity({ skill: null, files }, names)).toBe(
    'Updating the Codebook · 2 files so far',
  )
  expect(describeActivity({ skill: 'tidy-my-notes', files: [] }, names)).toBe(
    'Running “tidy my notes”',
  )
  expect(describeActivity({ skill: null, files: [] }, names)).toBeNull()
})
