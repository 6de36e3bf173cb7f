/*
 * Pins down which study folder a context leads to, and the text that starts a skill in each agent.
 */
import { expect, test } from 'vitest'
import { contextStudy, skillPrompt } from './skills'

test.each([
  ['studies/onboarding', 'studies/onboarding'],
  ['studies/onboarding/sessions/s1', 'studies/onboarding'],
  ['"studies/first run/plan"', 'studies/first run'],
  ['insights', null],
  ['studies/', null],
])('the context %s is about %s', (context, study) => {
  expect(contextStudy(context)).toBe(study)
})

// Only `claude` with a linked skill gets the slash form; `codex` gets the path even when linked.
// The blank at the end separates what is typed next.
test.each([
  ['claude', true, '/write-plan '],
  ['claude', false, 'Follow the skill in skills/plan/SKILL.md: '],
  ['codex', true, 'Follow the skill in skills/plan/SKILL.md: '],
])('%s gets a skill (linked: %s) as %s', (agent, linked, prompt) => {
  const skill = { name: 'write-plan', path: 'skills/plan/SKILL.md', linked }
  expect(skillPrompt(skill, agent)).toBe(prompt)
})
