/*
 * Runs the guide commands through runResearch on a temporary workspace whose plan has two research
 * questions. One test goes from no guide to the starter; the other sets questions on a guide
 * already there and compares the whole file after the changes, then the messages of refused calls.
 */
import { expect, test } from 'vitest'
import { refusal } from '../../../test/refusal'
import { temporaryWorkspace } from '../../../test/temporary-workspace'
import { runResearch } from '../../records/run-research'

const study = 'studies/a'
const files = {
  'studies/a/study.yaml': 'name: Checkout\n',
  'studies/a/plan/plan.md':
    '## Research questions\n- Why? <!-- rq-why -->\n- Who? <!-- rq-who -->\n',
}

test('a guide begins with its starter, which serves no question yet', async () => {
  const { workspace } = await temporaryWorkspace({ files })
  // Without a guide, no question counts as uncovered, though the plan has two.
  expect(await runResearch(workspace, 'guideView', study)).toMatchObject({
    file: null,
    uncovered: [],
  })
  const { file } = await runResearch(workspace, 'startGuide', study)
  // Starting again gives the same file and no error.
  expect(await runResearch(workspace, 'startGuide', study)).toEqual({ file })
  const view = await runResearch(workspace, 'guideView', study)
  expect(view.sections.map(({ title }) => title)).toEqual(['Intro', 'Warm-up', 'Topic', 'Wrap-up'])
  expect(view.uncovered).toEqual(['rq-why', 'rq-who'])
})

test('a section gets its question on its own line, and nothing else changes', async () => {
  const guide =
    '# Guide\r\n\r\n## *Intro* <!-- rq-old -->  \r\n\r\n```\r\n## no\r\n```\r\n## Twice\r\n## Twice\r\n# Late'
  const file = 'studies/a/plan/discussion-guide.md'
  const { workspace, read } = await temporaryWorkspace({ files: { ...files, [file]: guide } })
  const set = (line: number, title: string, question: string | null) =>
    runResearch(workspace, 'setGuideQuestion', { study, line, title, question })

  const { sections } = await set(0, 'Intro', 'rq-who')
  expect(sections.map(({ line, level, question }) => [line, level, question])).toEqual([
    [2, 2, 'rq-who'],
    [7, 2, null],
    [8, 2, null],
    [9, 1, null],
  ])
  expect(await read(file)).toBe(guide.replace('<!-- rq-old -->  ', '<!-- rq-who -->'))
  await set(2, 'Intro', null)
  await set(8, 'Twice', 'rq-why')
  // The second replace puts the id where it is expected, behind the later "Twice", as the first
  // one can only reach the earlier.
  expect(await read(file)).toBe(
    guide
      .replace(' <!-- rq-old -->  ', '')
      .replace('Twice\r\n#', 'Twice <!-- rq-why -->\r\n#')
      .replace('Twice <!-- rq-why -->\r\n## Twice', 'Twice\r\n## Twice <!-- rq-why -->'),
  )

  expect(await refusal(set(0, 'Twice', null))).toBe(
    'The guide changed: show it again and pick the question for “Twice” once more.',
  )
  expect(await refusal(set(0, 'Gone', null))).toBe('The guide has no section “Gone” any more.')
  expect(await refusal(set(2, 'Intro', 'rq-x'))).toBe(
    "rq-x is not a research question in Checkout's plan.",
  )
})
