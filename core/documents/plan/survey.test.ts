/*
 * Checks the survey's reading, its editing as plain text, and the requests that a workspace
 * answers. The first tests and the editing table call the functions directly on short texts; the
 * last one goes through runResearch on a temporary workspace. Its steps build on each other: the
 * survey is started, then changed, then asked for again, so their order matters.
 */
import { expect, test } from 'vitest'
import { refusal } from '../../../test/refusal'
import { temporaryWorkspace } from '../../../test/temporary-workspace'
import { runResearch } from '../../records/run-research'
import { SURVEY_STARTER } from './survey'
import { editSurvey, type SurveyEdit } from './survey-edit'
import { parseSurvey, parseType, typeInWords } from './survey-format'

// The starter's level 1 title yields no question, and its two `##` headings become groups. Only
// “Screening” is among the words that mark a profile question.
test('the starter reads as three questions', () => {
  const questions = parseSurvey(SURVEY_STARTER('Checkout'))
  expect(questions.map(({ text, type, group, profile }) => [text, type, group, profile])).toEqual([
    ['Which best describes your role?', 'single', 'Screening', true],
    ['How easy or hard was it to set up your team?', 'scale', 'Questions', false],
    ['What, if anything, got in the way?', 'open', 'Questions', false],
  ])
  expect(questions[0]?.options).toEqual(['Admin', 'Team member', 'Something else'])
  expect(questions[1]?.scale).toEqual({
    min: 1,
    max: 5,
    minLabel: 'Very hard',
    maxLabel: 'Very easy',
  })
})

// “About you” is a group because a deeper heading follows and it has no type; “Alone” is followed
// by “Last” on its own level, so it is a question without a type.
test('headings without a type are questions or groups, by what follows them', () => {
  // The headings called “no” stand in a code block and in a comment, where they mustn't count. The
  // comment below “Two” ends the list, which keeps “none of this” out of the options.
  const text = `## About you
### *Role*? <!-- rq-who -->
**Type:** Multiple Choice
Pick some:
 1. One
    more about it
 2) Two
<!-- 3. no -->
- none of this
## Alone
\`\`\`
## no
\`\`\`
<!--
## no
-->
## Last
Type: something else`
  expect(parseSurvey(text)).toEqual([
    {
      line: 1,
      level: 3,
      text: 'Role?',
      question: 'rq-who',
      type: 'multiple',
      typeText: 'Multiple Choice',
      scale: null,
      options: ['One', 'Two'],
      group: 'About you',
      profile: true,
    },
    expect.objectContaining({ text: 'Alone', type: null, typeText: null, group: null }),
    expect.objectContaining({ text: 'Last', type: null, typeText: 'something else' }),
  ])
})

// Each row is read and written back, which brings other spellings to the app's own: `;` between
// labels becomes a comma, and a bare `scale` gets the default range.
test.each([
  ['Scale 1 to 7', 'scale 1–7'],
  ['scale -2 – 2 (-2 = No, never; 2 = Yes, 100 %)', 'scale -2–2 (-2 = No, never, 2 = Yes, 100 %)'],
  ['scale 0-10 (10 = Very (much))', 'scale 0–10 (10 = Very (much))'],
  ['scale', 'scale 1–5'],
  ['Check all that apply', 'multiple choice'],
  ['free text', 'open'],
])('the type “%s” is written “%s”', (written, expected) => {
  const { type, scale } = parseType(written)
  expect(typeInWords(type!, scale)).toBe(expected)
})

/**
 * Brings together what an edit must keep: a comment on the type line and on an option, `1)`
 * markers, an empty line between options, and lines that belong to an option by blanks or by a
 * tab. “After” ends the list.
 */
const QUESTION =
  '## Role?\n\n**Type:** single choice <!-- ask first -->\n\n1) Admin <!-- keep -->\n   wrapped\n\n2) Member\n\t- of any team\n\nAfter\n'

// Each row holds a name, the text, the edit and the whole text expected, so that a stray change
// elsewhere shows too. In the first, “Member” moves from `2)` to `1)` with its tabbed line, the
// new option gets single blanks, and the empty one is dropped. In the second, “Yess” is followed
// to “Yes” and keeps its lines, while “No” goes together with “skip to 9”.
test.each<[string, string, SurveyEdit, string]>([
  [
    'options in another order keep their lines',
    QUESTION,
    { options: ['Member', ' New  one', 'Admin', ''] },
    '## Role?\n\n**Type:** single choice <!-- ask first -->\n\n1) Member\n\t- of any team\n\n2) New one\n\n3) Admin <!-- keep -->\n   wrapped\n\nAfter\n',
  ],
  [
    'options that are corrected, or written with two blanks, keep what belongs to them',
    '## A\n\n1. Yess <!-- 1. Yess? -->\n   skip to 7\n2. Not  sure\n   skip to 8\n3. No\n   skip to 9\n',
    { options: ['Yes', 'Not  sure'] },
    '## A\n\n1. Yes <!-- 1. Yess? -->\n   skip to 7\n2. Not  sure\n   skip to 8\n',
  ],
  [
    'no option is left',
    QUESTION,
    { options: [] },
    '## Role?\n\n**Type:** single choice <!-- ask first -->\n\nAfter\n',
  ],
  [
    'the type changes within its line',
    QUESTION,
    { type: 'open' },
    QUESTION.replace('single choice', 'open'),
  ],
  [
    'a scale comes back without the old one',
    '## A\nType: open',
    { type: 'scale' },
    '## A\nType: scale 1–5',
  ],
  [
    'a scale stays unless another is given',
    '## A\nType: scale 0–3',
    { type: 'scale' },
    '## A\nType: scale 0–3',
  ],
  [
    'first options, first type, first question',
    '## A\nText\n',
    { options: ['x'], type: 'multiple', question: 'rq-a' },
    '## A <!-- rq-a -->\n\nType: multiple choice\n\n- x\n\nText\n',
  ],
  [
    'options go below the type',
    '## A\n\nType: open\n\n## B\n',
    { options: ['x', 'y'] },
    '## A\n\nType: open\n\n- x\n- y\n\n## B\n',
  ],
  [
    'Windows line ends stay',
    '## A\r\n\r\nType: open\r\n\r\n- x\r\n',
    { options: ['y', 'x'], question: 'rq-a' },
    '## A <!-- rq-a -->\r\n\r\nType: open\r\n\r\n- y\r\n- x\r\n',
  ],
])('%s', (_, text, edit, expected) => {
  expect(editSurvey(text, 0, edit)).toBe(expected)
})

test('the survey of a Study is started, shown and edited', async () => {
  const { workspace, read } = await temporaryWorkspace({
    files: {
      'studies/a/study.yaml': 'name: Checkout\n',
      'studies/a/plan/plan.md':
        '## Research questions\n- Why? <!-- rq-why -->\n- Who? <!-- rq-who -->\n',
    },
  })
  const study = 'studies/a'
  const edit = (request: object) =>
    runResearch(
      workspace,
      'editSurveyQuestion',
      {
        study,
        line: 6,
        text: 'Which best describes your role?',
        ...request,
      },
      {},
    )
  expect(await refusal(edit({}))).toBe('Checkout has no survey questions yet.')
  expect(await runResearch(workspace, 'surveyView', study)).toMatchObject({
    file: null,
    questions: [],
    uncovered: [],
  })
  const { file } = await runResearch(workspace, 'startSurvey', study)
  // An untouched starter doesn't count as written.
  expect(await runResearch(workspace, 'surveyWritten', study)).toBe(false)

  const { questions } = await edit({ line: 99, question: 'rq-who', options: ['Admin'] })
  expect(questions[0]).toMatchObject({ question: 'rq-who', options: ['Admin'], type: 'single' })
  expect(await read(file)).toContain(
    '### Which best describes your role? <!-- rq-who -->\n\nType: single choice\n\n- Admin\n\n## Q',
  )
  expect(await runResearch(workspace, 'surveyWritten', study)).toBe(true)
  // “rq-who” is now served by the first question, which leaves the other one.
  expect((await runResearch(workspace, 'surveyView', study)).uncovered).toEqual(['rq-why'])

  expect(await refusal(edit({ question: 'rq-x' }))).toBe(
    "rq-x is not a research question in Checkout's plan.",
  )
  expect(await refusal(edit({ type: 'essay' }))).toBe(
    '“essay” is not a question type: single, multiple, scale or open.',
  )
  // Equal ends are refused: the second must be larger.
  expect(await refusal(edit({ type: 'scale', scale: { min: 5, max: 5 } }))).toBe(
    'A scale runs from a whole number to a larger one, such as 1–5.',
  )
  expect(await refusal(edit({ text: 'Gone?' }))).toBe(
    'The survey has no question “Gone?” any more.',
  )
})
