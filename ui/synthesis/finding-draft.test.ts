/*
 * Checks two pure helpers of the Finding editor: dropping Sessions that don't count, and narrowing
 * the research questions by typed text.
 */
import { expect, test } from 'vitest'
import { countedOnly } from './finding-draft'
import { questionOptions } from './question-options'

test('no Session that stopped counting is sent', () => {
  const changes = { headline: 'Teams pause', notApplicable: ['S01', 'S09', 'S02'] }
  expect(countedOnly(changes, ['S01', 'S02'])).toEqual({
    headline: 'Teams pause',
    notApplicable: ['S01', 'S02'],
  })
})

/**
 * Ids start at 0 and labels at 1, so the chosen `rq-1` below is RQ 2.
 */
const questions = ['Where do teams stop?', 'Who helps 2 of them?', 'What else?'].map(
  (text, index) => ({ id: `rq-${index}`, label: `RQ ${index + 1}`, text }),
)

test.each([
  ['', 'RQ 1 RQ 3'],
  ['rq 3', 'RQ 3'],
  ['1', 'RQ 1'],
  ['TEAMS', 'RQ 1'],
])('“%s” offers %s while RQ 2 is chosen', (typed, labels) => {
  expect(
    questionOptions(questions, ['rq-1'], typed)
      .map(({ label }) => label)
      .join(' '),
  ).toBe(labels)
})
