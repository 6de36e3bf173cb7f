import { expect, test } from 'vitest'
import { contextStudy } from './skills'

test.each([
  ['studies/onboarding', 'studies/onboarding'],
  ['studies/onboarding/sessions/s1', 'studies/onboarding'],
  ['"studies/first run/plan"', 'studies/first run'],
  ['insights', null],
  ['studies/', null],
])('the context %s is about %s', (context, study) => {
  expect(contextStudy(context)).toBe(study)
})
