/*
 * Checks how research questions are read from plan files and how they get lasting IDs. Two tests
 * parse Markdown strings directly; the others build a temporary workspace, run actions through
 * runResearch and read the files back. IDs are compared literally, so a change to how they are
 * made fails here.
 */
import { expect, test } from 'vitest'
import { cpuTime, LONG_MS } from '../../../test/cpu-time'
import { refusal } from '../../../test/refusal'
import { temporaryWorkspace } from '../../../test/temporary-workspace'
import { runResearch } from '../../records/run-research'
import { parseResearchQuestions, readResearchQuestions } from './research-questions'

const ids = (markdown: string) =>
  parseResearchQuestions(markdown).map(({ id, text }) => `${id} ${text}`)

test('questions are the list items under their heading', () => {
  // The sub-point, the HTML comment, the fenced code and the list under the later heading of the
  // same level must not show up as questions, while the deeper heading does not end the section.
  const plan = `# Plan
- not yet
## **Research Questions** ##
1. What stops new admins from finishing setup?
   - a sub-point
2) Who are they? <!-- rq-who -->
### Deeper headings stay inside
  * rq-old: An older question
<!--
- a comment
-->
\`\`\`
- code
\`\`\`
- Wie heißt das?
- 日本語
- The same words, stops new admins?
## Research questions:
- no
`
  // A made ID has up to three word pieces and four hex digits. "What" and "The" are dropped,
  // "heißt" splits at its ß into "hei" and "t", and a text without Latin letters gets "question".
  expect(ids(plan)).toEqual([
    'rq-stops-new-admins-b536 What stops new admins from finishing setup?',
    'rq-who Who are they?',
    'rq-wie-hei-t-8b8e Wie heißt das?',
    'rq-question-7771 日本語',
    'rq-same-words-stops-3e3f The same words, stops new admins?',
  ])
})

const plan = (...items: string[]) => `# Plan\n\n## Research questions\n\n${items.join('\n')}\n`

test('new questions get IDs of their own, written at their ends, and the plan keeps what it shares', async () => {
  const { workspace, read } = await temporaryWorkspace({
    files: {
      'studies/a/plan/plan.md': plan(
        '- What helps? <!-- rq-taken -->  ',
        '- What helps?',
        '- rq-old: Older?',
        '- rq-old: A copy',
      ),
      'studies/a/plan/Background.MD': plan('- Copied <!-- rq-taken -->').replaceAll('\n', '\r\n'),
      'studies/a/plan.md': plan('- What helps most?  ', '- Copied <!-- rq-taken -->'),
      'studies/a/plan/survey.md': plan('- no'),
    },
  })
  const questions = async () =>
    (await readResearchQuestions(workspace, 'studies/a')).map(
      ({ label, id, text, file }) => `${label} ${id} ${text} ${file.slice(10)}`,
    )
  // Three files claim rq-taken: plan/plan.md keeps it, and the two copies get IDs from their text,
  // the second with -2 because the first has the same words. The repeated rq-old is left out, and
  // so is survey.md.
  const expected = [
    'RQ 1 rq-copied-8d52 Copied plan/Background.MD',
    'RQ 2 rq-taken What helps? plan/plan.md',
    'RQ 3 rq-helps-2991 What helps? plan/plan.md',
    'RQ 4 rq-old Older? plan/plan.md',
    'RQ 5 rq-helps-most-ab14 What helps most? plan.md',
    'RQ 6 rq-copied-8d52-2 Copied plan.md',
  ]
  expect(await questions()).toEqual(expected)
  // These are RQ 1, 3, 5 and 6, whose IDs are not in their files yet.
  expect(await runResearch(workspace, 'giveQuestionIds')).toEqual({ pinned: 4 })
  expect(await questions()).toEqual(expected)
  expect(await read('studies/a/plan/plan.md')).toBe(
    plan(
      '- What helps? <!-- rq-taken -->  ',
      '- What helps? <!-- rq-helps-2991 -->',
      '- rq-old: Older?',
      '- rq-old: A copy',
    ),
  )
  // A second run finds nothing to write and must not add to the history.
  const before = (await workspace.history.list()).length
  expect(await runResearch(workspace, 'giveQuestionIds', 'studies/a')).toEqual({ pinned: 0 })
  expect((await workspace.history.list()).length).toBe(before)
})

test('thousands of questions about the same get their IDs at once', async () => {
  const plan = `# Research questions\n${'- Why do people leave?\n'.repeat(20_000)}`
  // The suffix counts up to 20000. Trying each suffix from the start for every question would take
  // about 200 million steps.
  const read = () =>
    expect(ids(plan).at(-1)).toBe('rq-people-leave-23a1-20000 Why do people leave?')
  expect(await cpuTime(read)).toBeLessThan(LONG_MS)
})

test('a file with Windows line ends keeps them, and its questions their IDs', async () => {
  const text = plan('- What helps?', '- Who asks?').replaceAll('\n', '\r\n')
  const { workspace, read } = await temporaryWorkspace({
    files: { 'studies/a/plan/plan.md': text },
  })
  await runResearch(workspace, 'giveQuestionIds')
  // The ID ends as it does with plain line feeds, so the carriage return has no part in it.
  expect(await read('studies/a/plan/plan.md')).toBe(
    plan('- What helps? <!-- rq-helps-2991 -->', '- Who asks? <!-- rq-asks-d018 -->').replaceAll(
      '\n',
      '\r\n',
    ),
  )
})

test('the IDs belong to the change that brought the questions, unless it came from outside', async () => {
  const file = 'studies/a/plan/plan.md'
  const { workspace, read, write } = await temporaryWorkspace({ files: { [file]: plan() } })
  const labels = async () => (await workspace.history.list()).map(({ label }) => label)
  const edit = await workspace.editFile(file, plan('- What helps?'), null)
  await runResearch(workspace, 'giveQuestionIds')
  expect(await read(file)).toContain('<!-- rq-helps-2991 -->')
  // The IDs joined the edit instead of making an entry, so undoing it takes both away.
  expect(await labels()).toEqual(['Edit plan.md'])
  expect(await workspace.undo(edit!)).toMatchObject({ undone: true })
  expect(await read(file)).toBe(plan())
  // This write is no edit in the history that the IDs could join, so they get an entry of their
  // own, listed first as the newest.
  await write(file, plan('- Who asks?'))
  await runResearch(workspace, 'giveQuestionIds')
  expect(await labels()).toEqual(['Give question ids', 'Undo: Edit plan.md', 'Edit plan.md'])
})

test('a plan is started once', async () => {
  const { workspace, read, write } = await temporaryWorkspace({
    files: { 'studies/a/study.yaml': 'id: study-a000000000\nname: Checkout\n' },
  })
  const file = 'studies/a/plan/plan.md'
  expect(await runResearch(workspace, 'startPlan', 'study-a000000000')).toEqual({ file })
  expect(await read(file)).toMatch(/^# Checkout: plan\n/)
  expect(await runResearch(workspace, 'startPlan', 'studies/a')).toEqual({ file })
  // The empty list item in the starter does not count as a question.
  expect(await readResearchQuestions(workspace, 'studies/a')).toEqual([])
  expect(await refusal(runResearch(workspace, 'startPlan', 'x'))).toBe('No such Study: x')

  // Typed where the starter has room for them, or in place of its example.
  const starter = await read(file)
  const typed = starter.replace('\n- \n', '\n- Who pays?\n- Who decides?\n')
  // The second text also has a question where the comment began, above the list, so that one is
  // expected first.
  for (const text of [typed, typed.replace(/<!--.*/, '- Who asks?')]) {
    await write(file, text)
    expect((await readResearchQuestions(workspace, 'studies/a')).map(({ text }) => text)).toEqual([
      ...(text === typed ? [] : ['Who asks?']),
      'Who pays?',
      'Who decides?',
    ])
  }
})
