import { expect, test } from 'vitest'
import { changesIn, type FindingDraft } from './finding-draft'
import { questionOptions } from './question-options'

const opened: FindingDraft = {
  headline: 'Teams stop',
  narrative: '',
  tags: ['code-a'],
  questions: [],
  evidence: [],
  notApplicable: ['S01', 'S09'],
  count: true,
}

test('only changed fields are sent, and no Session that stopped counting', () => {
  const counted = ['S01', 'S02']
  expect(changesIn({ ...opened, headline: 'Teams pause' }, opened, counted)).toEqual({
    headline: 'Teams pause',
  })
  expect(changesIn({ ...opened, notApplicable: ['S01', 'S09', 'S02'] }, opened, counted)).toEqual({
    notApplicable: ['S01', 'S02'],
  })
  expect(changesIn({ ...opened, tags: ['code-a'] }, opened, counted)).toEqual({})
})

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
